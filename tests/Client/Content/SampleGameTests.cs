using Zvk.Client.Content;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Content;

public sealed class SampleGameTests : GameTest
{
    /// <summary>Loads them in the order of their names, so some come before and some after those that need them.</summary>
    [Fact]
    public void Every_bundle_of_the_sample_game_can_be_loaded()
    {
        var resources = Make<ResourceManager>();
        Assert.Empty(Logged);
        var names = resources.GetResourceFromCache<Manifest>("Patch")!.Names.Order(StringComparer.Ordinal).ToArray();
        Assert.All(names, name => Assert.NotNull(resources.GetResource<Asset>(name)));
        Assert.Empty(Logged);
        Assert.Equal(names.Length + 1, Directory.EnumerateFiles(Path.Combine(Folders.BuiltIn, "Patch"), "*", SearchOption.AllDirectories).Count());
    }
}

using System.Runtime.CompilerServices;

namespace Zvk.Tests.Client;

public class LayerTests
{
    /// <summary>The groups of folders in src/Client, in the order of DESIGN.md.</summary>
    private static readonly string[][] _groups = [["Core", "Content", "Net", "Tables"], ["Ui", "Scene"], ["Combat", "Stage"], ["Start"]];

    /// <summary>
    /// Classes that also know a later group. Scripts expect some members exactly where they are: in these classes, or in those that they use.
    /// And <c>CustomGenConfig</c> lists which classes scripts must not reach.
    /// </summary>
    private static readonly string[] _exempt =
    [
        "BrannockErrorHandler", "BrannockManager", "CartoonClip", "ConfigDataManager", "CustomGenConfig", "EffectGenerator", "GameGlobal", "GameUtility",
        "ResourceManager", "SceneNoman", "UIActorCardButtonInfo", "UIBaseProcess",
    ];

    [Fact]
    public void A_folder_of_the_client_only_knows_its_own_group_and_earlier_ones()
    {
        var wrong =
            from place in _groups.Index()
            from folder in place.Item
            from file in Directory.GetFiles(Path.Combine(Here(), "../../src/Client", folder), "*.cs", SearchOption.AllDirectories)
            where !_exempt.Contains(Path.GetFileName(file).Split('.')[0])
            from line in File.ReadLines(file).TakeWhile(static line => !line.StartsWith("namespace"))
            where _groups.Skip(place.Index + 1).Any(later => later.Any(name => line.Contains($" Zvk.Client.{name}")))
            select $"{Path.GetFileName(file)}: {line}";
        Assert.Empty(wrong);
    }

    private static string Here([CallerFilePath] string file = "") => Path.GetDirectoryName(file)!;
}

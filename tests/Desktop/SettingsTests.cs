using System.Text.Json;
using Zvk.Desktop;

namespace Zvk.Tests.Desktop;

public sealed class SettingsTests
{
    [Fact]
    public void A_null_sets_nothing()
    {
        var bare = new Settings();
        var read = JsonSerializer.Deserialize<Settings>("""{"AppVersion": null, "Host": {"Answers": null, "Products": [null, {"Title": "Old"}]}}""")!;
        Assert.Equal(bare.AppVersion, read.AppVersion);
        Assert.Empty(read.Host.Answers);
        Assert.Empty(read.Host.Products);
        Assert.NotNull(JsonSerializer.Deserialize<Settings>("""{"Host": null}""")!.Host);
    }
}

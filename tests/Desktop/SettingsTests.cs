/*
 * Checks which values are accepted from settings: those that a file in the data folder may not
 * change, and nulls, which leave the defaults in place.
 */
using System.Text.Json;
using Zvk.Desktop;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Desktop;

public sealed class SettingsTests
{
    /// <summary>Scripts can write into that folder, and must not be able to switch off encryption.</summary>
    [Fact]
    public void Settings_in_the_data_folder_can_neither_allow_unencrypted_addresses_nor_name_a_server()
    {
        var before = Folders.Persistent;
        var data = Directory.CreateTempSubdirectory();
        try
        {
            Folders.Use(data.FullName);
            File.WriteAllText(Path.Combine(data.FullName, "settings.json"), """{"appVersion": "2.0", "allowPlainHttp": true, "server": "https://elsewhere.example.org"}""");
            var settings = Settings.Read();
            // The version shows that the file was read, so the other two values were dropped one
            // by one and not along with the whole file.
            Assert.Equal(("2.0", false, null), (settings.AppVersion, settings.AllowPlainHttp, settings.Server));
        }
        finally
        {
            // The folder is shared by the whole process, so it is put back even when an assertion
            // fails.
            Folders.Use(before);
            data.Delete(recursive: true);
        }
    }

    [Fact]
    public void A_null_in_the_settings_changes_nothing()
    {
        var bare = new Settings();
        var read = JsonSerializer.Deserialize<Settings>("""{"AppVersion": null, "Host": {"Answers": null, "Products": [null, {"Title": "Old"}]}}""")!;
        Assert.Equal(bare.AppVersion, read.AppVersion);
        Assert.Empty(read.Host.Answers);
        // Neither the null nor the product that has only a title is kept.
        Assert.Empty(read.Host.Products);
        Assert.NotNull(JsonSerializer.Deserialize<Settings>("""{"Host": null}""")!.Host);
    }
}

/*
 * Runs the desktop host through the calls the game itself makes, with a temporary folder as its
 * data folder. The constructor sets up the managers, a listener that writes down the events it
 * hears, and the host. Most tests pass a call to Answers, which lets one frame go by and returns
 * what was heard in it. Folders, log sink, bridge and world are shared by the whole process, so
 * Dispose puts them back or clears them, and the tests of this assembly don't run in parallel.
 */
using Xunit.Sdk;
using Xunit.v3;
using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Managers;
using Zvk.Client.Start;
using Zvk.Desktop;
using Zvk.Desktop.Host;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

[assembly: Parallelization(Mode = ParallelMode.None)]

namespace Zvk.Tests.Desktop.Host;

public class DesktopHostTests : IDisposable
{
    private sealed class Listener : DelegatedBehaviour;

    private readonly string _data = Directory.CreateTempSubdirectory("zvk-host").FullName;
    /// <summary>
    /// Field initializers run before the constructor's body, so this and the sink below still hold
    /// the values from before the test, which Dispose needs.
    /// </summary>
    private readonly string _before = Folders.Persistent;
    private readonly Action<LogLevel, string, object?> _sink = Log.Sink;
    private readonly List<string> _heard = [];
    private readonly List<string> _logged = [];

    public DesktopHostTests()
    {
        Startup.PutTogether();
        Folders.Use(_data);
        Folders.Create();
        Log.Sink = (level, text, _) => _logged.Add($"{level}: {text}");
        new SceneObject("bus").Add<GameEvent>();
        new SceneObject("(Singleton)_NativeInterface").Add<NativeInterface>();
        new SceneObject("(Singleton)_IAPManager").Add<IAPManager>();
        var listener = new SceneObject("listener").Add<Listener>();
        // The parameters are joined by spaces and the end is trimmed, so an event without
        // parameters is recorded as its bare name.
        foreach (var name in (ReadOnlySpan<string>)["PEMMIX/OnLogin", "OnUploadResult", "IAPRemoteProduct", "IAPRemoteProductFailed", "IAPPurchase", "IAPPurchaseFailed", "DeeplinkReported"])
            listener.RegisterGameEvent(name, param => _heard.Add($"{name} {string.Join(' ', param)}".Trim()));
        // Has to follow Folders.Use, because Settings.Read looks for settings.json in the folder
        // that is set there.
        DesktopHost.Register(Settings.Read());
    }

    public void Dispose()
    {
        World.Clear();
        foreach (var name in (ReadOnlySpan<string>)[NativeInterface.DeviceClass, NativeInterface.AccountClass, IAPAndroid.JAVA_CLASS])
            HostBridge.Register(name, null);
        Log.Sink = _sink;
        Folders.Use(_before);
        Directory.Delete(_data, recursive: true);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Returns the events that one call brings about. The list is emptied first, so events of
    /// earlier calls don't count.
    /// </summary>
    private string[] Answers(Action action)
    {
        _heard.Clear();
        action();
        // An answer that is raised within the call itself fails here: the host has to wait for the
        // next frame.
        Assert.Empty(_heard);
        GameLoop.Frame(0.02f);
        return [.. _heard];
    }

    [Fact]
    public void The_device_answers_what_the_game_asks_at_its_start()
    {
        Assert.True(Directory.Exists(NativeInterface.External_SecureDataPath()));
        Assert.StartsWith("1.0.0-", NativeInterface.External_GetAppVersion());
        Assert.Equal("Desktop", NativeInterface.External_GetModel());
        Assert.Equal(-1, NativeInterface.External_GetNotch());
        Assert.True(NativeInterface.External_GetDeviceMemory() > 1 << 20);
        Assert.False(NativeInterface.External_DoesAssetExist("nothing"));
    }

    [Fact]
    public void Settings_in_the_data_folder_win_and_broken_ones_are_reported()
    {
        var file = Path.Combine(_data, "settings.json");
        File.WriteAllText(file, """{ "appVersion": "2.5.0", "host": { "answers": { "OnLogin": "me" } } }""");
        Assert.Equal("2.5.0", Settings.Read().AppVersion);
        // The constructor registered the host before this file existed, so it is registered again
        // for the login to answer "me".
        DesktopHost.Register(Settings.Read());
        Assert.Equal(["PEMMIX/OnLogin me"], Answers(NativeInterface.External_PEMMIXAutoLogin));

        // The closing brace is missing, so nothing of the file is used and the version is 1.0.0
        // again.
        File.WriteAllText(file, "{ \"appVersion\": 7");
        Assert.Equal("1.0.0", Settings.Read().AppVersion);
        // The list holds everything logged since the constructor, so the valid file above must not
        // have caused a message either.
        Assert.StartsWith($"Error: {file} is left out", Assert.Single(_logged));
    }

    [Fact]
    public void Uploads_are_written_to_their_bucket_and_nowhere_else()
    {
        var file = Path.Combine(_data, "a.log");
        File.WriteAllText(file, "x");
        Assert.Equal([$"OnUploadResult True {file}"], Answers(() => NativeInterface.External_KetterUpload("logs", "day/a.log", file)));
        Assert.Equal("x", File.ReadAllText(Path.Combine(_data, "Buckets/logs/day/a.log")));

        // From Buckets/logs, three steps up lead to the parent of the data folder, so this name
        // would leave the bucket.
        Assert.Equal(["OnUploadResult False"], Answers(() => NativeInterface.External_KetterUpload("logs", "../../../a.log", file)));
        Assert.Equal(["OnUploadResult False"], Answers(() => NativeInterface.External_KetterUpload("logs", "b.log", file + "?")));
        // The running executable exists and can be named, but it lies outside the data folder.
        Assert.Equal(["OnUploadResult False"], Answers(() => NativeInterface.External_KetterUpload("logs", "c.log", Environment.ProcessPath!)));
    }

    [Fact]
    public void Only_the_last_200_uploads_are_kept()
    {
        var file = Path.Combine(_data, "a.log");
        File.WriteAllText(file, "x");
        Answers(() =>
        {
            for (var day = 0; day < 210; day++)
            {
                // Each upload gets a write time one day after the one before, so their ages differ
                // although the loop takes only a moment. Days 0 to 9 have to go, and 10 to 209
                // stay.
                File.SetLastWriteTimeUtc(file, DateTime.UnixEpoch.AddDays(day));
                NativeInterface.External_KetterUpload("logs", $"{day}/a.log", file);
            }
        });
        // Counts folders and not files, so the folder of a dropped upload has to disappear too.
        Assert.Equal(Enumerable.Range(10, 200), Directory.GetDirectories(Path.Combine(_data, "Buckets/logs")).Select(day => int.Parse(Path.GetFileName(day))).Order());
    }

    [Fact]
    public void The_store_sells_or_declines_and_repeats_unfinished_orders()
    {
        var store = new IAPAndroid();
        Assert.Contains("pennies.300", Assert.Single(Answers(() => store.RequestRemoteProduct("""{"products":["pennies.300","declined"]}"""))));
        Assert.StartsWith("IAPRemoteProductFailed", Assert.Single(Answers(() => store.RequestRemoteProduct("""{"products":["moon"]}"""))));
        Assert.Equal(["""IAPPurchaseFailed {"product":"declined","error":"declined"}"""], Answers(() => store.Purchase("""{"product":"declined"}""")));
        Assert.StartsWith("IAPPurchaseFailed", Assert.Single(Answers(() => store.Purchase("not json"))));

        var bought = Assert.Single(Answers(() => store.Purchase("""{"product":"pennies.60"}""")));
        // Until an order is finished, Refresh reports it again with exactly the same text.
        Assert.Equal([bought], Answers(store.Refresh));
        // Finish takes the JSON that the event carried, so the event's name and the space after it
        // are cut off.
        store.Finish(bought["IAPPurchase ".Length..]);
        Assert.Empty(Answers(store.Refresh));
    }

    [Fact]
    public void Orders_are_kept_while_another_program_locks_their_file()
    {
        var store = new IAPAndroid();
        var bought = Assert.Single(Answers(() => store.Purchase("""{"product":"pennies.60","trade":"7"}""")));
        Assert.EndsWith(""","trade":"7"}""", bought);
        DesktopHost.Register(Settings.Read()); // as the next start does
        // While this stream is open, nobody else can open the file. A purchase that can't be
        // stored has to fail as "unkept" instead of being sold.
        using (new FileStream(Path.Combine(Folders.Secure, "Orders.json"), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.Equal(["""IAPPurchaseFailed {"product":"pennies.60","error":"unkept"}"""], Answers(() => store.Purchase("""{"product":"pennies.60"}""")));
        // Only the first order comes back, so the failed purchase left nothing behind.
        Assert.Equal([bought], Answers(store.Refresh));
    }

    [Fact]
    public void Orders_are_kept_when_a_script_tries_to_overwrite_their_file()
    {
        var store = new IAPAndroid();
        var bought = Assert.Single(Answers(() => store.Purchase("""{"product":"pennies.60"}""")));
        // The write must not throw, and the order must still be there when the host is registered
        // again.
        FileLoader.WriteAllText("Secure/Orders.json", "{}");
        DesktopHost.Register(Settings.Read()); // as the next start does
        Assert.Equal([bought], Answers(store.Refresh));
    }

    [Fact]
    public void A_link_that_opened_the_game_is_reported_to_it()
    {
        // The event carries no parameters; the game reads the link from deeplinkJson.
        Assert.Equal(["DeeplinkReported"], Answers(() => DesktopHost.ReportDeeplink("""{"to":"shop"}""")));
        Assert.Equal("""{"to":"shop"}""", NativeInterface.deeplinkJson);
    }
}

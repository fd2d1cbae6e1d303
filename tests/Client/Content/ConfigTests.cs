/*
 * Checks which configuration the client ends up with, given the saved preferences and the state of
 * a local server. Start rebuilds the managers as a new launch would, while files from earlier
 * launches stay, so a second Start in a test shows what was kept. A listener counts the messages
 * to the player in _messages. The server's faults and answers have to be set before the Start they
 * are meant for.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Server;

namespace Zvk.Tests.Client.Content;

/// <summary>Preferences and configuration of the sample game, with entries for "en" (1) and "zh" (2) on the server.</summary>
public sealed class ConfigTests : GameTest
{
    private sealed class Listener : DelegatedBehaviour;

    private readonly LoopbackServer _server = LoopbackServer.Start();
    private int _messages;

    public ConfigTests()
    {
        GameLoop.Stepped = true;
        ConfigDataManager.Addresses = [$"{_server.Address}/config"];
    }

    private static ConfigDataManager Config => ConfigDataManager.Instance!;

    public override void Dispose()
    {
        base.Dispose();
        _server.Dispose();
    }

    /// <summary>
    /// An unknown language or an unreadable file leads to entry 1. In the last case the values of
    /// the wrong kind are replaced by defaults, but the valid locale next to them is still used.
    /// </summary>
    [Theory]
    [InlineData("""{"currentLocale": "zh"}""", 2)]
    [InlineData("""{"currentLocale": "fr", "language": "fr"}""", 1)]
    [InlineData("", 1)]
    [InlineData("damaged", 1)]
    [InlineData("""{"currentLocale": "zh", "language": 7, "runtimeSettings": {"resolution": "high"}, "audioSetting": 1}""", 2)]
    public void The_configuration_for_the_players_language_is_used_also_without_a_network(string preferences, uint id)
    {
        if (preferences != "")
            File.WriteAllText(Path.Combine(Folders.Secure, "Preferences"), preferences);
        Start();
        Assert.Equal(id, Config.CurrentDynamicConfig?.Id);
        Assert.True(Config.Preferences!.Get<string>("language") is "en" or "zh");
        Assert.Equal((1, 1), (Config.Preferences!.Find("runtimeSettings.resolution", 0), Config.Preferences!.Find("audioSetting.sfxVolume", 0)));

        // Without the server, the id can only come from what the first start has stored.
        _server.Reachable = false;
        Start();
        Assert.Equal(id, Config.CurrentDynamicConfig?.Id);
        Assert.Equal(0, _messages);

        // An answer that can't be read is reported. The last configuration only stands in when there is no answer.
        _server.Reachable = true;
        _server.Answer("config", static _ => HttpReply.Text("<html>", "text/html"));
        Start();
        Assert.Equal((null, 1), (Config.DynamicConfig, _messages));
    }

    [Fact]
    public void A_player_is_told_if_there_is_no_configuration_at_all()
    {
        _server.Reachable = false;
        Start();
        Assert.Null(Config.CurrentDynamicConfig);
        Assert.Equal(1, _messages);

        _server.Reachable = true;
        // The fault is used up by the next request, so the one that SetPreferences causes gets a
        // proper answer.
        _server.Faults.Add("config", Fault.WrongBytes, times: 1);
        Start();
        Assert.Equal(2, _messages);
        Config.SetPreferences!(Config.Preferences!); // As long as there is no configuration, this asks the server again.
        Frames(4);
        Assert.Equal(1u, Config.CurrentDynamicConfig?.Id);
    }

    private void Start()
    {
        var facade = AppFacade.Instance;
        facade.ClearAllManagers();
        facade.StartUp(new SceneObject("root"));
        facade.AddManager<Loom>();
        facade.AddManager<ResourceManager>();
        facade.AddManager<LuaManager>();
        facade.AddManager<GameEvent>();
        facade.AddManager<DataBindingManager>();
        // Registered after the event manager exists and before the configuration is loaded;
        // otherwise a message raised during loading would not be counted.
        Make<Listener>().RegisterGameEvent("ShowMessageOK", _ => _messages++);
        facade.AddManager<ConfigDataManager>();
        Frames(5);
    }
}

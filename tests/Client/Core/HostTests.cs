/*
 * Checks the traffic between the game and the device it runs on. Calls go out through
 * NativeInterface to a handler registered with HostBridge; answers come back through
 * HostBridge.Send, which queues them for a named object until the next frame. That object turns
 * them into game events, which the constructor's listener writes to _heard.
 */
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Managers;

namespace Zvk.Tests.Client.Core;

public class HostTests : GameTest
{
    private sealed class Listener : DelegatedBehaviour;

    private readonly List<string> _heard = [];

    public HostTests()
    {
        Make<GameEvent>();
        // Messages are addressed by object name, so the owner must bear exactly the name that the
        // tests send to.
        Make<NativeInterface>().Owner.Name = "(Singleton)_NativeInterface";
        Make<DolmenListener>();
        var listener = Make<Listener>();
        listener.RegisterGameEventAuto("OnUploadResult", (bool done, string path) => _heard.Add($"{done} {path}"));
        listener.RegisterGameEventAuto("Saved", () => _heard.Add("saved"));
        listener.RegisterGameEventAuto("GetDolmenStatus", (bool has) => _heard.Add($"card {has}"));
    }

    [Fact]
    public void Without_a_host_queries_give_defaults()
    {
        HostBridge.Register(NativeInterface.DeviceClass, null);
        Assert.Null(NativeInterface.External_SecureDataPath());
        Assert.False(NativeInterface.External_DoesAssetExist("x"));
        Assert.Equal(0, NativeInterface.External_GetDeviceMemory());
        NativeInterface.External_PEMMIXLogout();
        Assert.Empty(Logged);
    }

    [Fact]
    public void Answers_of_the_device_come_in_the_next_frame_and_never_during_the_call()
    {
        HostBridge.Register(NativeInterface.AccountClass, (method, args) =>
        {
            // Answers from inside the call, the earliest moment possible. The third argument is
            // the path; the other method sends an empty text, which arrives as a failed upload
            // without a path.
            HostBridge.Send("(Singleton)_NativeInterface", "OnUpload", method == "External_KetterUpload" ? $"{args[2]}" : "");
            return null;
        });
        NativeInterface.External_KetterUpload("bucket", "a/b", "/tmp/c");
        NativeInterface.External_GetAAID();
        HostBridge.Send("(Singleton)_NativeInterface", "BroadcastEvent", "Saved");
        HostBridge.Send("DolmenListener", "OnCheckDolmenStatus", "1");
        Assert.Empty(_heard);
        Frames(1);
        Assert.Equal(["True /tmp/c", "False ", "saved", "card True"], _heard);
    }

    [Fact]
    public void An_answer_of_the_device_that_nobody_takes_is_logged()
    {
        HostBridge.Send("Nobody", "OnUpload", "");
        Frames(1);
        Assert.Contains("\"Nobody\"", Assert.Single(Logged));
    }
}

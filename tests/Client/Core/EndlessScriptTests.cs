using Zvk.Client.Content;
using Zvk.Client.Core.Scripts;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Core;

public sealed class EndlessScriptTests : GameTest
{
    [Fact]
    public void A_frame_callback_that_never_ends_is_stopped_once_and_then_left_out()
    {
        LuaManager.Patience = 2;
        Make<ResourceManager>();
        var lua = Make<LuaManager>();
        var place = new SceneObject("Place");
        place.Add<LuaInjector>().Sandbox!.Set("Frame", lua.DoString("calls = 0 return function() calls = calls + 1 while true do end end")[0]);
        place.Add<LuaHookBehaviour>();
        Frames(3);
        Assert.Equal(1L, lua.DoString("return calls")[0]);
        Assert.Contains("this has held the game", Assert.Single(Logged));
    }
}

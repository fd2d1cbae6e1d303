/*
 * Checks that a LuaManager whose first script is missing logs this once and afterwards answers
 * with null instead of throwing.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Scripts;
using Zvk.Tests.Client.Content;

namespace Zvk.Tests.Client.Core;

public sealed class NoScriptTests : ContentTest
{
    [Fact]
    public void A_missing_first_script_is_logged_and_the_game_does_not_crash()
    {
        Make<ResourceManager>();
        var lua = Make<LuaManager>();
        Assert.Contains("Internal/init_global", Assert.Single(Logged, line => line.Contains("|Lua]")));
        Assert.Null(lua.DoAsset("Examples/Lantern", null));
        Assert.Null(lua.Add<LuaInjector>().Sandbox);
        // Passes if adding the hooks without a sandbox does not throw.
        lua.Add<LuaHookBehaviour>();
    }
}

/*
 * Runs one Lua function that counts its calls and then loops for ever, and checks that it is
 * stopped, logged and not entered again. The function is reached in two ways: as the frame
 * callback of a component and through FightHooks, with or without an answer.
 */
using Zvk.Client.Combat.Flow;
using Zvk.Client.Content;
using Zvk.Client.Core.Scripts;
using Zvk.Engine.Objects;
using Zvk.Scripting;

namespace Zvk.Tests.Client.Core;

/// <summary>A function that never ends is stopped once. If it were called again in each frame, the game would stand still all the same.</summary>
public sealed class EndlessScriptTests : GameTest
{
    private readonly LuaManager _lua;
    private readonly LuaTable _script;

    public EndlessScriptTests()
    {
        LuaManager.Patience = 2;
        Make<ResourceManager>();
        _lua = Make<LuaManager>();
        // Both calls and mistake are Lua globals, so the tests can read and set them through
        // DoString. While mistake is set, the function ends with an error instead of looping.
        _script = (LuaTable)_lua.DoString("calls = 0 return { Frame = function() calls = calls + 1 if mistake then error(mistake) end while true do end end }")[0]!;
    }

    [Fact]
    public void A_frame_callback_that_never_ends_is_called_once()
    {
        var place = new SceneObject("Place");
        place.Add<LuaInjector>().Sandbox!.Set("Frame", _script.Get<object>("Frame"));
        place.Add<LuaHookBehaviour>();
        // Three frames would give three calls if the callback stayed in use after being stopped.
        Frames(3);
        CheckCalls();
    }

    [Fact]
    public void A_function_of_a_fight_that_never_ends_is_called_once()
    {
        var step = new FightHooks(_script).Of<float>("Frame");
        step(0.1f);
        step(0.1f);
        CheckCalls();
    }

    /// <summary>
    /// An ordinary error doesn't retire the function, so the second call reaches the loop. Its
    /// message must appear although an earlier failure of the same function came first.
    /// </summary>
    [Fact]
    public void A_function_of_a_fight_that_never_ends_is_logged_even_if_it_has_failed_before()
    {
        var step = new FightHooks(_script).Of<float>("Frame");
        _lua.DoString("mistake = 'nobody is here'");
        step(0.1f);
        _lua.DoString("mistake = nil");
        step(0.1f);
        Assert.Contains("this has held the game", Logged[^1]);
    }

    [Fact]
    public void A_function_of_a_fight_that_never_answers_is_asked_once()
    {
        var ask = new FightHooks(_script).Ask<string, LuaTable>("Frame");
        // A function that was stopped has no answer, so the caller gets null, also from the second
        // call, which no longer enters Lua.
        Assert.Null(ask("damage"));
        Assert.Null(ask("damage"));
        CheckCalls();
    }

    private void CheckCalls()
    {
        Assert.Equal(1L, _lua.DoString("return calls")[0]);
        // Single demands exactly one message, so a repeated report fails the test too.
        Assert.Contains("this has held the game", Assert.Single(Logged));
    }
}

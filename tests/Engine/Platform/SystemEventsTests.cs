/*
 * Pushes made-up SDL events into the real queue and checks the input and window state that the
 * game derives from them. Happen takes one event all the way: into the queue, through
 * SystemEvents.Poll and on through one frame. Keyboard, mouse, touches and application state are
 * static, so tests that press, minimise or take the focus away also undo it where it would last.
 */
using System.Numerics;
using SDL;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;
using static SDL.SDL3;

namespace Zvk.Tests.Engine.Platform;

/// <summary>Sends events as the system does, and checks what the game makes of them.</summary>
public unsafe class SystemEventsTests : EngineTest
{
    public SystemEventsTests()
    {
        // Needs only the event part of SDL, so no window is opened. The flush drops events left in
        // the queue, which Poll would otherwise mix with those of the test.
        Assert.True(SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_EVENTS));
        SDL_FlushEvents(0, uint.MaxValue);
        // The size that the expected positions are worked out from.
        Screen.Resize(1000, 500);
    }

    public override void Dispose()
    {
        base.Dispose();
        Screen.Resize(1280, 720);
        // SDL counts its users of a subsystem, so each start needs one quit.
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_EVENTS);
    }

    [Theory]
    [InlineData(SDL_Keycode.SDLK_A, Key.A)]
    [InlineData(SDL_Keycode.SDLK_Z, Key.Z)]
    [InlineData(SDL_Keycode.SDLK_9, Key.Digit9)]
    [InlineData(SDL_Keycode.SDLK_F12, Key.F12)]
    [InlineData(SDL_Keycode.SDLK_KP_9, Key.Pad9)]
    [InlineData(SDL_Keycode.SDLK_RETURN, Key.Enter)]
    public void Keys_of_the_system_become_keys_of_the_game(SDL_Keycode code, Key key)
    {
        Happen(new() { key = new() { type = SDL_EventType.SDL_EVENT_KEY_DOWN, key = code, down = true } });
        Assert.True(Keyboard.WasPressed(key));
    }

    [Fact]
    public void Mouse_positions_count_from_the_lower_left()
    {
        Happen(new() { button = new() { type = SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, button = 1, down = true, x = 10, y = 100 } });
        Assert.True(Mouse.WasPressed());
        // The system counts y from the top: 100 down in a window 500 high is 400 up.
        Assert.Equal(new Vector2(10, 400), Mouse.Position);
    }

    [Fact]
    public void Fingers_get_the_lowest_free_number()
    {
        Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 900, 0.1f);
        Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 901, 0.2f);
        Finger(SDL_EventType.SDL_EVENT_FINGER_UP, 900, 0.1f);
        Frames(1);
        Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 902, 0.3f);
        // Finger 900 had number 0 and gave it back, so 902 gets it while 901 keeps 1. The list is
        // in order of touching and not of number. SDL gives x as a share of the width, so 0.2 of
        // 1000 is 200.
        Assert.Equal([(1, 200f), (0, 300f)], Touches.Current.Select(touch => (touch.Id, MathF.Round(touch.Position.X))));
        // Lifts the remaining fingers, which would otherwise still be down in the next test.
        Finger(SDL_EventType.SDL_EVENT_FINGER_UP, 901, 0);
        Finger(SDL_EventType.SDL_EVENT_FINGER_UP, 902, 0);
    }

    [Fact]
    public void Minimising_the_window_is_reported_as_a_pause_only_once()
    {
        var pauses = new List<bool>();
        Application.PauseChanged += pauses.Add;
        Happen(new() { window = new() { type = SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED } });
        Happen(new() { window = new() { type = SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED } });
        Happen(new() { window = new() { type = SDL_EventType.SDL_EVENT_WINDOW_RESTORED } });
        // The event is static and would go on calling this list. Removing works because both
        // delegates have the same list and method.
        Application.PauseChanged -= pauses.Add;
        Assert.Equal([true, false], pauses);
    }

    /// <summary>
    /// No button-up event is sent: the release must come from minimising alone, as the system may
    /// never report a button let go outside the window.
    /// </summary>
    [Fact]
    public void Minimising_the_window_releases_the_mouse_button()
    {
        Happen(new() { button = new() { type = SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, button = 1, down = true } });
        Happen(new() { window = new() { type = SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED } });
        Assert.True(Mouse.WasReleased());
        Happen(new() { window = new() { type = SDL_EventType.SDL_EVENT_WINDOW_RESTORED } });
    }

    [Fact]
    public void The_game_knows_whether_its_window_has_the_focus()
    {
        Happen(new() { window = new() { type = SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST } });
        Assert.False(Application.HasFocus);
        Happen(new() { window = new() { type = SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED } });
        Assert.True(Application.HasFocus);
    }

    private static void Finger(SDL_EventType type, int id, float x) =>
        Happen(new() { tfinger = new() { type = type, fingerID = (SDL_FingerID)id, x = x, y = 0.5f } });

    /// <summary>
    /// An SDL_Event is a union whose variants all begin with the type, so setting it in the variant
    /// is enough. The parameter lies on the stack, so its address can be taken without pinning, and
    /// SDL copies the event while pushing it.
    /// </summary>
    private static void Happen(SDL_Event happened)
    {
        Assert.True(SDL_PushEvent(&happened));
        SystemEvents.Poll();
        Frames(1);
    }
}

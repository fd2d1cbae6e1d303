using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using static SDL.SDL3;

namespace Zvk.Engine.Platform;

/// <summary>
/// Passes the system's events to the game: input, window size, requests to quit.
/// Only the thread that owns the window may call it.
/// </summary>
public static unsafe class SystemEvents
{
    private static readonly List<SDL_FingerID> _fingers = [];
    private static (Vector2, Vector2)? _textArea;
    private static bool _keptAwake;

    private static SDL_Window* Handle => Window.Current is { } window ? window.Handle : null;

    /// <summary>Call it once, before the first frame.</summary>
    public static void Start()
    {
        // Otherwise SDL would also report touches as mouse events, and the other way round.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0"u8);
        DuplicateClicks.Suppress();
        // Fails where the program may not read game pads. The game works without them.
        SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD);
        if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_SENSOR))
            OpenAccelerometer();
    }

    /// <summary>Handles all events since the last call. Called once a frame, before the frame's input is read.</summary>
    public static void Poll()
    {
        SDL_Event e;
        while (SDL_PollEvent(&e))
            Take(in e);
        UpdateTextInput();
        if (_keptAwake != Screen.KeepAwake)
        {
            _keptAwake = Screen.KeepAwake;
            if (_keptAwake)
                SDL_DisableScreenSaver();
            else
                SDL_EnableScreenSaver();
        }
    }

    /// <summary>Ends the game as if the player had closed the window. Any thread.</summary>
    public static void AskToQuit()
    {
        var quit = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_QUIT };
        SDL_PushEvent(&quit);
    }

    private static void Take(in SDL_Event e)
    {
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT:
                Application.Close();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                Window.Current?.ReadSize();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED:
                Application.IsPaused = true;
                // A minimised window isn't told when a button is released.
                InputFeed.Release(MouseButton.Left);
                InputFeed.Release(MouseButton.Right);
                InputFeed.Release(MouseButton.Middle);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED:
                Application.IsPaused = false;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST or SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                Application.HasFocus = e.Type == SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED;
                break;

            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                InputFeed.Press(KeyCodes.ToKey(e.key.key));
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP:
                InputFeed.Release(KeyCodes.ToKey(e.key.key));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                InputFeed.Type(Marshal.PtrToStringUTF8((nint)e.text.text) ?? "");
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                InputFeed.Compose(Marshal.PtrToStringUTF8((nint)e.edit.text) ?? "", e.edit.start);
                break;

            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                InputFeed.MoveMouse(ToPixels(e.motion.x, e.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                Click(e.button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                InputFeed.Scroll(new(e.wheel.x, e.wheel.y));
                break;

            case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                Touch(e.tfinger, TouchPhase.Began);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                Touch(e.tfinger, TouchPhase.Moved);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_UP:
                Touch(e.tfinger, TouchPhase.Ended);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                Touch(e.tfinger, TouchPhase.Cancelled);
                break;

            case SDL_EventType.SDL_EVENT_GAMEPAD_ADDED:
                SDL_SetGamepadSensorEnabled(SDL_OpenGamepad(e.gdevice.which), SDL_SensorType.SDL_SENSOR_ACCEL, true);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_REMOVED:
                SDL_CloseGamepad(SDL_GetGamepadFromID(e.gdevice.which));
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_DOWN:
                InputFeed.Press((PadButton)e.gbutton.button);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_UP:
                InputFeed.Release((PadButton)e.gbutton.button);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_SENSOR_UPDATE when e.gsensor.sensor == (int)SDL_SensorType.SDL_SENSOR_ACCEL:
                Accelerate(e.gsensor.data[0], e.gsensor.data[1], e.gsensor.data[2]);
                break;
            case SDL_EventType.SDL_EVENT_SENSOR_UPDATE:
                Accelerate(e.sensor.data[0], e.sensor.data[1], e.sensor.data[2]);
                break;
        }
    }

    private static void Click(in SDL_MouseButtonEvent e)
    {
        MouseButton? button = e.Button switch
        {
            SDLButton.SDL_BUTTON_LEFT => MouseButton.Left,
            SDLButton.SDL_BUTTON_RIGHT => MouseButton.Right,
            SDLButton.SDL_BUTTON_MIDDLE => MouseButton.Middle,
            _ => null,
        };
        if (button is not { } known)
            return;
        InputFeed.MoveMouse(ToPixels(e.x, e.y));
        if (e.down)
            InputFeed.Press(known);
        else
            InputFeed.Release(known);
    }

    /// <summary>Gives each finger the lowest free number, since the system's finger ids are long and arbitrary.</summary>
    private static void Touch(in SDL_TouchFingerEvent e, TouchPhase phase)
    {
        var id = _fingers.IndexOf(e.fingerID);
        if (id < 0)
        {
            if (phase != TouchPhase.Began)
                return;
            id = _fingers.IndexOf(default);
            if (id < 0)
            {
                id = _fingers.Count;
                _fingers.Add(default);
            }
            _fingers[id] = e.fingerID;
        }
        if (phase >= TouchPhase.Ended)
            _fingers[id] = default;
        InputFeed.Touch(id, phase, new(e.x * Screen.Width, (1 - e.y) * Screen.Height), e.pressure > 0 ? e.pressure : 1);
    }

    /// <summary>Opens the device's accelerometer, if it has one. No other sensor is opened, so all sensor events come from it.</summary>
    private static void OpenAccelerometer()
    {
        using var sensors = SDL_GetSensors();
        for (var i = 0; i < (sensors?.Count ?? 0); i++)
        {
            if (SDL_GetSensorTypeForID(sensors![i]) == SDL_SensorType.SDL_SENSOR_ACCEL)
                SDL_OpenSensor(sensors[i]);
        }
    }

    /// <summary>SDL reports the force that holds the device up, in m/s²; the game wants the opposite, in units of gravity.</summary>
    private static void Accelerate(float x, float y, float z) => InputFeed.Accelerate(new Vector3(x, y, z) / -SDL_STANDARD_GRAVITY);

    /// <summary>Tells the system whether text is being typed, and where, so that it can show its input method or keyboard there.</summary>
    private static void UpdateTextInput()
    {
        (Vector2, Vector2)? wanted = TextInput.IsActive ? TextInput.Area : null;
        if (Handle == null || wanted == _textArea)
            return;
        if (wanted is { } area)
        {
            var (corner, size) = area;
            var density = Density;
            var rect = new SDL_Rect
            {
                x = (int)(corner.X / density),
                y = (int)((Screen.Height - corner.Y - size.Y) / density),
                w = Math.Max(1, (int)(size.X / density)), // SDL ignores an area without a width.
                h = (int)(size.Y / density),
            };
            SDL_SetTextInputArea(Handle, &rect, 0);
            if (_textArea is null)
                SDL_StartTextInput(Handle);
        }
        else
        {
            SDL_StopTextInput(Handle);
        }
        _textArea = wanted;
    }

    /// <summary>Physical pixels per point, the unit of SDL's window coordinates.</summary>
    private static float Density => Handle == null ? 1 : Math.Max(0.1f, SDL_GetWindowPixelDensity(Handle));

    private static Vector2 ToPixels(float x, float y) => new(x * Density, Screen.Height - y * Density);
}

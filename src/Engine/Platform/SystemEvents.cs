using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using static SDL.SDL3;

namespace Zvk.Engine.Platform;

/// <summary>
/// Brings what the system tells the window to the game: input, size, the wish to quit.
/// Only the thread that owns the window may call it.
/// </summary>
public static unsafe class SystemEvents
{
    private static readonly List<SDL_FingerID> _fingers = [];
    private static (Vector2, Vector2)? _textArea;
    private static bool _awake;

    private static SDL_Window* Handle => Window.Current is { } window ? window.Handle : null;

    /// <summary>Once, before the first frame.</summary>
    public static void Start()
    {
        // A finger is a finger: without this it would also move the mouse.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0"u8);
        ClickEchoes.Silence();
        // Some machines have no right to read pads: the game does without.
        SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD);
        if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_SENSOR))
            OpenAccelerometer();
    }

    /// <summary>Takes everything that has happened since the last call. Once a frame, before the input of the frame is read.</summary>
    public static void Poll()
    {
        SDL_Event it;
        while (SDL_PollEvent(&it))
            Take(in it);
        FollowTextInput();
        if (_awake != Screen.KeepAwake)
        {
            _awake = Screen.KeepAwake;
            if (_awake)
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

    private static void Take(in SDL_Event it)
    {
        switch (it.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT:
                Application.Close();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                Window.Current?.ReadSize();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED:
                Application.IsPaused = true;
                // Where it is let go from now on, nobody tells.
                InputFeed.Release(MouseButton.Left);
                InputFeed.Release(MouseButton.Right);
                InputFeed.Release(MouseButton.Middle);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED:
                Application.IsPaused = false;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST or SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                Application.HasFocus = it.Type == SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED;
                break;

            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                InputFeed.Press(KeyCodes.ToKey(it.key.key));
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP:
                InputFeed.Release(KeyCodes.ToKey(it.key.key));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                InputFeed.Type(Marshal.PtrToStringUTF8((nint)it.text.text) ?? "");
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                InputFeed.Compose(Marshal.PtrToStringUTF8((nint)it.edit.text) ?? "", it.edit.start);
                break;

            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                InputFeed.MoveMouse(ToPixels(it.motion.x, it.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                Click(it.button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                var way = it.wheel.direction == SDL_MouseWheelDirection.SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
                InputFeed.Scroll(new Vector2(it.wheel.x, it.wheel.y) * way);
                break;

            case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                Touch(it.tfinger, TouchPhase.Began);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                Touch(it.tfinger, TouchPhase.Moved);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_UP:
                Touch(it.tfinger, TouchPhase.Ended);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                Touch(it.tfinger, TouchPhase.Cancelled);
                break;

            case SDL_EventType.SDL_EVENT_GAMEPAD_ADDED:
                SDL_SetGamepadSensorEnabled(SDL_OpenGamepad(it.gdevice.which), SDL_SensorType.SDL_SENSOR_ACCEL, true);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_REMOVED:
                SDL_CloseGamepad(SDL_GetGamepadFromID(it.gdevice.which));
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_DOWN:
                InputFeed.Press((PadButton)it.gbutton.button);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_UP:
                InputFeed.Release((PadButton)it.gbutton.button);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_AXIS_MOTION:
                Tilt(it.gaxis);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_SENSOR_UPDATE when it.gsensor.sensor == (int)SDL_SensorType.SDL_SENSOR_ACCEL:
                Accelerate(it.gsensor.data[0], it.gsensor.data[1], it.gsensor.data[2]);
                break;
            case SDL_EventType.SDL_EVENT_SENSOR_UPDATE:
                Accelerate(it.sensor.data[0], it.sensor.data[1], it.sensor.data[2]);
                break;
        }
    }

    private static void Click(in SDL_MouseButtonEvent it)
    {
        MouseButton? button = it.Button switch
        {
            SDLButton.SDL_BUTTON_LEFT => MouseButton.Left,
            SDLButton.SDL_BUTTON_RIGHT => MouseButton.Right,
            SDLButton.SDL_BUTTON_MIDDLE => MouseButton.Middle,
            _ => null,
        };
        if (button is not { } known)
            return;
        InputFeed.MoveMouse(ToPixels(it.x, it.y));
        if (it.down)
            InputFeed.Press(known);
        else
            InputFeed.Release(known);
    }

    /// <summary>The system's finger ids are long and random: the game sees the lowest free number.</summary>
    private static void Touch(in SDL_TouchFingerEvent it, TouchPhase phase)
    {
        var id = _fingers.IndexOf(it.fingerID);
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
            _fingers[id] = it.fingerID;
        }
        if (phase >= TouchPhase.Ended)
            _fingers[id] = default;
        InputFeed.Touch(id, phase, new(it.x * Screen.Width, (1 - it.y) * Screen.Height), it.pressure > 0 ? it.pressure : 1);
    }

    private static void Tilt(in SDL_GamepadAxisEvent it)
    {
        var value = it.value / (float)short.MaxValue;
        // The system's sticks count downward.
        InputFeed.Tilt((PadAxis)it.axis, (PadAxis)it.axis is PadAxis.LeftY or PadAxis.RightY ? -value : value);
    }

    /// <summary>The device's own, if it has one. No other sensor is opened, so no other reports.</summary>
    private static void OpenAccelerometer()
    {
        using var sensors = SDL_GetSensors();
        for (var i = 0; i < (sensors?.Count ?? 0); i++)
        {
            if (SDL_GetSensorTypeForID(sensors![i]) == SDL_SensorType.SDL_SENSOR_ACCEL)
                SDL_OpenSensor(sensors[i]);
        }
    }

    /// <summary>The system measures what holds the device up, in metres a second squared.</summary>
    private static void Accelerate(float x, float y, float z) => InputFeed.Accelerate(new Vector3(x, y, z) / -SDL_STANDARD_GRAVITY);

    private static void FollowTextInput()
    {
        (Vector2, Vector2)? wanted = TextInput.IsActive ? TextInput.Area : null;
        if (Handle == null || wanted == _textArea)
            return;
        if (wanted is { } area)
        {
            var (corner, size) = area;
            var density = Density;
            var place = new SDL_Rect
            {
                x = (int)(corner.X / density),
                y = (int)((Screen.Height - corner.Y - size.Y) / density),
                w = (int)(size.X / density),
                h = (int)(size.Y / density),
            };
            SDL_SetTextInputArea(Handle, &place, 0);
            if (_textArea is null)
                SDL_StartTextInput(Handle);
        }
        else
        {
            SDL_StopTextInput(Handle);
        }
        _textArea = wanted;
    }

    /// <summary>Pixels for each of the points that the system counts in.</summary>
    private static float Density => Handle == null ? 1 : Math.Max(0.1f, SDL_GetWindowPixelDensity(Handle));

    private static Vector2 ToPixels(float x, float y) => new(x * Density, Screen.Height - y * Density);
}

using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Time;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets.Events;
using static Zvk.Schema.InputCmdEnum;

namespace Zvk.Client.Stage.Pad;

// Gestures beside the controls (taps, slides and holds), and the keyboard.
public sealed partial class PadInputManager
{
    private const float LongestTap = 0.4f;
    private const float LongestSlide = 0.4f;
    private const float ShortestHold = 0.25f;
    private const float DoublePress = 0.35f;
    private const float TrailSeconds = 0.6f;
    private const int NoFinger = -1;

    /// <summary>A slide is at least a fifteenth of the screen's height long, which counts as <see cref="LowestScreen"/> or more.</summary>
    private const float SlideShare = 15;
    private const int LowestScreen = 1080;

    private readonly Dictionary<Key, float> _pressed = [];
    private int _finger = NoFinger;
    private float _slideSince;
    private Vector2 _slideFrom;
    private float _slideLength;

    /// <summary>When the finger or the key K was pressed; below 0 when that can't become a tap or a hold any more.</summary>
    private float _tapSince = -1;

    /// <summary>An object with a trail that follows the finger. It may be missing.</summary>
    public SceneObject? mTrailEffect;

    private TrailRenderer? Trail => mTrailEffect.Alive()?.Get<TrailRenderer>();

    /// <summary>Forgets the current press: it no longer becomes a tap or a hold.</summary>
    public void ClearFingerData() => _tapSince = -1;

    private void ResetSlides() => _slideLength = Math.Max(Screen.Height, LowestScreen) / SlideShare;

    private void UpdateFingers()
    {
        var fingers = PadFingers.Current;
        for (var i = 0; i < fingers.Count; i++)
        {
            switch (fingers[i].Phase)
            {
                case TouchPhase.Began:
                    Begin(fingers[i]);
                    break;
                case TouchPhase.Moved:
                    Slide(fingers[i]);
                    MoveTrail(fingers[i].Position);
                    break;
                case TouchPhase.Ended:
                    Slide(fingers[i]);
                    End(fingers[i].Position);
                    break;
            }
        }
        if (_tapSince >= 0 && GameTime.time - _tapSince >= ShortestHold)
            AddCmdToList(InputHoldStart, Dir());
        if (fingers.Count == 0 && !Keyboard.IsDown(Key.K))
            ClearFingerData();
    }

    /// <summary>Starts a gesture, unless the finger is on a control or on a window.</summary>
    private void Begin(Touch finger)
    {
        var isFree = !IsOnControl(finger.Position) && !EventCamera.isOverInterface;
        _finger = isFree ? finger.Id : NoFinger;
        if (isFree)
            _tapSince = GameTime.time;
        BeginSlide(finger.Position);
        MoveTrail(finger.Position);
        Trail?.Begin(TrailSeconds);
    }

    /// <summary>Starts to measure a slide at this point. No slide can begin on the stick, where the finger steers.</summary>
    private void BeginSlide(Vector2 point) => (_slideFrom, _slideSince) = (point, IsOnStick(point) ? float.MinValue : GameTime.time);

    /// <summary>Adds a slide when the finger has moved far enough in a short time. A long movement may be several slides.</summary>
    private void Slide(Touch finger)
    {
        if (finger.Id != _finger)
            return;
        var movement = finger.Position - _slideFrom;
        if (GameTime.time - _slideSince <= LongestSlide)
        {
            if (movement.Length() < _slideLength || IsOnStick(finger.Position))
                return;
            if (Math.Abs(movement.X) > Math.Abs(movement.Y))
                AddCmdToList(InputSlideForward, movement.X > 0 ? 1 : -1);
            else
                AddCmdToList(movement.Y > 0 ? InputSlideUp : InputSlideDown, Dir());
        }
        BeginSlide(finger.Position);
    }

    private void End(Vector2 point)
    {
        Trail?.End(TrailSeconds);
        if (IsOnControl(point))
            return;
        var isNear = Vector2.DistanceSquared(_slideFrom, point) <= _slideLength * _slideLength / 2;
        if (isNear && _tapSince >= 0 && GameTime.time - _tapSince <= LongestTap)
            AddCmdToList(InputTap, Dir());
        ClearFingerData();
    }

    private void MoveTrail(Vector2 point)
    {
        if (mTrailEffect.Alive() is { } trail && UIBaseProcess.Instance?.GetCamera() is { } camera)
            trail.Transform.Position = camera.ScreenToWorld(new(point, camera.Near));
    }

    private bool IsOnStick(Vector2 point) => _stick?.IsHitJoystick(new(point, 0)) == true;

    private bool IsOnControl(Vector2 point)
    {
        var position = new Vector3(point, 0);
        return IsOnStick(point) || _left?.IsHitButton(position) == true || _right?.IsHitButton(position) == true;
    }

    private void UpdateKeyboard()
    {
        if (GameLogic.IsJoyStickMode())
            _direction.Y = Axis(Key.W, Key.S);
        _direction.X = Axis(Key.D, Key.A);
        PressTwice(Key.D, 1);
        PressTwice(Key.A, -1);
        if (Keyboard.WasPressed(Key.J))
            AddCmdToList(InputSlideForward, -1);
        if (Keyboard.WasPressed(Key.L))
            AddCmdToList(InputSlideForward, 1);
        if (Keyboard.WasPressed(Key.U))
            AddCmdToList(InputSlideUp, Dir());
        if (Keyboard.WasPressed(Key.I))
            AddCmdToList(InputSlideDown, Dir());
        if (Keyboard.WasReleased(Key.K))
        {
            ClearFingerData();
            AddCmdToList(InputTap, Dir());
        }
        if (Keyboard.WasPressed(Key.K))
            _tapSince = GameTime.time;
        if (Keyboard.WasPressed(Key.O))
            AddCmdToList(InputProtraitButton, Dir());
        if (Keyboard.WasPressed(Key.P))
            AddCmdToList(InputProtraitSlideForwad, Dir());
        if (Keyboard.IsDown(Key.Z))
            AddCmdToList(InputSpecDown, Dir());
    }

    private static int Axis(Key forward, Key back) => IsHeld(forward) ? 1 : IsHeld(back) ? -1 : 0;

    /// <summary>Also true for a key that was pressed and released within this frame, as happens when frames are long.</summary>
    private static bool IsHeld(Key key) => Keyboard.IsDown(key) || Keyboard.WasPressed(key);

    private void PressTwice(Key key, int dir)
    {
        if (!Keyboard.WasPressed(key))
            return;
        if (GameTime.time - _pressed.GetValueOrDefault(key, float.MinValue) < DoublePress)
            AddCmdToList(InputDoubleUiTap, dir);
        _pressed[key] = GameTime.time;
    }
}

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

// Taps, slides and holds beside the controls, and the keyboard.
public sealed partial class PadInputManager
{
    private const float LongestTap = 0.4f;
    private const float LongestSlide = 0.4f;
    private const float ShortestHold = 0.25f;
    private const float DoublePress = 0.35f;
    private const float TrailSeconds = 0.6f;
    private const int Nobody = -1;

    /// <summary>A slide goes over a fifteenth of the screen's height.</summary>
    private const float SlideShare = 15;
    private const int LowestScreen = 1080;

    private readonly Dictionary<Key, float> _pressed = [];
    private int _finger = Nobody;
    private float _slideSince;
    private Vector2 _slideFrom;
    private float _slideLength;

    /// <summary>When the finger, or the key K, came down; below 0 when it counts no more.</summary>
    private float _tapSince = -1;

    /// <summary>Follows the finger, if there is one: an object with a trail.</summary>
    public SceneObject? mTrailEffect;

    private TrailRenderer? Trail => mTrailEffect.Alive()?.Get<TrailRenderer>();

    /// <summary>What is held now is neither a tap nor a hold.</summary>
    public void ClearFingerData() => _tapSince = -1;

    /// <summary>A key that was down before anybody listened is held from now on.</summary>
    private void HoldOn() => _tapSince = Keyboard.IsDown(Key.K) ? GameTime.time : -1;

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
                    Draw(fingers[i].Position);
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

    /// <summary>A finger on a control, or on a window, makes no gesture.</summary>
    private void Begin(Touch finger)
    {
        var isFree = !IsOnControl(finger.Position) && !EventCamera.isOverInterface;
        _finger = isFree ? finger.Id : Nobody;
        if (isFree)
            _tapSince = GameTime.time;
        BeginSlide(finger.Position);
        Draw(finger.Position);
        Trail?.Begin(TrailSeconds);
    }

    private void BeginSlide(Vector2 point) => (_slideFrom, _slideSince) = (point, GameTime.time);

    /// <summary>A long one may be several slides.</summary>
    private void Slide(Touch finger)
    {
        if (finger.Id != _finger)
            return;
        var way = finger.Position - _slideFrom;
        if (GameTime.time - _slideSince <= LongestSlide)
        {
            if (way.Length() < _slideLength || IsOnControl(finger.Position))
                return;
            if (Math.Abs(way.X) > Math.Abs(way.Y))
                AddCmdToList(InputSlideForward, way.X > 0 ? 1 : -1);
            else
                AddCmdToList(way.Y > 0 ? InputSlideUp : InputSlideDown, Dir());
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

    private void Draw(Vector2 point)
    {
        if (mTrailEffect.Alive() is { } trail && UIBaseProcess.Instance?.GetCamera() is { } camera)
            trail.Transform.Position = camera.ScreenToWorld(new(point, camera.Near));
    }

    private bool IsOnControl(Vector2 point)
    {
        var place = new Vector3(point, 0);
        return _stick?.IsHitJoystick(place) == true || _left?.IsHitButton(place) == true || _right?.IsHitButton(place) == true;
    }

    private void UpdateKeyboard()
    {
        if (GameLogic.IsJoyStickMode())
            _direction.Y = Lead(Key.W, Key.S);
        _direction.X = Lead(Key.D, Key.A);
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

    private static int Lead(Key forward, Key back) => Keyboard.IsDown(forward) ? 1 : Keyboard.IsDown(back) ? -1 : 0;

    private void PressTwice(Key key, int dir)
    {
        if (!Keyboard.WasPressed(key))
            return;
        if (GameTime.time - _pressed.GetValueOrDefault(key, float.MinValue) < DoublePress)
            AddCmdToList(InputDoubleUiTap, dir);
        _pressed[key] = GameTime.time;
    }
}

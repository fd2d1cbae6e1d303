using System.Numerics;
using Zvk.Client.Core.Time;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Stage.Pad;

/// <summary>A control on the screen. It stays with the finger that holds it, until that is lifted or takes another control.</summary>
public abstract class PadControl : Component
{
    private const float DoubleTapSeconds = 0.35f;
    private const int NoFinger = -1;

    private float _heldSince = float.MinValue;
    private int _finger = NoFinger;

    protected ScreenTexture Image { get; private set; } = null!;

    /// <summary>Called when a finger has taken another control.</summary>
    public void LatchedFinger(int fingerId)
    {
        if (_finger == fingerId)
            Release();
    }

    protected sealed override void BaseCreated()
    {
        Image = Owner.GetOrAdd<ScreenTexture>();
        Prepare();
    }

    protected sealed override void BaseEnabled() => Release();
    protected sealed override void BaseDisabled() => Release();

    protected virtual void Prepare() { }

    /// <summary>The direction of a double tap at a point: −1 to the left, 1 to the right.</summary>
    protected abstract int DirectionOf(Vector2 point);

    /// <summary>Called in each frame in which a finger holds it, with the place of that finger.</summary>
    protected abstract void Hold(Vector2 point);

    protected virtual void Release() => _finger = NoFinger;

    protected void UpdateFingers()
    {
        var fingers = PadFingers.Current;
        if (fingers.Count == 0)
        {
            Release();
            return;
        }
        for (var i = 0; i < fingers.Count; i++)
        {
            var finger = fingers[i];
            if (finger.Id != _finger && finger.Phase < TouchPhase.Ended && Image.HitTest(finger.Position))
                TakeFinger(finger);
            if (finger.Id != _finger)
                continue;
            Hold(finger.Position);
            if (finger.Phase >= TouchPhase.Ended)
                Release();
        }
    }

    protected static Rect Around(Vector2 middle, Vector2 size) => new(middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y);

    private void TakeFinger(Touch finger)
    {
        var pad = PadInputManager.Instance;
        if (GameTime.time - _heldSince < DoubleTapSeconds)
            pad?.AddCmdToList(InputCmdEnum.InputDoubleUiTap, DirectionOf(finger.Position));
        _heldSince = GameTime.time;
        _finger = finger.Id;
        pad?.ReleaseFinger(finger.Id, except: this);
    }
}

using System.Numerics;
using Zvk.Client.Core.Time;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Stage.Pad;

/// <summary>Something of the pad that a finger can hold. It stays with that finger until it is lifted, or takes hold of something else.</summary>
public abstract class PadControl : Component
{
    private const float DoubleTap = 0.35f;
    private const int Nobody = -1;

    private float _heldSince = float.MinValue;
    private int _finger = Nobody;

    protected ScreenTexture Look { get; private set; } = null!;

    /// <summary>A finger holds something else now.</summary>
    public void LatchedFinger(int fingerId)
    {
        if (_finger == fingerId)
            Release();
    }

    protected sealed override void BaseCreated()
    {
        Look = Owner.GetOrAdd<ScreenTexture>();
        Prepare();
    }

    protected sealed override void BaseEnabled() => Release();
    protected sealed override void BaseDisabled() => Release();

    protected virtual void Prepare() { }

    /// <summary>Which way a second touch right after the first one means.</summary>
    protected abstract int DirectionOf(Vector2 point);

    /// <summary>Called in each frame in which a finger holds it, with the place of that finger.</summary>
    protected abstract void Hold(Vector2 point);

    protected virtual void Release() => _finger = Nobody;

    protected void Follow()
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
            if (finger.Id != _finger && finger.Phase < TouchPhase.Ended && Look.HitTest(finger.Position))
                Take(finger);
            if (finger.Id != _finger)
                continue;
            Hold(finger.Position);
            if (finger.Phase >= TouchPhase.Ended)
                Release();
        }
    }

    protected static Rect Around(Vector2 middle, Vector2 size) => new(middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y);

    private void Take(Touch finger)
    {
        var pad = PadInputManager.Instance;
        if (GameTime.time - _heldSince < DoubleTap)
            pad?.AddCmdToList(InputCmdEnum.InputDoubleUiTap, DirectionOf(finger.Position));
        _heldSince = GameTime.time;
        _finger = finger.Id;
        pad?.LetGo(finger.Id, except: this);
    }
}

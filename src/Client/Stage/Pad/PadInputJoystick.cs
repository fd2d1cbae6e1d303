using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Engine.Graphics;

namespace Zvk.Client.Stage.Pad;

/// <summary>The stick. Its knob follows the finger as far as the rim and leads into eight directions.</summary>
public sealed class PadInputJoystick : PadControl
{
    private const int Directions = 8;

    /// <summary>The knob reaches the rim when the finger is so many parts of the stick's size away from its middle.</summary>
    private const float PartsToRim = 4;

    private Vector2 _centre;
    private Vector2 _size;

    /// <summary>From the middle; 1 is the rim.</summary>
    private Vector2 _out;
    private ScreenTexture? _background;

    /// <summary>The square of the distance from the middle within which the stick has no effect.</summary>
    public float mMinOffsetLenth = 0.01f;

    /// <summary>Beyond that distance the stick begins at 0 instead of with a jump.</summary>
    public bool mNormalize;

    public void ManualUpdate(float delta)
    {
        Follow();
        UpdateUI();
    }

    /// <summary>Each part −1, 0 or 1.</summary>
    public Vector2 GetInputDirection()
    {
        if (_out == Vector2.Zero)
            return Vector2.Zero;
        // From straight up, clockwise.
        var octant = (int)MathF.Round(MathF.Atan2(_out.X, _out.Y) / MathF.Tau * Directions);
        var angle = octant * MathF.Tau / Directions;
        return new(MathF.Round(MathF.Sin(angle)), MathF.Round(MathF.Cos(angle)));
    }

    public bool IsHitJoystick(Vector3 touchPos) => GameLogic.IsJoyStickMode() && Look.HitTest(new(touchPos.X, touchPos.Y));
    public void ResetJoystick() => Release();

    public void SetTextureAlpha(float val)
    {
        Look.Alpha = val;
        _background?.Alpha = val;
    }

    /// <summary>Whoever lays out the screen says where it is.</summary>
    /// <param name="newPos">From (0, 0) to (1, 1).</param>
    /// <param name="newSize">In pixels.</param>
    public void OnSizeUpdate(Vector2 newPos, Vector2 newSize)
    {
        _size = newSize;
        Transform.LocalPosition = new(newPos, Transform.LocalPosition.Z);
        _background?.Transform.LocalPosition = new(newPos, _background.Transform.LocalPosition.Z);
        _centre = Look.Place;
        UpdateUI();
    }

    public void UpdateUI()
    {
        Look.Area = Around(_size.X / PartsToRim * _out, _size);
        _background?.Area = Around(Vector2.Zero, _size);
    }

    protected override void Prepare() => _background = Owner.Parent?.Child("JoystickBG")?.GetOrAdd<ScreenTexture>();

    protected override void OnStart()
    {
        if (!GameLogic.IsJoyStickMode())
            return;
        Look.Picture = Find("Joystick");
        _background?.Picture = Find("JoystickBG");

        static Texture? Find(string name) => ResourceManager.Instance?.GetTexture($"Texture/Input/{name}");
    }

    protected override int DirectionOf(Vector2 point) => point.X < _centre.X ? -1 : 1;

    protected override void Hold(Vector2 point)
    {
        var moved = (point - _centre) / _size * PartsToRim;
        var (length, least) = (moved.Length(), MathF.Sqrt(mMinOffsetLenth));
        if (length < least)
            _out = Vector2.Zero;
        else if (length > 1)
            _out = moved / length;
        else
            _out = mNormalize ? moved / length * ((length - least) / (1 - least)) : moved;
    }

    protected override void Release()
    {
        base.Release();
        _out = Vector2.Zero;
    }
}

using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Engine.Graphics;

namespace Zvk.Client.Stage.Pad;

/// <summary>The stick. Its knob follows the finger as far as the rim, and gives one of eight directions.</summary>
public sealed class PadInputJoystick : PadControl
{
    private const int Directions = 8;

    /// <summary>
    /// The size of the stick divided by this is the distance of the finger from the middle at which the knob reaches the rim.
    /// </summary>
    private const float SizeToRim = 4;

    private Vector2 _centre;
    private Vector2 _size;

    /// <summary>Where the knob is, seen from the middle; the rim is at a distance of 1.</summary>
    private Vector2 _knob;
    private ScreenTexture? _background;

    /// <summary>The square of the distance from the middle within which the stick has no effect.</summary>
    public float mMinOffsetLenth = 0.01f;

    /// <summary>Beyond that distance the stick begins at 0 instead of with a jump.</summary>
    public bool mNormalize;

    public void ManualUpdate(float delta)
    {
        UpdateFingers();
        UpdateUI();
    }

    /// <summary>The direction of the stick. Each component is −1, 0 or 1.</summary>
    public Vector2 GetInputDirection()
    {
        if (_knob == Vector2.Zero)
            return Vector2.Zero;
        // Eighths of a turn, clockwise from straight up.
        var octant = (int)MathF.Round(MathF.Atan2(_knob.X, _knob.Y) / MathF.Tau * Directions);
        var angle = octant * MathF.Tau / Directions;
        return new(MathF.Round(MathF.Sin(angle)), MathF.Round(MathF.Cos(angle)));
    }

    public bool IsHitJoystick(Vector3 touchPos) => GameLogic.IsJoyStickMode() && Image.HitTest(new(touchPos.X, touchPos.Y));
    public void ResetJoystick() => Release();

    public void SetTextureAlpha(float val)
    {
        Image.Alpha = val;
        _background?.Alpha = val;
    }

    /// <summary>Sets place and size. Called by the script that lays out the screen.</summary>
    /// <param name="newPos">From (0, 0) to (1, 1).</param>
    /// <param name="newSize">In pixels.</param>
    public void OnSizeUpdate(Vector2 newPos, Vector2 newSize)
    {
        _size = newSize;
        Transform.LocalPosition = new(newPos, Transform.LocalPosition.Z);
        _background?.Transform.LocalPosition = new(newPos, _background.Transform.LocalPosition.Z);
        _centre = Image.Place;
        UpdateUI();
    }

    public void UpdateUI()
    {
        Image.Area = Around(_size.X / SizeToRim * _knob, _size);
        _background?.Area = Around(Vector2.Zero, _size);
    }

    protected override void Prepare() => _background = Owner.Parent?.Child("JoystickBG")?.GetOrAdd<ScreenTexture>();

    protected override void OnStart()
    {
        if (!GameLogic.IsJoyStickMode())
            return;
        Image.Picture = Find("Joystick");
        _background?.Picture = Find("JoystickBG");

        static Texture? Find(string name) => ResourceManager.Instance?.GetTexture($"Texture/Input/{name}");
    }

    protected override int DirectionOf(Vector2 point) => point.X < _centre.X ? -1 : 1;

    protected override void Hold(Vector2 point)
    {
        var moved = (point - _centre) / _size * SizeToRim;
        var (length, least) = (moved.Length(), MathF.Sqrt(mMinOffsetLenth));
        if (length < least)
            _knob = Vector2.Zero;
        else if (length > 1)
            _knob = moved / length;
        else
            _knob = mNormalize ? moved / length * ((length - least) / (1 - least)) : moved;
    }

    protected override void Release()
    {
        base.Release();
        _knob = Vector2.Zero;
    }
}

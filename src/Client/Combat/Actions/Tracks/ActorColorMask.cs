using Zvk.Engine.Graphics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Tints the actor, from one colour to another. An action without a first colour leaves it alone.</summary>
public sealed class ActorColorMask : ActorLogicImpl
{
    private const float Over = -1;

    private Color32 _color;

    /// <summary>Seconds from the first colour to the last; below 0 when there is nothing more to do.</summary>
    private float _length = Over;

    public static bool HaveMaskColor(ColorProto val) => val.R != 0 || val.G != 0 || val.B != 0 || val.A != 0;

    public void ApplyMaskColor() => mManager.SetRenderMaskColor(_color);

    public void ClearMaskColor()
    {
        _color = GameDefine.COLOR32_CLEAR;
        ApplyMaskColor();
    }

    protected override void Init()
    {
        if (HaveMaskColor(mLogicData.colorMaskValueBegin))
            _length = Math.Min(mLogicData.totalDuration, mLogicData.colorMaskTimeEnd) - mLogicData.colorMaskTimeBegin;
    }

    protected override void Tick(float time, float delta)
    {
        if (_length < 0 || !HaveMaskColor(mLogicData.colorMaskValueBegin))
            return;
        var since = time - mLogicData.colorMaskTimeBegin;
        if (since >= 0)
        {
            var progress = _length == 0 ? 0 : Math.Clamp(since / _length, 0, 1);
            _color = Mix(mLogicData.colorMaskValueBegin, mLogicData.colorMaskValueEnd, progress);
            ApplyMaskColor();
            if (_length == 0 || progress == 1)
                _length = Over;
        }
        if (mLogicData.colorMaskTimeEnd <= 0 || time < mLogicData.colorMaskTimeEnd)
            return;
        _length = Over;
        ClearMaskColor();
    }

    private static Color32 Mix(ColorProto from, ColorProto to, float part)
    {
        return new(Channel(from.R, to.R), Channel(from.G, to.G), Channel(from.B, to.B), Channel(from.A, to.A));

        byte Channel(int from, int to) => (byte)((1 - part) * from + part * to);
    }
}

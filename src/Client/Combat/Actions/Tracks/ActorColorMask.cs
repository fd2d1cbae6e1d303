/*
 * Init works out the length of the fade, and Tick mixes the two colours by the share of it that
 * has passed. The latest tint stays in _color, so ApplyMaskColor can set it again. While
 * _fadeSeconds is negative, Tick leaves the tint alone.
 */
using Zvk.Engine.Graphics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Tints the actor, fading from one colour to another. Actions without a first colour don't change its tint.</summary>
public sealed class ActorColorMask : ActorLogicImpl
{
    private const float Ended = -1;

    private Color32 _color;

    /// <summary>How long the fade takes; below 0 when it has ended.</summary>
    private float _fadeSeconds = Ended;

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
            _fadeSeconds = Math.Min(mLogicData.totalDuration, mLogicData.colorMaskTimeEnd) - mLogicData.colorMaskTimeBegin;
    }

    protected override void Tick(float time, float delta)
    {
        if (_fadeSeconds < 0 || !HaveMaskColor(mLogicData.colorMaskValueBegin))
            return;
        var since = time - mLogicData.colorMaskTimeBegin;
        if (since >= 0)
        {
            // A length of 0 would divide by zero, so it shows the first colour once instead.
            var progress = _fadeSeconds == 0 ? 0 : Math.Clamp(since / _fadeSeconds, 0, 1);
            _color = Mix(mLogicData.colorMaskValueBegin, mLogicData.colorMaskValueEnd, progress);
            ApplyMaskColor();
            if (_fadeSeconds == 0 || progress == 1)
                _fadeSeconds = Ended;
        }
        // An end time within the action clears the tint in the step that reaches it. If
        // totalDuration comes first, a step between the two ends the fade and later steps return
        // early, so the last colour stays.
        if (mLogicData.colorMaskTimeEnd <= 0 || time < mLogicData.colorMaskTimeEnd)
            return;
        _fadeSeconds = Ended;
        ClearMaskColor();
    }

    private static Color32 Mix(ColorProto from, ColorProto to, float share)
    {
        return new(Channel(from.R, to.R), Channel(from.G, to.G), Channel(from.B, to.B), Channel(from.A, to.A));

        // The cast drops the fraction: halfway from 0 to 255 gives 127.
        byte Channel(int from, int to) => (byte)((1 - share) * from + share * to);
    }
}

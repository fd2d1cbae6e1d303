using Zvk.Engine.Templates;

namespace Zvk.Engine.Animation;

/// <summary>A point of a curve, and the slopes with which the curve arrives there and leaves.</summary>
public readonly record struct KeyFrame(float Time, float Value, float InTangent = 0, float OutTangent = 0);

/// <summary>
/// A value over time, interpolated smoothly between its key frames, and constant before the first and after the last.
/// In templates: "0 0, 0.5 1.2 2 0, 1 1", where each key has its time, its value and, if they aren't 0, both slopes;
/// or "0.4, 1, 0", values alone, connected by straight lines at equal steps from 0 to 1.
/// </summary>
[OwnedData]
public sealed class AnimationCurve
{
    public AnimationCurve() { }

    /// <param name="keys">Sorted by time.</param>
    public AnimationCurve(params IEnumerable<KeyFrame> keys) => Keys = [.. keys];

    public List<KeyFrame> Keys { get; set; } = [];

    /// <summary>Connects the values by straight lines, at equal steps from 0 to 1.</summary>
    public static AnimationCurve Steps(params ReadOnlySpan<float> values)
    {
        var curve = new AnimationCurve();
        var last = values.Length - 1;
        for (var i = 0; i <= last; i++)
        {
            var arriving = i == 0 ? 0 : (values[i] - values[i - 1]) * last;
            var leaving = i == last ? 0 : (values[i + 1] - values[i]) * last;
            curve.Keys.Add(new(last == 0 ? 0 : (float)i / last, values[i], arriving, leaving));
        }
        return curve;
    }

    public float Evaluate(float time)
    {
        if (Keys.Count == 0)
            return 0;
        if (time <= Keys[0].Time)
            return Keys[0].Value;
        var next = 1;
        while (next < Keys.Count && Keys[next].Time <= time)
            next++;
        if (next == Keys.Count)
            return Keys[^1].Value;
        var (from, to) = (Keys[next - 1], Keys[next]);
        var length = to.Time - from.Time;
        var t = (time - from.Time) / length;
        var (t2, t3) = (t * t, t * t * t);
        return (2 * t3 - 3 * t2 + 1) * from.Value + (t3 - 2 * t2 + t) * length * from.OutTangent
            + (3 * t2 - 2 * t3) * to.Value + (t3 - t2) * length * to.InTangent;
    }

    public static bool TryParse(string text, out AnimationCurve? curve)
    {
        curve = null;
        var parts = Array.ConvertAll(text.Split(',', StringSplitOptions.RemoveEmptyEntries), ValueText.Numbers);
        if (parts.Length > 1 && Array.TrueForAll(parts, static part => part is [_]))
        {
            curve = Steps([.. parts.Select(static part => part![0])]);
            return true;
        }
        var keys = new List<KeyFrame>();
        foreach (var part in parts)
        {
            if (part is not ([_, _] or [_, _, _, _]) || keys.Count > 0 && keys[^1].Time >= part[0])
                return false;
            keys.Add(part is [var time, var value] ? new(time, value) : new(part[0], part[1], part[2], part[3]));
        }
        curve = new(keys);
        return keys.Count > 0;
    }
}

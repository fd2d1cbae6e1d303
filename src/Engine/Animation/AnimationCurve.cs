using System.Globalization;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Animation;

/// <summary>A point of a curve, and how steep the curve comes in and goes out there.</summary>
public readonly record struct KeyFrame(float Time, float Value, float InTangent = 0, float OutTangent = 0);

/// <summary>
/// A value over time, smooth between its key frames; before the first and after the last it stays as it is there.
/// In templates: "0 0, 0.5 1.2 2 0, 1 1", each key with its time, its value and, if they are not flat, both slopes;
/// or "0.4, 1, 0", values alone, for straight lines through equal steps from 0 to 1.
/// </summary>
[OwnedData]
public sealed class AnimationCurve
{
    public AnimationCurve() { }

    /// <summary>In the order of their times.</summary>
    public AnimationCurve(params IEnumerable<KeyFrame> keys) => Keys = [.. keys];

    public List<KeyFrame> Keys { get; set; } = [];

    /// <summary>Straight from value to value, at equal steps from 0 to 1.</summary>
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
        var keys = new List<KeyFrame>();
        var values = new List<float>();
        foreach (var part in text.Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            var numbers = new List<float>();
            foreach (var word in part.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            {
                if (float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out var number))
                    numbers.Add(number);
            }
            if (numbers.Count == 1 && keys.Count == 0)
            {
                values.Add(numbers[0]);
                continue;
            }
            if (values.Count > 0 || numbers.Count is not (2 or 4) || keys.Count > 0 && keys[^1].Time >= numbers[0])
            {
                curve = null;
                return false;
            }
            keys.Add(numbers.Count == 2 ? new(numbers[0], numbers[1]) : new(numbers[0], numbers[1], numbers[2], numbers[3]));
        }
        curve = values.Count > 1 ? Steps([.. values]) : new(keys);
        return curve.Keys.Count > 0;
    }
}

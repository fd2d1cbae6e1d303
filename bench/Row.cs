using System.Diagnostics;

namespace Zvk.Bench;

/// <summary>One measurement: ours and the bare way in the same run, since absolute times mean little across machines.</summary>
public sealed record Row(string Name, double Limit, Func<Result> Measure);

/// <summary>Both measurements as text, and their ratio, which has to stay below the limit of the row.</summary>
public sealed record Result(string Ours, string Bare, double Ratio)
{
    /// <summary>Times both in turn and compares the best round of each: other programs disturbed it least.</summary>
    public static Result Compare(Action ours, Action bare, int rounds = 15)
    {
        // The runtime optimises hot code only after a while, so this goes on until the best times have stopped falling.
        var (best, bestBare) = (double.MaxValue, double.MaxValue);
        var (settled, start) = (Stopwatch.GetTimestamp(), Stopwatch.GetTimestamp());
        for (var i = 0; i < rounds || Stopwatch.GetElapsedTime(settled).TotalSeconds < 0.5 && Stopwatch.GetElapsedTime(start).TotalSeconds < 10; i++)
        {
            var (time, bareTime) = (Time(ours), Time(bare));
            if (time < best * 0.98 || bareTime < bestBare * 0.98)
                settled = Stopwatch.GetTimestamp();
            best = Math.Min(best, time);
            bestBare = Math.Min(bestBare, bareTime);
        }
        return new(Text(best), Text(bestBare), best / bestBare);
    }

    /// <summary>Compares the best of three results. The functions measure seconds themselves, each time in a scene of their own.</summary>
    public static Result CompareBest(Func<double> ours, Func<double> bare)
    {
        var (best, bestBare) = (double.MaxValue, double.MaxValue);
        for (var i = 0; i < 3; i++)
            (best, bestBare) = (Math.Min(best, ours()), Math.Min(bestBare, bare()));
        return new(Text(best), Text(bestBare), best / bestBare);
    }

    /// <summary>Measures how many bytes a call allocates once it has been made 100 times. There should be none.</summary>
    public static Result Allocates(Action call)
    {
        for (var i = 0; i < 100; i++)
            call();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 100; i++)
            call();
        var bytes = (GC.GetAllocatedBytesForCurrentThread() - before) / 100.0;
        return new($"{bytes:0} B", "0 B", bytes);
    }

    public static string Text(double seconds) => seconds switch
    {
        < 1e-6 => $"{seconds * 1e9:0.0} ns",
        < 1e-3 => $"{seconds * 1e6:0.0} µs",
        < 1 => $"{seconds * 1e3:0.00} ms",
        _ => $"{seconds:0.00} s",
    };

    /// <summary>The seconds that an action takes.</summary>
    public static double Time(Action action)
    {
        var start = Stopwatch.GetTimestamp();
        action();
        return Stopwatch.GetElapsedTime(start).TotalSeconds;
    }

    public static void Repeat(int times, Action action)
    {
        for (var i = 0; i < times; i++)
            action();
    }
}

using System.Diagnostics;

namespace Zvk.Bench;

/// <summary>One measurement: ours and the bare way in the same run, since absolute times mean little across machines.</summary>
public sealed record Row(string Name, double Limit, Func<Result> Measure);

/// <summary>Both figures as people read them, and the ratio that the limit holds.</summary>
public sealed record Result(string Ours, string Bare, double Ratio)
{
    /// <summary>Times both in turn and compares their best rounds: the others were disturbed.</summary>
    public static Result Compare(Action ours, Action bare, int rounds = 15)
    {
        // The runtime compiles hot code for good only after a while: best times count once they have stopped falling.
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

    /// <summary>The same for what takes its own seconds, each time in a scene of its own.</summary>
    public static Result CompareBest(Func<double> ours, Func<double> bare)
    {
        var (best, bestBare) = (double.MaxValue, double.MaxValue);
        for (var i = 0; i < 3; i++)
            (best, bestBare) = (Math.Min(best, ours()), Math.Min(bestBare, bare()));
        return new(Text(best), Text(bestBare), best / bestBare);
    }

    /// <summary>Bytes that a steady call allocates, against none.</summary>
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

    /// <summary>In seconds.</summary>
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

using System.Diagnostics;

namespace Zvk.Engine.Frame;

/// <summary>
/// All times of the game, in seconds. During a fixed step, <see cref="Delta"/> and <see cref="Time"/> are those of the step.
/// Scaled time stands still while <see cref="TimeScale"/> is 0.
/// </summary>
public static class Clock
{
    /// <summary>
    /// The usual length of a fixed step, in seconds. How actors touch the floor and when actions hit is tuned to exactly this value.
    /// </summary>
    public const float FixedStep = 0.033333f;

    private static readonly Stopwatch _sinceStart = Stopwatch.StartNew();
    private static double _time;
    private static double _unscaledTime;
    private static double _seenTime;
    private static double _fixedTime;
    private static double _sceneLoadedAt;
    private static float _frameDelta;
    private static bool _inStep;
    private static float _timeScale = 1;
    private static float _stepLength = FixedStep;

    public static float Delta => _inStep ? _stepLength : _frameDelta;
    public static float UnscaledDelta { get; private set; }

    /// <summary>A moving average of the frames' deltas.</summary>
    public static float SmoothDelta { get; private set; }

    public static float Time => (float)(_inStep ? _fixedTime : _time);
    public static float UnscaledTime => (float)_unscaledTime;
    public static float FixedTime => (float)_fixedTime;
    public static float SinceSceneLoad => (float)(_time - _sceneLoadedAt);

    /// <summary>
    /// Unscaled, but a frame counts as <see cref="MaximumDelta"/> at most: however long it took, players saw one picture in it.
    /// </summary>
    public static float SeenTime => (float)_seenTime;

    /// <summary>Real seconds since the process started. It also advances within a frame.</summary>
    public static float RealTime => (float)_sinceStart.Elapsed.TotalSeconds;

    public static int FrameCount { get; private set; }

    /// <summary>A frame that took longer counts as this long, so that the game slows down instead of jumping ahead.</summary>
    public static float MaximumDelta
    {
        get;
        set => field = value > 0 ? value : field;
    } = 0.1f;

    /// <summary>While recording pictures: lets each frame count as 1 / rate seconds, however long it took. 0 for real time.</summary>
    public static int CaptureRate { get; set; }

    public static float TimeScale
    {
        get => _timeScale;
        set => _timeScale = float.IsFinite(value) ? Math.Max(0, value) : _timeScale;
    }

    public static float StepLength
    {
        get => _stepLength;
        set => _stepLength = float.IsFinite(value) && value > 0 ? value : _stepLength;
    }

    internal static double ExactTime => _time;
    internal static double ExactUnscaledTime => _unscaledTime;

    internal static void NextFrame(float seconds)
    {
        FrameCount++;
        var real = CaptureRate > 0 ? 1f / CaptureRate : Math.Max(0, seconds);
        UnscaledDelta = real;
        var seen = Math.Min(real, MaximumDelta);
        _frameDelta = seen * _timeScale;
        SmoothDelta = SmoothDelta == 0 ? _frameDelta : SmoothDelta + (_frameDelta - SmoothDelta) * 0.2f;
        _unscaledTime += real;
        _seenTime += seen;
        _time += _frameDelta;
    }

    /// <summary>Begins the next fixed step; false when not enough scaled time has gathered for it.</summary>
    internal static bool BeginStep()
    {
        if (_timeScale == 0 || _fixedTime + _stepLength > _time + 1e-7)
            return false;
        _fixedTime += _stepLength;
        _inStep = true;
        return true;
    }

    internal static void EndStep() => _inStep = false;

    internal static void SceneLoaded() => _sceneLoadedAt = _time;
}

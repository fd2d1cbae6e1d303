using System.Runtime.ExceptionServices;
using Zvk.Engine.Platform;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// Runs several steps to the end even if one of them throws, because scripts run inside them: one script error would otherwise
/// leave a window half open for good. <see cref="End"/> throws the first exception; later ones are logged.
/// </summary>
internal struct EveryStep
{
    private ExceptionDispatchInfo? _first;

    public void Do(Action step)
    {
        try
        {
            step();
        }
        catch (Exception error)
        {
            if (_first is null)
                _first = ExceptionDispatchInfo.Capture(error);
            else
                Log.Exception(error);
        }
    }

    /// <summary>Throws the first exception that a step has thrown, if there was one.</summary>
    public readonly void End() => _first?.Throw();
}

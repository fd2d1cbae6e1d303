using System.Runtime.ExceptionServices;
using Zvk.Engine.Platform;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// Steps that must all take place although scripts run inside them: what a failing one throws is thrown on only after
/// the last. Without this, one script error would leave a window half open for good.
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

    /// <summary>Throws what the first failing step threw.</summary>
    public readonly void End() => _first?.Throw();
}

using System.Collections;
using System.Globalization;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Task = Zvk.Client.Core.Tasks.Task;

namespace Zvk.Client.Ui.Hud;

/// <summary>Counts the number on its label up to another one whenever the component is enabled.</summary>
public sealed class UINumberInc : Component
{
    private static readonly RealSeconds _stepLength = new(0.01f);

    /// <summary>The number of steps in which it counts up.</summary>
    public int JumpCnt = 10;

    public int mStart;
    public int mEnd;

    /// <summary>A list of callbacks for scripts. This class never calls them.</summary>
    public CallbackList onEventTrigger = new();

    private Task? _task;

    public Label? Label { get; private set; }

    /// <summary>Sets the numbers for the next time that the component is enabled.</summary>
    public void SetNumberInc(int start, int end) => (mStart, mEnd) = (start, end);

    public void BeginNumberInc(int start, int end)
    {
        if (!Label.IsAlive())
        {
            Log.Error($"{Owner.Name} has no label to count on", this);
            return;
        }
        StopNumberInc();
        _task = new(Count(Label, start, end), autoStart: false);
        _task.Begin();
    }

    public void StopNumberInc()
    {
        _task?.Stop();
        _task = null;
    }

    protected override void OnCreated() => Label = Get<Label>();

    protected override void OnEnabled() => BeginNumberInc(mStart, mEnd);

    protected override void OnDestroyed() => StopNumberInc();

    private IEnumerator Count(Label label, int start, int end)
    {
        var step = JumpCnt == 0 ? 0 : ((long)end - start) / JumpCnt;
        for (long shown = start; shown < end;)
        {
            shown += step == 0 ? 1 : step;
            label.text = shown.ToString(CultureInfo.InvariantCulture);
            yield return _stepLength;
        }
        label.text = end.ToString(CultureInfo.InvariantCulture);
    }
}

using System.Collections;
using Zvk.Engine.Frame;
using Zvk.Widgets;
using Task = Zvk.Client.Core.Tasks.Task;

namespace Zvk.Client.Ui.Hud;

/// <summary>Plays tweens, waits and routines one after the other. One with waits or routines plays once: a <see cref="Task"/> never starts again.</summary>
public sealed class TweenManager
{
    public List<IPlay> playList { get; } = [];

    /// <summary>The one that plays.</summary>
    public int index { get; private set; }

    /// <summary>At −1 the item comes last. One beyond the end is left out.</summary>
    public void AddPlay(IPlay? play, int index = -1)
    {
        if (play is null || index < -1 || index > playList.Count)
            return;
        playList.Insert(index == -1 ? playList.Count : index, play);
    }

    public void AddTimeInterval(float seconds, int index = -1) => AddPlay(WaitSeconds(seconds), index);

    public void AddRoutine(IEnumerator routine, int index = -1) => AddPlay(new Task(routine, autoStart: false), index);

    /// <summary>What a script takes its time for: called each frame until it gives nothing back. What it gives back is waited for, as routines do.</summary>
    public void AddRoutine(Func<object?> steps, int index = -1)
    {
        AddRoutine(Repeat(), index);

        IEnumerator Repeat()
        {
            while (steps() is { } wait)
                yield return wait;
        }
    }

    /// <summary>Game time.</summary>
    public IPlay WaitSeconds(float seconds) => new Task(Wait(seconds), autoStart: false);

    public void ClearPlay() => playList.Clear();

    public void Start()
    {
        foreach (var play in playList.SkipLast(1))
            play.OnEnd.Add(GoOn);
        index = 0;
        playList.FirstOrDefault()?.Begin();
    }

    private static IEnumerator Wait(float seconds)
    {
        yield return new Seconds(seconds);
    }

    private void GoOn()
    {
        index++;
        if (index < playList.Count)
            playList[index].Begin();
    }
}

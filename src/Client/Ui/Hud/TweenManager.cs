using System.Collections;
using Zvk.Engine.Frame;
using Zvk.Widgets;
using Task = Zvk.Client.Core.Tasks.Task;

namespace Zvk.Client.Ui.Hud;

/// <summary>
/// Plays tweens, waits and routines one after the other. A list with waits or routines can be played only once, because a
/// <see cref="Task"/> never starts again.
/// </summary>
public sealed class TweenManager
{
    public List<IPlay> playList { get; } = [];

    /// <summary>The index of the item that is playing.</summary>
    public int index { get; private set; }

    /// <summary>Inserts an item; −1 puts it at the end. An index beyond the end adds nothing.</summary>
    public void AddPlay(IPlay? play, int index = -1)
    {
        if (play is null || index < -1 || index > playList.Count)
            return;
        playList.Insert(index == -1 ? playList.Count : index, play);
    }

    public void AddTimeInterval(float seconds, int index = -1) => AddPlay(WaitSeconds(seconds), index);

    public void AddRoutine(IEnumerator routine, int index = -1) => AddPlay(new Task(routine, autoStart: false), index);

    /// <summary>
    /// Adds a routine of a script: the function is called until it returns null. What it returns is waited for, as in any routine.
    /// </summary>
    public void AddRoutine(Func<object?> steps, int index = -1)
    {
        AddRoutine(Repeat(), index);

        IEnumerator Repeat()
        {
            while (steps() is { } wait)
                yield return wait;
        }
    }

    /// <summary>Waits in game time.</summary>
    public IPlay WaitSeconds(float seconds) => new Task(Wait(seconds), autoStart: false);

    public void ClearPlay() => playList.Clear();

    public void Start()
    {
        foreach (var play in playList.SkipLast(1))
            play.OnEnd.Add(PlayNext);
        index = 0;
        playList.FirstOrDefault()?.Begin();
    }

    private static IEnumerator Wait(float seconds)
    {
        yield return new Seconds(seconds);
    }

    private void PlayNext()
    {
        index++;
        if (index < playList.Count)
            playList[index].Begin();
    }
}

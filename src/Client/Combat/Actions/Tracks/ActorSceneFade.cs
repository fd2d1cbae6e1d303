/*
 * Compares the action's four fade times with the current time in each step and broadcasts each
 * fade once per action. _faded holds a flag for each, at the index that Tick passes to Fade.
 */
using Zvk.Client.Core.Events;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Sends the events that fade the front of the stage and other actors out and in again.</summary>
public sealed class ActorSceneFade : ActorLogicImpl
{
    private readonly bool[] _faded = new bool[4];

    protected override void Init() => Array.Clear(_faded);

    protected override void Tick(float time, float delta)
    {
        Fade(0, mLogicData.sceneFadeStart, time, ShowEvents.SceneFade, end: false);
        Fade(1, mLogicData.sceneFadeEnd, time, ShowEvents.SceneFade, end: true);
        Fade(2, mLogicData.actorFadeStart, time, ShowEvents.ActorFade, end: false);
        Fade(3, mLogicData.actorFadeEnd, time, ShowEvents.ActorFade, end: true);
    }

    private void Fade(int index, SceneFadeData fade, float time, NamedEvent<bool, float, int> fadeEvent, bool end)
    {
        // A start of 0 means no fade. If one long step passes both start and end, both events go
        // out in that step, the end last.
        if (_faded[index] || fade.Start <= 0 || time < fade.Start)
            return;
        _faded[index] = true;
        fadeEvent.Broadcast(end, fade.Duration, fade.Type);
    }
}

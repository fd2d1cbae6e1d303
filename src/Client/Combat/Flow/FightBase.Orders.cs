using System.Collections;
using System.Numerics;
using Zvk.Client.Combat.Actions.Tracks;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Flow;

// Commands for actors, and the events that actors send to the fight.
public abstract partial class FightBase
{
    /// <summary>A temporary time scale is set. Until it ends, requests for another one are ignored.</summary>
    private bool _timeScaleIsSet;

    /// <summary>
    /// Lets an actor run to its target and then perform the commands in order. Returns how far from the target the run ends.
    /// </summary>
    /// <param name="dir">1 to the right, −1 to the left, 0 to keep the facing.</param>
    /// <param name="first">The actor stops exactly there.</param>
    public float TriggerInputCommand(int uid, int dir, bool first, List<InputCmdEnum> cardInputCmdListConfig)
    {
        if (ActorManager.Instance!.GetActorInfo(uid) is not { } actor)
            return 0;
        var distance = cardInputCmdListConfig is [var begin, ..] ? actor.m_stateManager.GetInputKeyActionDistance(begin) : GameDefine.MIN_ATTACK_DIS;
        var commands = new List<InputCmdData>();
        if (GameDefine.AUTO_MOVE_CMD)
            commands.Add(new() { dir = dir, cmd = (int)InputCmdEnum.InputCmdAuto, distance = distance, first = first });
        else
            actor.m_input.ClearInputCommand(clearbuffer: false);
        foreach (var command in cardInputCmdListConfig)
            commands.Add(new() { dir = dir, cmd = (int)command, distance = distance });
        if (commands.Count > 0)
            actor.m_input.AddInputCommand(commands);
        return distance;
    }

    private void OnActorDead(int id, int step)
    {
        if (ActorManager.Instance!.GetActorInfo(id) is { } actor)
            ActorDeadImpl(actor, step);
        else
            GameDebug.LogWarning(Tag, $"Actor Dead No ID {id}");
    }

    private void OnActorBind(int id, Vector2 off, ActorProcess hit)
    {
        var states = ActorManager.Instance!.GetActorInfo(id)?.m_stateManager ?? BulletPoolManager.Instance!.GetBulletByUniqueID(id)?.mStateManager;
        if (states is not null)
            states.mActorBinding.NotifyBinding(1, off, hit);
        else
            GameDebug.LogWarning(Tag, id);
    }

    private void OnTimeScale(float val)
    {
        if (!_timeScaleIsSet)
            GameTime.timeScale = val;
    }

    /// <param name="time">How long it lasts, in real seconds.</param>
    private void OnActorTimeScale(float val, float time)
    {
        if (val != 0 && time != 0)
            StartRoutine(Slow());

        IEnumerator Slow()
        {
            _timeScaleIsSet = true;
            GameTime.timeScale = val;
            yield return new Seconds(time * val);
            GameTime.timeScale = 1;
            _timeScaleIsSet = false;
        }
    }

    private void OnActorDelayShowEffect(float num, EffectObjectData effect, Vector3 hitPoint, Transform hitTrans)
    {
        StartRoutine(Show());

        IEnumerator Show()
        {
            var whole = (int)MathF.Floor(num);
            yield return new Seconds(whole % ShowEvents.LongestDelay + (num - whole));
            ActorManager.Instance!.GetActorInfo(whole / ShowEvents.LongestDelay)?.m_stateManager.CreateShowEffect(effect, hitPoint, hitTrans, hitEffect: true);
        }
    }
}

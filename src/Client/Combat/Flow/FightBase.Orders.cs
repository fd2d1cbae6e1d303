using System.Collections;
using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Flow;

// What actors are told to do, and what they tell the fight.
public abstract partial class FightBase
{
    /// <summary>An event carries an actor and the seconds of a delay in one number: this many of it are an actor.</summary>
    private const int LongestDelay = 100;

    /// <summary>A pace that lasts for a while: requests for another one are ignored.</summary>
    private bool _paceIsSet;

    /// <summary>Has an actor go to its target and do all that, one after the other. Gives how near to it that is.</summary>
    /// <param name="dir">1 to the right, −1 to the left, 0 as it stands.</param>
    /// <param name="first">It stops exactly there.</param>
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
        if (!_paceIsSet)
            GameTime.timeScale = val;
    }

    /// <param name="time">Real seconds.</param>
    private void OnActorTimeScale(float val, float time)
    {
        if (val != 0 && time != 0)
            StartRoutine(Slow());

        IEnumerator Slow()
        {
            _paceIsSet = true;
            GameTime.timeScale = val;
            yield return new Seconds(time * val);
            GameTime.timeScale = 1;
            _paceIsSet = false;
        }
    }

    private void OnActorDelayShowEffect(float num, EffectObjectData effect, Vector3 hitPoint, Transform hitTrans)
    {
        StartRoutine(Show());

        IEnumerator Show()
        {
            var whole = (int)MathF.Floor(num);
            yield return new Seconds(whole % LongestDelay + (num - whole));
            ActorManager.Instance!.GetActorInfo(whole / LongestDelay)?.m_stateManager.CreateShowEffect(effect, hitPoint, hitTrans, hitEffect: true);
        }
    }
}

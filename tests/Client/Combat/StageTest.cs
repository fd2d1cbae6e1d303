using Zvk.Client.Combat;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Managers;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Combat;

/// <summary>The base of tests with actors on a <see cref="SmallStage"/>.</summary>
public abstract class StageTest : GameTest
{
    protected const int Mira = 1001;
    protected const int Crab = 2002;

    protected static ActorManager Actors => ActorManager.Instance!;

    private SmallStage _stage;

    protected StageTest() => _stage = new();

    /// <summary>Builds the same stage again, with the same random seed.</summary>
    protected void Restart()
    {
        GameGlobal.TakeApart();
        World.Clear();
        _stage = new();
    }

    /// <inheritdoc cref="SmallStage.Join"/>
    protected ActorProcess Join(int actor, int seat = 1, bool assist = false) => _stage.Join(actor, seat, assist);

    /// <summary>Runs steps until the condition holds. Fails after ten seconds.</summary>
    protected static void Until(Func<bool> condition)
    {
        for (var i = 0; i < 300 && !condition(); i++)
            Frames(1);
        Assert.True(condition());
    }

    /// <summary>Takes the animation of an action away. The actor can still do the action, but shows nothing.</summary>
    protected static void RemoveAnimation(ActorProcess actor, string action) => actor.m_visual.GetVisualObject().m_visualObject!.Owner
        .GetAllBelow<AnimationState2D>(includeInactive: true).Find(state => state.animName.EndsWith($"_{action}", StringComparison.Ordinal))!.animName = "";

    protected static string Doing(ActorProcess actor) => actor.m_stateManager.mLogicData!.realname;

    /// <summary>Returns the names of the actor's actions from now on, until it stands.</summary>
    protected static string Follow(ActorProcess actor)
    {
        var actions = new List<string> { Doing(actor) };
        Until(() =>
        {
            if (Doing(actor) != actions[^1])
                actions.Add(Doing(actor));
            return actor.IsActorStand();
        });
        return string.Join(' ', actions);
    }

    protected static void Place(ActorProcess actor, float x) => actor.m_stateManager.InitController(new(x, GameDefine.SKIN_WIDTH, 0), actor.LogicTransform.Rotation);

    /// <summary>Collects the arguments of an event from now on.</summary>
    protected static List<object?[]> Heard(string name)
    {
        var heard = new List<object?[]>();
        new SceneObject("ear").Add<Ear>().RegisterGameEvent(name, heard.Add);
        return heard;
    }

    private sealed class Ear : DelegatedBehaviour;
}

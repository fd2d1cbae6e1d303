/*
 * Measures what a fight costs: memory allocated per step, the search for contacts, a pooled
 * effect, and loading a logic file. Each measurement goes through With, which runs it inside
 * SampleGame.Measure on a newly made SmallStage. The rows first join actors or send kites, and
 * only then hand the repeated part to Result. They also edit the loaded action data in place, so
 * that attacks and flights repeat themselves for as long as the measurement runs.
 */
using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Content;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Frame;
using Zvk.Engine.Physics;
using Zvk.Schema;
using Zvk.Tests;

namespace Zvk.Bench;

public static class FightRows
{
    private const int Mira = 1001;
    private const int Ilse = 1003;
    private const int Moth = 2001;
    private const int Kite = 501;
    private const int Actors = 20;

    public static readonly Row[] All =
    [
        new("fights: bytes allocated in a step of 20 actors", 0, () => With(stage =>
        {
            for (var i = 0; i < Actors; i++)
            {
                var actor = stage.Join(Mira, i + 1).m_stateManager;
                // A quarter each stands, walks, strikes without end, and poses.
                if (i % 4 == 1)
                    actor.NotifyInput(new(i % 8 == 1 ? 1 : -1, 0));
                if (i % 4 == 2)
                    actor.SendActionCommand("attack_1");
                if (i % 4 == 3)
                    actor.SendActionCommand("winpose");
            }
            // The attack names itself as its successor, so one command keeps these actors striking
            // through all measured steps.
            ActionLogicDataManager.GetLogicData("mira_attack_1")!.mData.NextAction = "attack_1";
            return Result.Allocates(() => GameLoop.Frame(Clock.FixedStep));
        })),
        new("fights: bytes allocated in a step of 20 actors and 60 kites", 0, () => With(stage =>
        {
            SendKites(stage);
            // Until the number of trails no longer grows: each fades for three seconds.
            Result.Repeat(300, static () => GameLoop.Frame(Clock.FixedStep));
            return Result.Allocates(() => GameLoop.Frame(Clock.FixedStep));
        })),
        new("fights: finding who touches whom, against such a whole step", 0.1, () => With(stage =>
        {
            SendKites(stage);
            // Both sides run 20 times on the same stage, so the ratio is that of one contact
            // search to one whole step.
            return Result.Compare(() => Result.Repeat(20, Space.ReportContacts), () => Result.Repeat(20, static () => GameLoop.Frame(Clock.FixedStep)));
        })),
        new("fights: bytes allocated by showing a pooled effect", 0, () => With(_ =>
        {
            var pool = EffectPoolManager.Instance!;
            return Result.Allocates(() =>
            {
                // The effect goes back within the same round, so the next round can take it from
                // the pool again.
                pool.ReturnEffect(pool.GetEffect("kite-trail", null, default, Quaternion.Identity, Vector3.One, 1, loop: true, "", 0, persistent: false), 0);
                GameLoop.Frame(Clock.FixedStep);
            });
        })),
        new("fights: loading an action-logic file, against parsing it", 2.5, () => With(_ =>
        {
            // The bytes are fetched once beforehand: the second side pays for parsing alone, the
            // first also for InitLogicData and for getting at the file.
            var bytes = ResourceManager.Instance!.GetBytes("Data/LogicProto/mira")!;
            return Result.Compare(
                () => Result.Repeat(1000, () =>
                {
                    ActionLogicDataManager.InitLogicData();
                    ActionLogicDataManager.LoadActionLogicData("mira");
                }),
                () => Result.Repeat(1000, () => ActorLogicDataProto.Parser.ParseFrom(bytes)));
        })),
    ];

    /// <summary>Puts 20 actors on the stage, and 60 kites that fly on and on; 50 of them can hit.</summary>
    private static void SendKites(SmallStage stage)
    {
        for (var seat = 1; seat <= Actors; seat++)
            stage.Join(seat % 2 == 0 ? Ilse : Moth, seat);
        foreach (var name in (string[])["rise", "dive"])
        {
            var fly = ActionLogicDataManager.GetAddRoleLogicData(Kite, name)!.mData;
            (fly.NextAction, fly.HitAction) = (name, "");
            fly.Speed = new();
            fly.HitBox.Range.Clear();
            // Only "dive" gets a range back after the clearing, which is why "rise" kites can't
            // hit.
            if (name == "dive")
                fly.HitBox.Range.Add(new TickRange());
        }
        for (var i = 0; i < 60; i++)
        {
            // Kites start in a row a third of a unit apart, from X = -10 to about 9.67.
            var role = new AddRoleData { CharacterID = Kite, Position = new() { PosOption = (int)ChangePosOptionEnum.ChangePosOptionReal, Position = new() { X = i / 3f - 10, Y = 5 } } };
            role.StartActions.Add(i < 10 ? "rise" : "dive");
            // The second actor in the list owns all kites, so the actors must have joined before
            // this loop.
            ActorManager.Instance!.GetActorList()[1].m_stateManager.CreateAddRoleBullet(role);
        }
    }

    private static Result With(Func<SmallStage, Result> measure) => SampleGame.Measure(() => measure(new()));
}

using Zvk.Client.Combat.Actions;
using Zvk.Client.Content;
using Zvk.Engine.Frame;
using Zvk.Schema;
using Zvk.Tests;

namespace Zvk.Bench;

public static class FightRows
{
    private const int Mira = 1001;
    private const int Actors = 20;

    public static readonly Row[] All =
    [
        new("fights: bytes allocated in a step of 20 actors", 0, () => With(stage =>
        {
            for (var i = 0; i < Actors; i++)
            {
                var actor = stage.Join(Mira, i + 1).m_stateManager;
                // They stand, walk, strike without end, or pose.
                if (i % 4 == 1)
                    actor.NotifyInput(new(i % 8 == 1 ? 1 : -1, 0));
                if (i % 4 == 2)
                    actor.SendActionCommand("attack_1");
                if (i % 4 == 3)
                    actor.SendActionCommand("winpose");
            }
            ActionLogicDataManager.GetLogicData("mira_attack_1")!.mData.NextAction = "attack_1";
            return Result.Allocates(() => GameLoop.Frame(Clock.FixedStep));
        })),
        new("fights: an action-logic file, against its bare parse", 2, () => With(_ =>
        {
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

    private static Result With(Func<SmallStage, Result> measure) => SampleGame.Measure(() => measure(new()));
}

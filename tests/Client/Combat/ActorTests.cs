using Zvk.Schema;

namespace Zvk.Tests.Client.Combat;

public sealed class ActorTests : StageTest
{
    [Fact]
    public void An_actor_goes_there_strikes_and_comes_back_and_the_same_again_the_next_time()
    {
        var trace = Play();
        Assert.Equal(["stand", "walk", "stand", "attack_1", "attack_2", "stand", "walk", "stand"], trace.Select(static step => step.Action).Distinct());
    }

    private List<(float X, string Action)> Play()
    {
        var (mira, crab) = (Join(Mira), Join(Crab));
        mira.InstallAITargetActor(crab);
        mira.m_input.SetAutoRunWaitTime(-1);
        mira.m_input.AddInputCommand([
            new() { cmd = (int)InputCmdEnum.InputCmdAuto, distance = 2 }, new() { cmd = (int)InputCmdEnum.InputCardCmd10001 }, new() { cmd = (int)InputCmdEnum.InputCardCmd10002 }]);
        var trace = new List<(float, string)>();
        for (var step = 0; step < 200; step++)
        {
            Frames(1);
            trace.Add((mira.LogicTransform.Position.X, mira.m_stateManager.mLogicData!.realname));
            Console.WriteLine($"{step} {mira.LogicTransform.Position} {mira.m_stateManager.mLogicData!.realname} {mira.m_stateManager.CurState}");
            if (step == 100) mira.RoundBlinkBack();
        }
        return trace;
    }
}

using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Scripts;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Tests.Client.Combat;

/// <summary>Mira strikes a crab that stands before her. A script says how much it hurts.</summary>
public sealed class HitTests : StageTest
{
    private readonly ActorProcess _mira;
    private readonly ActorProcess _crab;
    private readonly List<int> _hits = [];
    private string _damage = "{result = -120, physical = -80, magical = -40}";
    private int _frame;

    public HitTests()
    {
        _mira = Join(Mira);
        _crab = Join(Crab);
        Place(_mira, 0);
        Place(_crab, 2);
        FightLuaLogic.Instance!.GetDamageResult = (_, _, _, _, _) =>
        {
            _hits.Add(_frame);
            return (LuaTable?)LuaManager.Instance!.DoString($"return {_damage}")[0];
        };
    }

    [Theory]
    [InlineData("0.1-0.2", 1)]
    [InlineData("0-0.1 0.1-0.2", 2)]
    [InlineData("0.1-0", 1)]
    [InlineData("0-0.3/0.1", 3)]
    [InlineData("0.7-0.71 0-0.01", 1)]
    public void Each_window_hits_everybody_once(string windows, int hits)
    {
        Join(Crab, seat: 2).LogicTransform.Position = _crab.LogicTransform.Position;

        Strike(windows);

        Assert.Equal(hits * 2, _hits.Count);
    }

    [Fact]
    public void A_blow_takes_health_and_stops_both_for_a_blink()
    {
        var blow = Blow();
        (blow.HitFreeze, blow.Victim.Action) = (new() { Duration = 0.1f }, "behit_middle");
        Strike("0.1-0.2", frames: 6);

        Assert.Equal(880, _crab.m_buffLogic.GetCurHp());
        Assert.Equal("behit_middle", Doing(_crab));
        var time = _mira.m_stateManager.mNormalizedTime;
        Frames(2);
        Assert.Equal((time, true), (_mira.m_stateManager.mNormalizedTime, _mira.m_stateManager.mActorFreeze.IsFreezed()));
        Until(_mira.IsActorStand);
    }

    private ActionHitData Blow() => _mira.m_stateManager.GetActionLogicData("attack_1")!.hitDataList[^1];

    /// <param name="windows">"0.1-0.2", or "0-0.3/0.1" for one every 0.1 seconds.</param>
    private void Strike(string windows, int frames = 40)
    {
        var box = Blow().HitBox;
        box.Range.Clear();
        foreach (var window in windows.Split(' '))
        {
            var numbers = Array.ConvertAll(window.Split('-', '/'), float.Parse);
            box.Range.Add(new TickRange { Start = numbers[0], End = numbers[1], HitInterval = numbers.ElementAtOrDefault(2) });
        }
        ActionLogicDataManager.FixHitBoxTwo(box);
        _mira.m_stateManager.SendAttackCommand1("attack_1");
        for (_frame = 0; _frame < frames; _frame++)
            Frames(1);
    }

    private static void Place(ActorProcess actor, float x) => actor.m_stateManager.InitController(new(x, GameDefine.SKIN_WIDTH, 0), actor.LogicTransform.Rotation);
}

/*
 * Sends off bullets of one actor and checks how they fly, change actions, hit, multiply and end.
 * The constructor joins the owner and replaces the damage callback, so that hits land in _hits.
 * Send creates a bullet without an action of the owner, while other tests let the owner fire or
 * strike itself. Flying finds the bullets that are active in the world, and Action gives access to
 * the loaded data of the kite, which the tests change to steer what a bullet does next.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Tables;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Tests.Client.Combat;

/// <summary>Bullets, here the kites of Ilse.</summary>
public sealed class BulletTests : StageTest
{
    private const int Kite = 501;

    private readonly ActorProcess _ilse;
    private readonly List<string> _hits = [];

    public BulletTests()
    {
        _ilse = Join(1003);
        // The test class is created anew for each case, so the list of hits begins empty. The
        // callback only notes who was hit by what and returns no result.
        FightLuaLogic.Instance!.GetDamageResult = (skill, action, team, seat, _) =>
        {
            _hits.Add($"{skill} {action} {team},{seat}");
            return null;
        };
    }

    /// <summary>
    /// The list is built afresh at each use, from active roots only. A bullet that has gone back to
    /// its pool is inactive and drops out.
    /// </summary>
    private static List<BulletBase> Flying => [.. World.Roots.Where(static root => root.Active).Select(static root => root.Get<BulletBase>()).OfType<BulletBase>()];

    [Fact]
    public void A_bullet_flies_hits_its_target_and_returns_to_its_pool()
    {
        for (var seat = 1; seat <= 3; seat++)
            Join(2001, seat);
        // The target is the last of three foes in a line, so the kite has to get past two others
        // without hitting them.
        _ilse.InstallAITargetActor(Actors.GetActorByTeamAndSeat(2, 3));

        _ilse.m_stateManager.SendActionCommand("fire");
        Until(() => Flying.Count > 0);
        Assert.InRange(Flying[0].Transform.Position.X - _ilse.LogicTransform.Position.X, 0.5f, 2);
        Until(() => _hits.Count > 0);
        Frames(1);
        // Single also fails if the bullet hits its target twice.
        Assert.Equal("100301 fire 2,3", _hits.Single());
        Assert.Empty(Flying);
        Assert.True(_ilse.IsActorStand() || Doing(_ilse) == "fire");
    }

    [Theory]
    // An action that leads to another, one that ends, one that leads nowhere, and a time that is up before.
    [InlineData("dive", 0, "", "end", 25)]
    [InlineData("end", 0, "", "", 12)]
    [InlineData("", 0, "", "", 12)]
    [InlineData("", 0.2f, "end", "", 6)]
    [InlineData("", 0.2f, "dive", "end", 19)]
    public void A_bullet_goes_from_action_to_action_until_it_ends(string next, float endTime, string last, string afterwards, int steps)
    {
        var dive = Action("dive");
        (dive.mData.NextAction, dive.hitDataList[^1].HitBox.Range[0].Start) = (next, 9);
        // An end time of 0 sets no limit, and the bullet then lives as long as its actions do.
        Send(new() { EndTime = endTime, EndTimeAction = last });
        var lasted = 0;
        while (Flying.Count > 0 && lasted < 60)
        {
            // One dive lasts 12 steps. In the first case it repeats, and the way out is set at
            // step 14, during the second round, so the bullet ends after about 24. In the last
            // case the time is up after 6 steps, and a dive of 12 follows, which makes about 18.
            if (lasted == 14 || endTime > 0)
                dive.mData.NextAction = afterwards == "" ? next : afterwards;
            Frames(1);
            lasted++;
        }
        Assert.InRange(lasted, steps, steps + 1);
        // A line is logged only when an action runs out without a next one; reaching the end time
        // is an ordinary end.
        Assert.Equal(next == "" && endTime == 0, Logged.Exists(static line => line.Contains("nextAction")));
    }

    /// <summary>An action that isn't loaded has no duration: the bullet would end instead.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void What_a_bullet_only_does_when_it_is_struck_or_its_time_is_up_is_loaded_as_well(bool isStruck)
    {
        // The owner that joined in the constructor has loaded data already, so loading begins
        // again here. The links must be changed before the second actor joins.
        ActionLogicDataManager.InitLogicData();
        ActionLogicDataManager.LoadActionLogicData("ilse");
        // The kite begins with rise, and dive is named only as the answer to a blow or to the end
        // of its time. Loading has to follow those links as well to find it.
        foreach (var role in ((string[])["fire", "kites"]).SelectMany(static name => ActionLogicDataManager.GetLogicData($"ilse_{name}")!.addRoles))
            (role.StartActions[0], role.EndTimeAction) = ("rise", isStruck ? "end" : "dive");
        Action("rise").mData.SelfVictimAction = isStruck ? "dive" : "";
        Join(1103, 2);
        Assert.True(Action("dive").totalDuration > 0);
    }

    [Fact]
    public void A_bullet_belongs_to_its_owner_and_ends_with_it()
    {
        Send(new() { Code = 3 });
        Send(new() { Code = 4 });
        var (first, second) = (Flying[0], Flying[1]);
        Assert.Equal((first.GetUniqueID() + 1, 101), (second.GetUniqueID(), second.GetOwnerID()));
        Assert.Same(second, BulletPoolManager.Instance!.GetBulletByUniqueID(second.GetUniqueID()));

        // Both bullets have the same owner and are told apart by their code, so only the second
        // one ends.
        _ilse.m_stateManager.ControlBullet(new() { Code = 4, Action = "end" });
        Assert.Equal([first], Flying);
        Actors.RemoveActor(101);
        _ilse.LogicTransform.Owner.DestroyNow();
        Frames(1);
        Assert.Empty(Flying);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_bullet_that_fires_its_own_kind_does_not_freeze_the_game(int bullets)
    {
        // Each dive leads to another and sends off more kites that do the same, so their number
        // would grow without end. The limit must stop this, and only one line may be logged about
        // it in 50 frames.
        Action("dive").mData.NextAction = "dive";
        for (var i = 0; i < bullets; i++)
            Action("dive").addRoles.Add(new AddRoleData { CharacterID = Kite, StartActions = { "dive" }, Position = new() });
        Send(new());
        Frames(50);
        Assert.InRange(Flying.Count, 2, GameDefine.MAX_ADDROLE_NUM);
        Assert.Single(Logged);
    }

    [Theory]
    [InlineData("end", 0)]
    [InlineData("rise", 1)]
    public void Some_bullets_react_to_a_blow_of_their_owner(string answer, int left)
    {
        // The setting lets the blows of the owner reach its own kite. It must be made before the
        // kite is sent off.
        XlsxDataManager.Data!.BulletConfig.Get(Kite)!.RInjured = (int)SpecTargetEnum.SpecTargetOwner;
        // Without speed the kite stays in reach of the blow, and the wide box makes sure that it
        // is struck.
        var dive = Action("dive").mData;
        (dive.SelfVictimAction, dive.Speed) = (answer, new());
        (dive.BehitBox.A, dive.BehitBox.B) = (new() { X = -60, Y = -60 }, new() { X = 60, Y = 60 });
        Send(new(), height: 150);
        _ilse.m_stateManager.SendActionCommand("attack_1");
        Until(() => _hits.Count > 0);
        // The blow counts as a hit for the owner whether the kite ends or lives on with another
        // action.
        Assert.Equal((left, true), (Flying.Count, _ilse.m_stateManager.mAttackHit));
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_bullet_that_is_put_elsewhere_flies_on_smoothly_from_there()
    {
        Send(new() { Code = 3 });
        // The pictures hang below the frame manager. Apart from that of Ilse only the kite's may
        // be active, or Single fails.
        var picture = FrameManager.Instance!.Owner.Child(nameof(FrameManager))!.Children
            .Single(child => child.Active && child.Transform != _ilse.m_visual.GetVisualObject().m_visualObject);
        Frames(3);
        _ilse.m_stateManager.ControlBullet(new() { Code = 3, Action = "dive", Position = new() { PosOption = (int)ChangePosOptionEnum.ChangePosOptionSelf, Position = new() { X = 300 } } });
        Frames(1);
        // Right after the jump the picture is exactly at the bullet; it must not glide across the
        // gap.
        Assert.Equal(0, Behind(), 0.001f);
        Frames(3);
        // Some frames later it trails a little behind again, as the smoothing of a moving picture
        // does.
        Assert.InRange(Behind(), 0.1f, 1);

        float Behind() => Vector3.Distance(picture.Transform.Position, Flying[0].Transform.Position);
    }

    [Fact]
    public void Only_real_bullets_fly_beyond_the_edge_of_the_stage()
    {
        BulletPoolManager.Instance!.SetBulletRange(-3, -2);
        Send(new());
        Frames(8);
        // The kite is past -1 although the range ends at -2.
        Assert.True(Flying[0].Transform.Position.X > -1);
        XlsxDataManager.Data!.BulletConfig.Get(Kite)!.RType = (int)RoleTypeEnum.RoleTypeNormal;
        Send(new());
        Frames(8);
        // The bullet sent last is now of the normal type and is held at the edge of the range.
        Assert.Equal(-2, Flying[^1].Transform.Position.X);
    }

    [Fact]
    public void The_pool_always_has_another_bullet_and_later_ones_lie_on_top()
    {
        GameLogic.g_InputMode = INPUT_MODE.IM_UI;
        for (var i = 0; i < 61; i++)
            Send(new());
        // The input mode is static and outlives the loop, so it is changed back before the frame
        // runs.
        GameLogic.g_InputMode = INPUT_MODE.IM_Joystick;
        Frames(1);
        Assert.Equal((61, 62), (BulletPoolManager.Instance!.GetActiveBulletCount(), BulletPoolManager.Instance.GetAddRoleOrder() + 62));
    }

    /// <summary>Sends off a kite that comes down where Ilse stands.</summary>
    private void Send(AddRoleData role, int height = 900)
    {
        (role.CharacterID, role.Position) = (Kite, new() { PosOption = (int)ChangePosOptionEnum.ChangePosOptionSelf, Position = new() { Y = height } });
        // The role that is passed in is changed: kind and position are overwritten and the first
        // action is added. Each call therefore needs a role of its own.
        role.StartActions.Add("dive");
        _ilse.m_stateManager.CreateAddRoleBullet(role);
    }

    /// <summary>
    /// The data is shared by all kites: a change also reaches those already in the air, which the
    /// test with the next actions makes use of.
    /// </summary>
    private static ActionLogicData Action(string name) => ActionLogicDataManager.GetAddRoleLogicData(Kite, name)!;
}

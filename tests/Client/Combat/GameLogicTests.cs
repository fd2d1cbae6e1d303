/*
 * Checks the static rules of a fight: where teams stand and look, which layers let a blow touch a
 * body, how bullets and effects are placed in layers, and what Lua scripts see of all this. Most
 * tests set a static field such as g_Team1Left or g_InputMode and then call GameLogic, so the
 * order of those two steps matters. The layer tests go further and let the physics run for some
 * frames, because only a reported touch proves that two layers meet.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Stage.Places;
using Zvk.Client.Tables;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;
using Zvk.Scripting;
using Zvk.Tests.Client.Content;
using static Zvk.Client.Combat.Actors.ACTOR_TYPE;

namespace Zvk.Tests.Client.Combat;

public sealed class GameLogicTests : GameTest
{
    /// <summary>
    /// Places lie 2.7 apart, starting 2.4 from the middle: index 2 of team 1 stands at -(2.4 + 2 *
    /// 2.7) = -7.8. Assisting actors and negative indices go to 100 plus the index, such as 103 or
    /// -99, with Z 0.
    /// </summary>
    [Theory]
    [InlineData(1, 0, false, -2.4f, 1.5f)]
    [InlineData(1, 2, false, -7.8f, 1.5f)]
    [InlineData(2, 1, false, 5.1f, 1.5f)]
    [InlineData(3, 0, false, -2.4f, 1.5f)]
    [InlineData(2, 3, true, 103, 0)]
    [InlineData(1, -1, false, -99, 0)]
    public void Teams_stand_on_their_sides_and_assisting_actors_wait_off_the_stage(int team, int index, bool assist, float x, float z)
    {
        Make<FightConfig>();
        // Only the Z of this point shows up in the results; the two sevens are there to reveal a
        // mix-up of the axes.
        LoaderStage.g_StageInfo.mBornPoint = new(7, 7, 1.5f);
        Assert.InRange(Vector3.Distance(new(x, 0, z), GameLogic.GetRoundActorPos(team, index, assist)), 0, 1e-5f);
        // Swapping the sides mirrors X and leaves Z alone. The check above relies on team 1
        // starting on the left.
        GameLogic.g_Team1Left = false;
        Assert.InRange(Vector3.Distance(new(-x, 0, z), GameLogic.GetRoundActorPos(team, index, assist)), 0, 1e-5f);
    }

    [Theory]
    [InlineData(1, true, true)]
    [InlineData(2, true, false)]
    [InlineData(1, false, false)]
    [InlineData(2, false, true)]
    public void The_left_team_looks_to_the_right(int team, bool team1Left, bool left)
    {
        GameLogic.g_Team1Left = team1Left;
        Assert.Equal(left, GameLogic.IsLeftTeam(team));
        Assert.Equal(left ? GameDefine.RIGHT : GameDefine.LEFT, GameDefine.GetQuaternion(GameLogic.GetRoundActorDir(team)));
    }

    /// <summary>
    /// The distance is the given 1 plus 0.02, so 12 is pulled back to 10 - 1.02 = 8.98. If the
    /// stage is too narrow for both edges, the lower one wins: 0 to 0 gives 1.02.
    /// </summary>
    [Theory]
    [InlineData(-10, 10, 5, 5)]
    [InlineData(-10, 10, 12, 8.98f)]
    [InlineData(-10, 10, -12, -8.98f)]
    [InlineData(0, 0, 5, 1.02f)]
    public void Actors_appear_at_some_distance_from_the_edge_of_the_stage(float from, float to, float position, float expected)
    {
        var rect = new Vector4(from, to, from, to);
        Assert.Equal(new(expected, 3, expected), GameLogic.FixStageBornPoint(rect, new(position, 3, position), 1));
    }

    /// <summary>
    /// A heal is given the type whose blows reach the healer's own side. MultiNetAI and PKNetAI
    /// players strike each other, so a heal by one strikes like the other.
    /// </summary>
    [Theory]
    [InlineData(AttackTypeEnum.AttackTypeHit, AT_PVPNetPlayer, AT_PVPNetPlayer)]
    [InlineData(AttackTypeEnum.AttackTypeAddHp, AT_PVPNetPlayer, AT_MultiNetAIPlayer)]
    [InlineData(AttackTypeEnum.AttackTypeAddHp, AT_MultiNetAIPlayer, AT_PKNetAIPlayer)]
    [InlineData(AttackTypeEnum.AttackTypeAddHp, AT_Monster, AT_Monster)]
    [InlineData(AttackTypeEnum.AttackTypeAddHpAll, AT_Monster, AT_All)]
    public void Healing_reaches_the_own_side_like_a_blow_of_the_other(AttackTypeEnum attack, ACTOR_TYPE actor, ACTOR_TYPE strikesLike) =>
        Assert.Equal(strikesLike, GameLogic.GetAttackType(new(0, "", "", new() { AttackType = attack }), actor));

    [Theory]
    [InlineData(AT_MainPlayer, AT_Monster, true)]
    [InlineData(AT_MainPlayer, AT_MultiNetAIPlayer, false)]
    [InlineData(AT_MultiNetAIPlayer, AT_PKNetAIPlayer, true)]
    [InlineData(AT_PKNetAIPlayer, AT_MultiNetAIPlayer, true)]
    [InlineData(AT_PKNetAIPlayer, AT_Monster, false)]
    [InlineData(AT_PVENetPlayer, AT_PVENetMonster, true)]
    [InlineData(AT_PVENetMonster, AT_PVENetPlayer, false)]
    [InlineData(AT_MainPlayer, AT_DamageObj, true)]
    [InlineData(AT_Monster, AT_DamageObj, false)]
    [InlineData(AT_DamageObj, AT_Monster, true)]
    [InlineData(AT_BossNetPlayer, AT_BossNetMonster, false)]
    [InlineData(AT_All, AT_MainPlayer, true)]
    [InlineData(AT_All, AT_DropObj, false)]
    public void A_blow_hits_the_other_side(ACTOR_TYPE attacker, ACTOR_TYPE victim, bool hits)
    {
        // Both objects stand at the same place, so the boxes overlap and the layers alone decide
        // whether a touch is reported.
        var (blow, body) = (new SceneObject("blow"), new SceneObject("body"));
        var seen = false;
        new SceneObject("box", blow).Add<BoxCollider>().Touching += _ => seen = true;
        new SceneObject("box", body).Add<BoxCollider>();
        GameLogic.SetAttactLayer(blow, attacker);
        GameLogic.SetInjuredLayer(body, victim);
        Frames(2);
        Assert.Equal(hits, seen);
        // The setters change the layer of the boxes below and leave the parents on layer 0.
        Assert.Equal((0, 0), (blow.Layer, body.Layer));
    }

    /// <summary>
    /// A target without a rule of its own, here SpecTargetHero, makes the bullet untouchable and
    /// logs a warning.
    /// </summary>
    [Theory]
    [InlineData(SpecTargetEnum.SpecTargetNone, "ColliderNothing", 0)]
    [InlineData(SpecTargetEnum.SpecTargetOwner, "InjuredAll", 0)]
    [InlineData(SpecTargetEnum.SpecTargetNoObstacle, "InjuredAll", 0)]
    [InlineData(SpecTargetEnum.SpecTargetHero, "ColliderNothing", 1)]
    public void Bullets_can_be_hit_by_all_or_nobody(SpecTargetEnum target, string layer, int warnings)
    {
        Make<XlsxDataManager>();
        // The layer is looked up through the bullet's row, so a row with the same id 5 has to
        // exist before the call.
        XlsxDataManager.Data!.BulletConfig.Fill(new BulletConfig { Id = 5, RInjured = (int)target });
        var bullet = new SceneObject("bullet");
        GameLogic.SetBulletInjuredLayer(bullet, 5);
        Assert.Equal((layer, warnings), (Layers.NameOf(bullet.Layer), Logged.Count));
    }

    [Theory]
    [InlineData(0, "EFFECT_FRONT", "HERO", -0.15f)]
    [InlineData(1, "EFFECT_BEHIND", "HERO", 0.15f)]
    [InlineData(4, "EFFECT_BEHIND", "EFFECT_BEHIND", 0)]
    [InlineData(8, "", "", 0)]
    public void In_a_fight_with_the_pad_effects_are_ordered_by_depth(int option, string layer, string padLayer, float depth)
    {
        var place = (AddEffectBehindRoleOptionEnum)option;
        var role = new SceneObject("role");
        Assert.Equal((padLayer, depth), (GameLogic.GetEffectSortingLayer(place), GameLogic.GetEffectRelativePos(place, role).Z));
        // The offset turns with the role. Facing left flips its sign, so that "in front" stays in
        // front for the viewer.
        role.Transform.Rotation = GameDefine.LEFT;
        Assert.Equal(-depth, GameLogic.GetEffectRelativePos(place, role).Z);
        // In this mode the layer alone orders the effects: it takes over the name and the depth
        // becomes 0.
        GameLogic.g_InputMode = INPUT_MODE.IM_UI;
        Assert.Equal((layer, 0), (GameLogic.GetEffectSortingLayer(place), GameLogic.GetEffectRelativePos(place, role).Z));
    }

    [Fact]
    public void Scripts_can_set_the_mode_of_a_fight_and_use_numbers_for_types()
    {
        CustomGenConfig.Apply();
        using var lua = new LuaState();
        // The script passes a plain 5 where C# expects an ACTOR_TYPE, and an enum result comes
        // back as the integer 7. Lua integers arrive in C# as long, hence 7L.
        Assert.Equal([false, true, false, 7L], lua.Run("""
            local logic = CS.GameLogic
            logic.g_GameMode, logic.g_Team1Left = CS.GAME_MODE.GM_RECORD, false
            return logic.IsRoundMode(), logic.IsPlayerActor(5), logic.IsLeftTeam(1), logic.GetAssistActorType(CS.ACTOR_TYPE.AT_MainPlayer)
            """));
        Assert.Equal(GAME_MODE.GM_RECORD, GameLogic.g_GameMode);
    }
}

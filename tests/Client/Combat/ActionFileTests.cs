/*
 * Checks how action records are read, in two ways. Tests of a single record pass it through Load,
 * which fills and converts it and wraps it in an ActionLogicData without any file. Tests of whole
 * files call Start first, then write records under Data/LogicProto with Add, load them by actor
 * name and ask ActionLogicDataManager for the resulting lists. FixHitBoxTwo is called directly on
 * a box built from text.
 */
using Google.Protobuf;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Content;
using Zvk.Client.Tables;
using Zvk.Schema;
using Zvk.Tests.Client.Content;
using static Zvk.Schema.ActionTypeEnum;

namespace Zvk.Tests.Client.Combat;

public sealed class ActionFileTests : ContentTest
{
    /// <summary>
    /// Ids of the two bullets. They also stand as text in the expected keys, such as 501_fly, so
    /// both must change together.
    /// </summary>
    private const int Kite = 501;
    private const int Scrap = 502;

    /// <summary>
    /// Each row holds the two types as written, then the two as read. With neither written, the
    /// action becomes an attack that hits; an ultimate keeps its type and only gains the hit, while
    /// a passive action gets none.
    /// </summary>
    [Theory]
    [InlineData(ActionTypeNone, AttackTypeEnum.AttackTypeNone, ActionTypeAttack, AttackTypeEnum.AttackTypeHit)]
    [InlineData(ActionTypeUltimate, AttackTypeEnum.AttackTypeNone, ActionTypeUltimate, AttackTypeEnum.AttackTypeHit)]
    [InlineData(ActionTypePassive, AttackTypeEnum.AttackTypeNone, ActionTypePassive, AttackTypeEnum.AttackTypeNone)]
    public void An_attack_without_a_type_counts_as_a_hit(ActionTypeEnum written, AttackTypeEnum attack, ActionTypeEnum read, AttackTypeEnum hits)
    {
        var action = Load(new ActionLogicDataProto { Name = "blow", ActionType = written, AttackType = attack });
        Assert.Equal((read, hits), (action.actionType, action.attackType));
    }

    [Fact]
    public void What_an_action_file_leaves_out_gets_its_default_when_it_is_read()
    {
        // Nearly everything is absent here, even nested records, so the checks below also show
        // that these are created.
        var action = Load(new ActionLogicDataProto
        {
            Name = "blow",
            Speed = new() { X = 300, Z = -150 },
            Acceleration = new() { X = 300 },
            HitDataList = { new ActionHitData(), new ActionHitData() },
            Victim = new() { Speed = new() { X = 200 } },
            Audio = { new AudioData() },
            AddRoles = { new AddRoleData { CharacterID = 9 } },
            ControlRoles = { new ControlRoleData { Type = 1, Position = new() { PosOption = 5 } } },
        });
        // Speeds are written in hundredths, so 300 is read as 3 and -150 as -1.5, but acceleration
        // stays at 300. The animation falls back to the name of the action.
        Assert.Equal(("blow", new(3, 0, -1.5f), new(300, 0, 0)), (action.animate, action.speed, action.acceleration));
        // Two hits are written and the action's own is appended.
        Assert.Equal(3, action.hitDataList.Count);
        // The last hit is that of the action itself. Both share a record, whose values must be converted only once.
        Assert.Same(action.mData.Victim, action.hitDataList[2].Victim);
        // The written 200 has become 2; converting the shared record again would divide that by
        // 100 once more.
        Assert.Equal((2, (int)ActionFaceOptionEnum.ActionFaceOptionReverse), (action.mData.Victim.Speed.X, action.mData.Victim.ChangePos.FaceOption));
        Assert.All(action.hitDataList, static hit => Assert.NotNull(hit.HitBox.C));
        Assert.Equal((1f, "end", 1, 3), (action.addRoles[0].Scale, action.addRoles[0].EndTimeAction, action.addRoles[0].Position.PosOption, action.addRoles[0].Position.FaceOption));
        // Written values can be replaced too: the type 1 is read as 0 and the position option 5 as
        // 1.
        Assert.Equal((0, 1, true), (action.controlRoles[0].Type, action.controlRoles[0].Position.PosOption, action.controlRoles[0].ChangeSkill));
        Assert.Equal((1f, 0, 0), (action.audioVec[0].Volume, action.hitCameraShakeRangeX, action.victimBinding));
    }

    [Fact]
    public void A_script_that_changes_one_action_changes_no_other()
    {
        // Neither action writes any of the records changed below, so both rely on defaults. A
        // default instance shared between them would carry the changes of blow into kick.
        var (blow, kick) = (Load(new ActionLogicDataProto { Name = "blow" }), Load(new ActionLogicDataProto { Name = "kick" }));
        blow.mData.Speed.X = 3;
        blow.mData.HitCameraShake.ShakeRange.X = 20;
        blow.sceneFadeStart.Start = 1;
        // The last value compares two fields of the same action: its fade end must not share a
        // record with its fade start.
        Assert.Equal((0, 0, 0, 0), (kick.speed.X, kick.hitCameraShakeRangeX, kick.sceneFadeStart.Start, blow.sceneFadeEnd.Start));
    }

    /// <summary>
    /// Each window is a start, an end and an interval. Pieces are as long as the interval, so the
    /// last may pass the end: 0 to 1 by 0.3 runs to 1.2. Windows stay whole if the first has no
    /// interval or ends before it starts; if the first is cut, a second one without an interval
    /// drops out. At 100, adding 0.000001 changes nothing in single precision, so cutting could not
    /// advance and the window is kept.
    /// </summary>
    [Theory]
    [InlineData("0 0.6 0.2", "0-0.2 0.2-0.4 0.4-0.6")]
    [InlineData("0 1 0.3", "0-0.3 0.3-0.6 0.6-0.9 0.9-1.2")]
    [InlineData("0 1 0.5, 2 3 0", "0-0.5 0.5-1")]
    [InlineData("0 1 0, 2 0 0", "0-1 2-0")]
    [InlineData("1 0.5 0.1", "1-0.5")]
    [InlineData("100 101 0.000001", "100-101")]
    public void A_period_with_several_hits_is_cut_into_one_for_each_hit(string windows, string cut)
    {
        var box = new LogicBoxProto();
        foreach (var window in windows.Split(", "))
        {
            var numbers = Array.ConvertAll(window.Split(' '), float.Parse);
            box.Range.Add(new TickRange { Start = numbers[0], End = numbers[1], HitInterval = numbers[2] });
        }
        // Works in place: the cut windows replace those in the box.
        ActionLogicDataManager.FixHitBoxTwo(box);
        // Rounded because steps such as 0.2 have no exact binary value, while the text must match
        // exactly.
        Assert.Equal(cut, string.Join(' ', box.Range.Select(static range => $"{MathF.Round(range.Start, 5)}-{MathF.Round(range.End, 5)}")));
    }

    [Fact]
    public void Actors_that_shoot_the_same_bullet_share_its_actions()
    {
        Start();
        // Leads from the id of a bullet to its file: 501 to additional/kite, 502 to
        // additional/scrap. The id 999 used below is left out on purpose.
        XlsxDataManager.Data!.BulletConfig.Fill(new BulletConfig { Id = Kite, Logic = "kite" }, new BulletConfig { Id = Scrap, Logic = "scrap" });
        Add("ilse", Adds("one", Kite), Adds("two", Kite), Adds("three", 999));
        Add("mira", Adds("one", Kite));
        // The kite adds a scrap and the scrap adds a kite, so both loading and the search for
        // reachable actions have to cope with a circle.
        Add("additional/kite", Adds("fly", Scrap), new() { Name = "end" });
        Add("additional/scrap", Adds("fall", Kite));
        ActionLogicDataManager.LoadActionLogicData("ilse");
        // Taken before mira is loaded, so that the checks below notice if her loading replaces the
        // kite's actions.
        var fly = ActionLogicDataManager.GetAddRoleLogicData(Kite, "fly");
        ActionLogicDataManager.LoadActionLogicData("mira");
        ActionLogicDataManager.LogicDataOptimization("mira", 1, isNotAssist: true);
        ActionLogicDataManager.LogicDataOptimization("ilse", 3, isNotAssist: true);

        Assert.NotNull(fly);
        Assert.Same(fly, ActionLogicDataManager.GetLogicData("501_fly"));
        // The only line logged is the one for the unknown bullet 999. Start actions that a bullet
        // lacks, such as fall for the kite, are passed over silently.
        Assert.EndsWith("配置里有错误的子弹技编号 ilse_three -> 999", Assert.Single(Logged));
        var reached = ActionLogicDataManager.GetLogicListByCmd("mira", "10001", ActionLogicDataManager.GetInputActionList("mira", 1));
        // The key leads to mira_one, its kite to fly and the scrap of that to fall. The fall leads
        // back to fly, which is not listed twice; the kite's own end is missing because no start
        // action names it.
        Assert.Equal(["mira_one", "501_fly", "502_fall"], reached.Select(static action => action.name));
        Assert.Same(fly, reached[1]);
    }

    [Fact]
    public void Each_actor_loads_only_the_actions_that_it_can_use()
    {
        Start();
        Add("mira", new() { Name = "stand", ActionType = ActionTypeStandby }, new() { Name = "dead", ActionType = ActionTypeDead }, new() { Name = "blink" },
            new() { Name = "preview" }, new() { Name = "blow", InputKey = { 10001 } }, new() { Name = "wave", ActionType = ActionTypePose, ActorIdForResource = 7 });
        ActionLogicDataManager.LoadActionLogicData("mira");
        ActionLogicDataManager.LogicDataOptimization("mira", 1, isNotAssist: true);
        ActionLogicDataManager.LogicDataOptimization("mira", 7, isNotAssist: false);
        // Holds blow, the action with an input key, and is passed to the queries below as the
        // additional list.
        var blow = ActionLogicDataManager.GetInputActionList("mira", 1);
        // Actor 1 gets neither preview, which has no type or key, nor wave, which names another
        // actor's id.
        Assert.Equal(["stand", "dead", "blink", "blow"], Names(1, main: true, blow));
        // An actor loaded as an assistant goes without dead and blink.
        Assert.Equal(["stand", "blow"], Names(7, main: false, blow));
        // Actor 8 was never prepared, which gives an empty list and no exception.
        Assert.Empty(Names(8, main: true, null));

        static IEnumerable<string> Names(int id, bool main, List<ActionLogicData>? more) =>
            ActionLogicDataManager.GetActorLogicDataList(id, main, more).Select(static action => action.realname);
    }

    [Fact]
    public void An_actor_whose_action_file_is_missing_has_no_actions()
    {
        Start();
        ActionLogicDataManager.LoadActionLogicData("nobody");
        // The second attempt must not log the missing file again.
        ActionLogicDataManager.LoadActionLogicData("nobody");
        Assert.Single(Logged, static line => line.EndsWith("无法加载LogicProto文件路径： nobody", StringComparison.Ordinal));
    }

    /// <summary>
    /// All roles get both start actions. The kite has only fly and the scrap only fall, so the same
    /// helper serves for either.
    /// </summary>
    private static ActionLogicDataProto Adds(string name, int character) =>
        new() { Name = name, InputKey = { 10001 }, AddRoles = { new AddRoleData { CharacterID = character, StartActions = { "fly", "fall" } } } };

    /// <summary>
    /// Has to run before bullets are filled in or files loaded, since XlsxDataManager.Data is used
    /// right afterwards.
    /// </summary>
    private static void Start()
    {
        Make<ResourceManager>();
        Make<XlsxDataManager>();
        ActionLogicDataManager.InitLogicData();
    }

    /// <summary>
    /// Serializes the actions as one actor's file, so that loading them includes parsing the bytes.
    /// </summary>
    private void Add(string file, params ActionLogicDataProto[] actions) =>
        Add($"Data/LogicProto/{file}", new ActorLogicDataProto { Action = { actions } }.ToByteArray());

    private static ActionLogicData Load(ActionLogicDataProto action)
    {
        // Returns nothing: its results are in the record itself, which the wrapper then receives.
        ActionLogicDataManager.PostProcessActionLogicDataProto(action);
        return new(0, "", "", action);
    }
}

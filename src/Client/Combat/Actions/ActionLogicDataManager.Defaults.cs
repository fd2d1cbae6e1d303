using Google.Protobuf.Collections;
using Zvk.Schema;
using static Zvk.Schema.ActionFaceOptionEnum;
using static Zvk.Schema.ActionTypeEnum;

namespace Zvk.Client.Combat.Actions;

// Fills in what an action-logic file leaves out, so that nobody has to check for null later.
public static partial class ActionLogicDataManager
{
    // Shared by all actions that lack such a record, which most do. Their values never change.
    private static readonly Vector3Proto _noVector3 = new();
    private static readonly Vector2Proto _noVector2 = new();
    private static readonly InheritSpeedData _inheritsNothing = new();
    private static readonly CameraShakeData _noShake = new();
    private static readonly SceneFadeData _noFade = new();
    private static readonly ColorProto _noColor = new();
    private static readonly AudioData _noSound = new();
    private static readonly FreezeData _noFreeze = new();

    public static void PostProcessActionLogicDataProto(ActionLogicDataProto data)
    {
        if (data.Animate == "")
            data.Animate = data.Name;
        if (data.DeadAction == "")
            data.DeadAction = ActionNameDef.Dead;
        if (data.ActionType == ActionTypeNone)
            data.ActionType = ActionTypeAttack;
        if (data is { ActionType: ActionTypeAttack or ActionTypeNoLearn or ActionTypeUltimate, AttackType: AttackTypeEnum.AttackTypeNone })
            data.AttackType = AttackTypeEnum.AttackTypeHit;

        data.StartPos ??= new();
        data.FinishPos ??= new() { FaceOption = (int)ActionFaceOptionIndentical };
        data.OnTimeCameraShake ??= _noShake;
        data.HitCameraShake ??= _noShake;
        data.SceneFadeStart ??= _noFade;
        data.SceneFadeEnd ??= _noFade;
        data.ColorMaskValueBegin ??= _noColor;
        data.ColorMaskValueEnd ??= _noColor;
        data.ActorFadeStart ??= _noFade;
        data.ActorFadeEnd ??= _noFade;
        data.HitAudio ??= _noSound;
        data.Acceleration ??= _noVector3;
        data.InheritSpeed ??= _inheritsNothing;
        data.ComboRange ??= new();
        ToUnits(data.Speed ??= _noVector3);

        foreach (var role in data.AddRoles)
            Complete(role);
        foreach (var sound in data.Audio)
        {
            if (sound.Volume == 0)
                sound.Volume = 1;
        }
        foreach (var order in data.ControlRoles)
            Complete(order);

        FixHitBoxOne(data.BehitBox ??= new());
        // The hit that stands in the action itself follows those of its list.
        data.HitDataList.Add(new ActionHitData { HitBox = data.HitBox ??= new(), HitFreeze = data.HitFreeze, Victim = data.Victim ??= new() });
        foreach (var hit in data.HitDataList)
        {
            FixHitBoxOne(hit.HitBox ??= new());
            FixHitBoxTwo(hit.HitBox);
            hit.HitFreeze ??= _noFreeze;
            FixVictimData(hit.Victim ??= new());
        }
    }

    public static void FixHitBoxOne(LogicBoxProto box)
    {
        box.A ??= _noVector2;
        box.B ??= _noVector2;
        box.C ??= _noVector2;
    }

    /// <summary>
    /// Splits the time windows of a box that hits repeatedly into one window for each hit. The last one may reach past the old end; windows
    /// without a length are dropped.
    /// </summary>
    public static void FixHitBoxTwo(LogicBoxProto box)
    {
        RepeatedField<TickRange>? cut = null;
        foreach (var range in box.Range)
        {
            // An interval so small that adding it changes nothing would loop forever.
            for (float start = range.Start, next; range.HitInterval > 0 && start < range.End && (next = start + range.HitInterval) > start; start = next)
                (cut ??= []).Add(new TickRange { Start = start, End = next });
        }
        if (cut is null)
            return;
        box.Range.Clear();
        box.Range.Add(cut);
    }

    public static void FixVictimData(VictimData victim)
    {
        victim.Freeze ??= _noFreeze;
        victim.ChangePos ??= new() { FaceOption = (int)ActionFaceOptionReverse };
        victim.BindingOffset ??= _noVector2;
        ToUnits(victim.Speed ??= _noVector3);
    }

    private static void Complete(AddRoleData role)
    {
        if (role.Scale == 0)
            role.Scale = 1;
        if (role.EndTimeAction == "")
            role.EndTimeAction = ActionNameDef.End;
        role.Position ??= new();
        if (role.Position.PosOption == 0)
            role.Position.PosOption = (int)ChangePosOptionEnum.ChangePosOptionSelf;
        if (role.Position.FaceOption == 0)
            role.Position.FaceOption = (int)ActionFaceOptionIndentical;
    }

    /// <summary>
    /// Overrides what the file says: orders go to the roles that the actor has added, change their action, and are measured from the actor.
    /// </summary>
    private static void Complete(ControlRoleData order)
    {
        order.Type = (int)ControlRoleTypeEnum.ControlRoleTypeAddrole;
        order.Position ??= new();
        order.Position.PosOption = (int)ChangePosOptionEnum.ChangePosOptionSelf;
        order.ChangeSkill = true;
    }

    private static void ToUnits(Vector3Proto speed) => speed.FromVector3(speed.ToVector3() / ActionVectors.PerUnit);
}

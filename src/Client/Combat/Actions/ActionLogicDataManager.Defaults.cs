using Google.Protobuf.Collections;
using Zvk.Schema;
using static Zvk.Schema.ActionFaceOptionEnum;
using static Zvk.Schema.ActionTypeEnum;

namespace Zvk.Client.Combat.Actions;

// Fills in what an action-logic file leaves out, so that nobody has to check for null later. Each action gets records of its own, since
// scripts may change them.
public static partial class ActionLogicDataManager
{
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
        data.OnTimeCameraShake ??= new() { ShakeRange = new(), ShakeK = new() };
        data.HitCameraShake ??= new() { ShakeRange = new(), ShakeK = new() };
        data.SceneFadeStart ??= new();
        data.SceneFadeEnd ??= new();
        data.ColorMaskValueBegin ??= new();
        data.ColorMaskValueEnd ??= new();
        data.ActorFadeStart ??= new();
        data.ActorFadeEnd ??= new();
        data.HitAudio ??= new();
        data.Acceleration ??= new();
        data.InheritSpeed ??= new();
        data.ComboRange ??= new();
        ToUnits(data.Speed ??= new());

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
            hit.HitFreeze ??= new();
            FixVictimData(hit.Victim ??= new());
        }
    }

    public static void FixHitBoxOne(LogicBoxProto box)
    {
        box.A ??= new();
        box.B ??= new();
        box.C ??= new();
    }

    /// <summary>
    /// If a time window of a box hits repeatedly, splits it into one window for each hit, of which the last may reach past the old end.
    /// Windows of the same box that hit only once are then dropped.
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
        victim.Freeze ??= new();
        victim.ChangePos ??= new() { FaceOption = (int)ActionFaceOptionReverse };
        victim.BindingOffset ??= new();
        ToUnits(victim.Speed ??= new());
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

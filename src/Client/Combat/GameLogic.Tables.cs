using Google.Protobuf.Reflection;
using Zvk.Client.Core.Logging;
using Zvk.Client.Tables;
using Zvk.Schema;

namespace Zvk.Client.Combat;

// Reads the tables of skills, links and bullets. Returned lists are new, and empty when there is no such row.
public static partial class GameLogic
{
    // Values of ActorConfig.Kind.
    private const int Fighter = 1;
    private const int Assist = 2;

    private static readonly EnumDescriptor _commands =
        ActorLogicDataProtoReflection.Descriptor.FindTypeByName<EnumDescriptor>(nameof(InputCmdEnum));

    public static List<int> GetCfgLinkActorList(int id) => [.. StepsOf(id).Select(static step => step.ActorID)];

    /// <summary>How far the fighter of a link runs. 0 unless exactly one fighter starts at once and all others are assists.</summary>
    public static float GetLinkActorRun(int id)
    {
        if (Link(id) is not { ActorRun: not 0 } link)
            return 0;
        var fighters = link.Link.Count(static step => step.Delay == 0 && KindOf(step.ActorID) == Fighter);
        var assists = link.Link.Count(static step => step.Delay >= 0 && KindOf(step.ActorID) == Assist);
        return fighters == 1 && link.Link.Count == assists + 1 ? link.ActorRun : 0;
    }

    public static float GetLinkVolum(int id) => Link(id)?.VolumVal ?? 0;

    /// <summary>The actors of a linked skill: those who act, then guests who are only shown.</summary>
    public static List<int> GetAssistEffectActorList(int id) => [.. GetCfgLinkActorList(id), .. Link(id)?.GuestActorIds ?? []];

    public static List<int> GetSkillIDByActorLink(int linkID, int actor) =>
        [.. StepsOf(linkID).Where(step => step.ActorID == actor).Select(static step => step.SkillID)];

    /// <summary>Seconds until an actor of a link starts; −1 for an actor that isn't part of it.</summary>
    public static float GetSkillDelayByActorLink(int linkID, int actor) => StepsOf(linkID).FirstOrDefault(step => step.ActorID == actor)?.Delay ?? -1;

    /// <summary>The skills that an actor shows for <paramref name="card"/> plain and <paramref name="s_card"/> special cards.</summary>
    public static List<int> GetSkillIDList(int actor, int card, int s_card)
    {
        if (XlsxDataManager.Data?.ActorCombo.Get(actor, card, s_card) is { } combo)
            return [.. combo.SkillList];
        GameDebug.LogWarning(Tag, $"{actor}  {card}  {s_card}");
        return [];
    }

    public static float GetSkillVolum(int actor, int card, int s_card) => XlsxDataManager.Data?.ActorCombo.Get(actor, card, s_card)?.VolumVal ?? 0;

    /// <summary>An actor's skills, one list for each combination of cards.</summary>
    public static List<List<int>> GetCustomSkillList(int actorID) =>
        [.. (XlsxDataManager.Data?.ActorCombo ?? []).Where(combo => combo.ActorId == actorID).Select(static combo => combo.SkillList.ToList())];

    public static List<InputCmdEnum> GetActorCmdList(int skillID)
    {
        if (Skill(skillID) is { } skill)
            return String2InputCmdEnumList(skill.CmdStr);
        GameDebug.LogWarning(Tag, skillID);
        return [];
    }

    public static List<int> GetSkillDefenseList(int skillID) => GetDefenseList(Skill(skillID)?.Defense);

    public static int GetSkillTarget(int skillID) => Skill(skillID)?.Target ?? 1;

    public static int GetSkillKind(int skillID) => Skill(skillID)?.Kind ?? 0;

    public static List<CameraInfo> GetSkillCameraInfo(int skillID)
    {
        if (XlsxDataManager.Data?.SkillCamera.Get(skillID) is { } camera)
            return [.. camera.Info];
        GameDebug.LogInfo(Tag, $"No Camera Info {skillID}, Maybe forget or want contine pre camera param");
        return [];
    }

    /// <summary>The file with the actions of a bullet or a spawned role; empty when it has none.</summary>
    public static string GetLogicFile(int id) => Bullet(id)?.Logic ?? "";

    public static RoleTypeEnum GetRoleTypeEnum(int id) => Bullet(id) is { } bullet ? (RoleTypeEnum)bullet.RType : RoleTypeEnum.RoleTypeNormal;

    /// <summary>Who can hit a bullet, by its row in the table.</summary>
    public static SpecTargetEnum GetSpecTarget(int id) => (SpecTargetEnum)(Bullet(id)?.RInjured ?? 0);

    /// <summary>
    /// Parses a sequence of inputs such as "10001,INPUT_TAP". An unknown input throws: half a sequence would start another skill.
    /// </summary>
    public static List<InputCmdEnum> String2InputCmdEnumList(string? str) => string.IsNullOrEmpty(str) ? [] : [.. str.Split(',').Select(Command)];

    /// <summary>Parses seats such as "1,2". Decimals are cut off, and what is no number is skipped with a warning.</summary>
    public static List<int> GetDefenseList(string? defense)
    {
        var seats = new List<int>();
        foreach (var piece in (defense ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            var point = piece.IndexOf('.');
            if (int.TryParse(point > 0 ? piece[..point] : piece, out var seat))
                seats.Add(seat);
            else
                GameDebug.LogWarning(Tag, piece);
        }
        return seats;
    }

    /// <summary>An input by its number, or by its name as the schema or C# spells it.</summary>
    private static InputCmdEnum Command(string name)
    {
        if (Enum.TryParse<InputCmdEnum>(name, out var command) && Enum.IsDefined(command))
            return command;
        return _commands.FindValueByName(name.Trim()) is { } value ? (InputCmdEnum)value.Number : throw new FormatException($"\"{name}\" is no command");
    }

    private static ActorLink? Link(int id) => XlsxDataManager.Data?.ActorLink.Get(id);

    private static IEnumerable<LinkInfo> StepsOf(int link) => Link(link)?.Link ?? [];

    private static ActorSkill? Skill(int id) => XlsxDataManager.Data?.ActorSkill.Get(id);

    private static BulletConfig? Bullet(int id) => XlsxDataManager.Data?.BulletConfig.Get(id);

    private static int KindOf(int actor) => XlsxDataManager.Data?.ActorConfig.Get(actor)?.Kind ?? 0;
}

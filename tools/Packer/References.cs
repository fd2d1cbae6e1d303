using Google.Protobuf.Reflection;
using Zvk.Schema;

namespace Zvk.Packer;

/// <summary>Checks the fields of tables and action-logic files that refer to rows of other tables or to files of the game.</summary>
/// <param name="tables">All tables by their names. References to a table that isn't among them are not checked.</param>
public sealed class References(Names names, Texts texts, IReadOnlyDictionary<string, JsonSource> tables)
{
    /// <summary>The type of items that players put into their room. Each has a template of its own.</summary>
    private const string FurnitureType = "7";

    /// <summary>The type of rewards and prices that are items. For others, such as money, the id means nothing.</summary>
    private const string ItemResource = "11";

    /// <summary>Values that refer to nothing.</summary>
    private static readonly string[] _nothing = ["", "0", "null"];

    /// <summary>Fields that refer to a file of the game, with its path, in which "*" stands for the value. Of several paths one must exist.</summary>
    private static readonly Dictionary<string, string[]> _files = new()
    {
        ["ActorConfig.animRes"] = ["Animation/Role/*", "Animation/Monster/*/Model/*_base"],
        ["ActorConfig.hookObject"] = ["Effect/Hook/*"],
        ["ActorConfig.logicRes"] = ["Data/LogicProto/*"],
        ["ActorConfig.prefabRes"] = ["Animation/Preview/*"],
        ["AudioData.path"] = ["Audio/*"],
        ["BulletConfig.logic"] = ["Data/LogicProto/additional/*"],
        ["CartoonActorName.emoteName"] = ["Dependencies/Atlas/Cartoon.actor_name_outline_*"],
        ["CartoonConfig.res"] = ["Effect/Cartoon/Movie/*"],
        ["DungeonMonster.musicID"] = ["Audio/Music/*"],
        ["DungeonMonster.stageID"] = ["Data/StageFile/*_XML"],
        ["EffectObjectData.name"] = ["Effect/Show/*"],
        ["ItemInfo.icon"] = ["Dependencies/Atlas/*"],
        ["LaunchConfig.values"] = ["*"],
        ["UIWindowConfig.closeSE"] = ["Audio/*"],
        ["UIWindowConfig.music"] = ["Audio/Music/*"],
        ["UIWindowConfig.name"] = ["Window/*/*"],
        ["UIWindowConfig.openSE"] = ["Audio/*"],
    };

    /// <summary>Fields whose value is part of the keys of texts: "*" stands for it. They are checked once a game has any such text.</summary>
    private static readonly Dictionary<string, string[]> _texts = new()
    {
        ["ActorSkill.skill_id"] = ["skills_*_name"],
        ["ItemInfo.id"] = ["items_*_name", "items_*_about"],
        ["PurchaseInfo.product_name"] = ["*"],
    };

    /// <summary>Fields that refer to a row of another table although the schema doesn't mark them.</summary>
    private static readonly Dictionary<string, string> _rows = new()
    {
        ["ActorCombo.skill_list"] = "ActorSkill.skill_id",
        ["AddRoleData.characterID"] = "BulletConfig.id",
        ["DungeonMonster.nextDungeonId"] = "DungeonMonster.dungeonID",
        ["DungeonReward.preDungeonId"] = "DungeonReward.dungeonId",
        ["LinkInfo.actorID"] = "ActorConfig.id",
        ["LinkInfo.skillID"] = "ActorSkill.skill_id",
        ["MonsterInfo.actorID"] = "ActorConfig.id",
    };

    private readonly Dictionary<string, HashSet<string>?> _keys = [];

    public IEnumerable<Mistake> CheckTables() =>
        tables.SelectMany(table => XlsxReflection.Descriptor.FindTypeByName<MessageDescriptor>(table.Key) is { } type ? table.Value.Items.SelectMany(row => Check(row, type)) : []);

    /// <summary>Fields that the schema doesn't know are skipped: they are reported when the record is packed.</summary>
    public IEnumerable<Mistake> Check(JsonSource record, MessageDescriptor type)
    {
        if (type.Name == nameof(STResource) && record.Member("type")?.Json == ItemResource && record.Member("id") is { } item && KeysOf("ItemInfo.id")?.Contains(item.Json) == false)
            yield return item.Wrong($"there is no ItemInfo with the id {item.Json}");
        foreach (var (name, value) in record.Members)
        {
            if (Records.FindField(type, name) is not { IsMap: false } field)
                continue;
            foreach (var part in field.IsRepeated ? value.Items : [value])
            {
                if (field.FieldType == FieldType.Message)
                {
                    foreach (var mistake in Check(part, field.MessageType))
                        yield return mistake;
                }
                else if (Complain(part.Text ?? part.Json, field) is { } complaint)
                {
                    yield return part.Wrong(complaint);
                }
            }
        }
    }

    /// <summary>Checks what several fields of a row say together. With such mistakes, a stage can't begin, and a room can't be shown.</summary>
    public IEnumerable<Mistake> CheckRows()
    {
        foreach (var wave in RowsOf(nameof(DungeonMonster)))
        {
            if (wave.Member("monsterId")?.Items.Count != wave.Member("level")?.Items.Count)
                yield return wave.Wrong("monsterId and level need the same number of values");
            if (wave.Member("nextDungeonId") is { } next && next.Json == wave.Member("dungeonID")?.Json)
                yield return next.Wrong("this wave would follow itself, without an end");
            // A foe without a row in MonsterInfo has the number of its actor.
            foreach (var foe in wave.Member("monsterId")?.Items ?? [])
            {
                if (KeysOf("ActorConfig.id")?.Contains(foe.Json) == false && KeysOf("MonsterInfo.monsterID")?.Contains(foe.Json) != true)
                    yield return foe.Wrong($"there is no MonsterInfo with the monsterID {foe.Json}");
            }
        }
        foreach (var item in RowsOf(nameof(ItemInfo)).Where(static item => item.Member("type")?.Json == FurnitureType))
        {
            if (item.Member("icon") is { Text: { } icon } source && names.Complain($"Furniture/{icon.Split('.')[^1]}") is { } complaint)
                yield return source.Wrong(complaint);
        }
    }

    /// <summary>
    /// Checks that the actor of each skill can strike all of its blows: an action has to begin with the first, and a combo has to lead to each
    /// of the others.
    /// </summary>
    /// <param name="files">Action-logic files by their names.</param>
    public IEnumerable<Mistake> CheckBlows(IReadOnlyDictionary<string, JsonSource> files)
    {
        foreach (var skill in RowsOf(nameof(ActorSkill)))
        {
            var actor = RowsOf(nameof(ActorConfig)).Find(row => row.Member("id")?.Json == skill.Member("actor_id")?.Json);
            if (skill.Member("cmdStr") is not { Text: { } blows } source || !files.TryGetValue(actor?.Member("logicRes")?.Text ?? "", out var file))
                continue;
            string[] before = [];
            foreach (var blow in blows.Split(',', StringSplitOptions.TrimEntries).TakeWhile(IsOfCard))
            {
                var next = Follow(file.Member("action")?.Items ?? [], before, blow);
                if (next.Length == 0)
                {
                    yield return source.Wrong(before.Length == 0 ? $"no action has the inputKey {blow}" : $"{blow} is never struck: \"{before[0]}\" has no combo for it");
                    break;
                }
                before = next;
            }
        }

        // Higher numbers are blows of cards. Lower ones are touches and keys, which may lead to several actions and aren't checked.
        static bool IsOfCard(string blow) => int.TryParse(blow, out var command) && command > (int)InputCmdEnum.InputCmdAuto;
    }

    /// <summary>The names of the actions that a blow leads to, from the start (none before) or from the actions before it.</summary>
    private static string[] Follow(List<JsonSource> actions, string[] before, string blow)
    {
        var names = before.Length == 0
            ? actions.Where(action => action.Member("inputKey")?.Items.Exists(key => key.Json == blow) == true).Select(static action => action.Member("name"))
            : actions.Where(action => before.Contains(action.Member("name")?.Text)).SelectMany(static action => action.Member("combo")?.Items ?? [])
                .Where(combo => combo.Member("key")?.Json == blow).Select(static combo => combo.Member("action"));
        return [.. names.Select(static name => name?.Text).OfType<string>()];
    }

    private List<JsonSource> RowsOf(string table) => tables.GetValueOrDefault(table)?.Items ?? [];

    private string? Complain(string value, FieldDescriptor field)
    {
        if (_nothing.Contains(value))
            return null;
        if (_files.TryGetValue(field.FullName, out var paths))
        {
            var complaints = paths.Select(path => names.Complain(path.Replace("*", value, StringComparison.Ordinal))).ToArray();
            return complaints.Contains(null) ? null : complaints[0];
        }
        if (_texts.TryGetValue(field.FullName, out var keys))
            return keys.Where(key => texts.HasAny(key.Split('*')[0])).Select(key => key.Replace("*", value, StringComparison.Ordinal)).FirstOrDefault(key => !texts.Has(key)) is { } missing ? $"there is no text \"{missing}\"" : null;
        return (_rows.GetValueOrDefault(field.FullName) ?? field.GetOptions()?.GetExtension(OptionsExtensions.Fk)) is { Length: > 0 } key && KeysOf(key)?.Contains(value) == false
            ? $"there is no {key.Replace(".", " with the ", StringComparison.Ordinal)} {value}"
            : null;
    }

    /// <summary>The values that a field, "ActorConfig.id", has in all rows of its table; null without such a table.</summary>
    public HashSet<string>? KeysOf(string key)
    {
        if (_keys.TryGetValue(key, out var known))
            return known;
        var (table, field) = (key.Split('.')[0], key.Split('.')[1]);
        return _keys[key] = tables.GetValueOrDefault(table)?.Items.Select(row => row.Member(field)).OfType<JsonSource>().Select(static value => value.Text ?? value.Json).ToHashSet();
    }
}

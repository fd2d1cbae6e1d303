using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Net.Registry;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

// Reads the action-logic files.
public static partial class ActionLogicDataManager
{
    private const string Folder = "Data/LogicProto/";
    private const string AddedFolder = "additional/";

    /// <summary>The actions of each added role, by its character. All actors that add this character share them.</summary>
    private static readonly Dictionary<int, List<ActionLogicData>> _actionsOfCharacter = [];

    /// <summary>The actions of all roles that an actor's file adds, directly or through other roles, by that file.</summary>
    private static readonly Dictionary<string, List<ActionLogicData>> _addedActionsOfFile = [];

    /// <summary>Reads an actor's file, and the files of the roles that its actions add. Each is read only once.</summary>
    public static void LoadActionLogicData(string filePath)
    {
        if (string.IsNullOrEmpty(filePath) || _actionsOfFile.ContainsKey(filePath))
            return;
        var actions = LoadFromProtoBytesFiles(filePath);
        var added = new Dictionary<int, List<ActionLogicData>>();
        Register(actions, filePath);
        foreach (var action in actions)
            RecursiveTravelBulletData(action, added);
        _actionsOfFile[filePath] = actions;
        _addedActionsOfFile[filePath] = [.. added.Values.SelectMany(static role => role).Distinct()];
    }

    /// <summary>Reads one action-logic file. The list is empty, with a warning, when there is no such file.</summary>
    public static List<ActionLogicData> LoadFromProtoBytesFiles(string filePath)
    {
        if (ProtoHelper.FromData<ActorLogicDataProto>(ResourceManager.Instance?.GetBytes(Folder + filePath)) is not { } file)
        {
            GameDebug.LogWarning("ResMissing", $"无法加载LogicProto文件路径： {filePath}");
            return [];
        }
        if (file.AniXml == "")
        {
            var path = filePath.TrimEnd('/');
            file.AniXml = path[(path.LastIndexOf('/') + 1)..];
        }
        var actions = new List<ActionLogicData>(file.Action.Count);
        foreach (var action in file.Action)
        {
            PostProcessActionLogicDataProto(action);
            actions.Add(new(0, file.AniXml, "", action));
        }
        return actions;
    }

    /// <summary>
    /// Adds the actions of all roles that an action adds to the fight, and of the roles that those add, to the map, by character.
    /// </summary>
    public static void RecursiveTravelBulletData(ActionLogicData actionData, Dictionary<int, List<ActionLogicData>> bulletDataMap)
    {
        foreach (var role in actionData.addRoles)
        {
            if (bulletDataMap.ContainsKey(role.CharacterID))
                continue;
            if (!_actionsOfCharacter.TryGetValue(role.CharacterID, out var actions))
            {
                var file = GameLogic.GetLogicFile(role.CharacterID);
                if (file == "")
                {
                    GameDebug.LogWarning("ActorLogin", $"配置里有错误的子弹技编号 {actionData.name} -> {role.CharacterID}");
                    continue;
                }
                actions = _actionsOfCharacter[role.CharacterID] = LoadFromProtoBytesFiles(AddedFolder + file);
                Register(actions, role.CharacterID.ToString());
            }
            bulletDataMap[role.CharacterID] = actions;
            foreach (var action in actions)
                RecursiveTravelBulletData(action, bulletDataMap);
        }
    }

    /// <summary>Gives each action its full name and stores it. Of two with the same name the later one counts.</summary>
    private static void Register(List<ActionLogicData> actions, string owner)
    {
        _roleActions.Clear();
        foreach (var action in actions)
        {
            action.name = $"{owner}_{action.realname}";
            _actions[action.name] = action;
        }
    }
}

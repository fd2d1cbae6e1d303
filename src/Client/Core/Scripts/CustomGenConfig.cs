using System.Collections;
using System.Numerics;
using Zvk.Client.Combat.States.Machine;
using Zvk.Client.Content;
using Zvk.Client.Core.Host;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Rest;
using Zvk.Client.Stage.Editors;
using Zvk.Client.Start;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Schema;
using Zvk.Scripting.Classes;
using Zvk.Widgets;

namespace Zvk.Client.Core.Scripts;

/// <summary>
/// What scripts find in their global <c>CS</c>: every public class of the game by its simple name, and a few of the runtime.
/// </summary>
public static class CustomGenConfig
{
    private static bool _applied;

    public static void Apply()
    {
        if (_applied)
            return;
        _applied = true;
        foreach (var known in (Type[])[typeof(LuaManager), typeof(Widget), typeof(SceneObject)])
            ScriptClasses.Add(known.Assembly);
        ScriptClasses.AddLazily(typeof(ScMessage).Assembly, typeof(ScMessage).Namespace!);
        foreach (var type in (Type[])[
            typeof(object), typeof(ArrayList), typeof(Hashtable), typeof(Queue), typeof(TimeSpan), typeof(DateTime),
            typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Quaternion), typeof(Matrix4x4), typeof(Math), typeof(Random)])
        {
            ScriptClasses.Add(type.Name, type);
        }
        // Scripts must not reach these classes: they start programs, set folders, take any path, reach members by name, break the process
        // when called at the wrong moment, or read the player's clipboard.
        foreach (var type in (Type[])[typeof(UtilityTools), typeof(Startup), typeof(Folders), typeof(HostBridge), typeof(PatchFiles), typeof(WholeFile), typeof(FurnitureSource), typeof(Member), typeof(Gui), typeof(Panels), typeof(GameLoop), typeof(Clipboard)])
            ScriptClasses.Close(type);
        ScriptClasses.Close(typeof(Bundle), nameof(Bundle.Open));
        ScriptClasses.Close(typeof(Bundle), nameof(Bundle.OpenInBackground));
        ScriptClasses.Close(typeof(Browser), nameof(Browser.Opener));
        // A script that claimed a newer patch than any server has would keep the client from ever being updated again.
        foreach (var change in (string[])["set_PatchVersion", "set_PatchChecksum", "set_AppVersion", "MergeFrom"])
            ScriptClasses.Close(typeof(GameVersionInfo), change);
        AddGroup("Brannock", typeof(BrannockManager));
        AddGroup("Tollan", typeof(Request));
        AddGroup("GAME_FSM", typeof(FSM));
        ScriptClasses.Add("UIRoot", typeof(WidgetRoot));
        ScriptClasses.Add("IntList", typeof(List<int>));
        ScriptClasses.Add("StoryDungeonList", typeof(List<StoryDungeon>));
        ScriptClasses.Add("TextCallback", typeof(Action<string>));
    }

    /// <summary>Adds all classes of a namespace under the group name that scripts know them by.</summary>
    private static void AddGroup(string name, Type member)
    {
        foreach (var type in member.Assembly.GetExportedTypes().Where(type => type.Namespace == member.Namespace && !type.IsNested))
            ScriptClasses.Add($"{name}.{type.Name}", type);
    }
}

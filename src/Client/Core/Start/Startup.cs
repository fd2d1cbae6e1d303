using Zvk.Client.Combat.Flow;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Scene;
using Zvk.Client.Stage.Editors;
using Zvk.Client.Ui.Cartoons;
using Zvk.Engine.Frame;
using Zvk.Engine.Particles;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Widgets;

namespace Zvk.Client.Core.Start;

/// <summary>What a program does to become the game.</summary>
public static class Startup
{
    /// <summary>The first scene comes with the next frame and starts all else. The host must be registered by then.</summary>
    public static void Begin() => Begin(nameof(ScenePatch));

    /// <summary>To see this window and nothing else, without content being brought up to date.</summary>
    /// <param name="signIn">Comes before the window opens, which may ask a server at once.</param>
    public static void BeginWithWindow(string window, Action signIn)
    {
        Begin(nameof(SceneBalance));
        Next(() =>
        {
            signIn();
            DataBindingManager.Instance?.SetData($"SceneContext/{nameof(SceneBalance)}", window);
        });
    }

    /// <summary>
    /// To begin in this scene: an editor of the developers', or any other. Stages, and the scenes that dress them, need not even be there.
    /// Content is taken as it is.
    /// </summary>
    public static void BeginWithScene(string scene)
    {
        // Templates need the names.
        PutTogether();
        var plan = FindScene(scene) is not null ? scene : scene.Contains('_') ? nameof(EditStage) : nameof(EditScene);
        var template = ResourceManager.BuiltIn(PathOf(plan));
        var isEditor = template?.Has(typeof(EditDevelopMode)) == true;
        if (isEditor && !HasSource(template!, scene))
            return;
        if (plan != scene)
            Scenes.Add(scene, () => FindScene(plan, scene)!());
        // The managers come first: a scene that is read before them finds no pictures.
        Scenes.Add(nameof(Startup), GameGlobal.InitGlobal);
        Begin(nameof(Startup), scene);
        GameGlobal.g_EditMode = isEditor;
        Next(() => Scenes.Load(scene));
    }

    /// <summary>The names that content uses, and what the client and its widgets do in each frame of the engine.</summary>
    public static void PutTogether()
    {
        Vocabulary.Declare();
        GameLoop.Events.Add(HostBridge.Deliver);
        GameLoop.Prepare.Add(Panel.UpdateAll);
        EffectCurveAnimation.GameCamera = static () => CartoonManager.Instance?.IsCartoonPlay() == true ? null : SceneFight.Instance?.mFightCamera?.Transform;
    }

    /// <summary>Scenes are templates that come with the program, since the first one is there before any content.</summary>
    public static Action? FindScene(string name) => FindScene(name, name);

    /// <summary>A scene by the template of another name.</summary>
    public static Action? FindScene(string plan, string scene) =>
        ResourceManager.BuiltIn(PathOf(plan)) is { } template ? () => template.Instantiate().Name = scene : null;

    /// <summary>Editors that write a file of the game need its sources: those that were named, or those below the folder of the moment.</summary>
    private static bool HasSource(Template editor, string scene)
    {
        if (Folders.Source is null && Directory.Exists("game"))
            Folders.Source = Path.GetFullPath("game");
        if (Folders.Source is not null || !editor.Has(typeof(SourceEditor)))
            return true;
        Log.Error($"\"{scene}\" can't be edited: --source names the folder of the game's sources");
        Application.Quit(exitCode: 1);
        return false;
    }

    private static string PathOf(string scene) => $"Scene/{scene}";

    /// <param name="needed">Without this scene there is nothing to show.</param>
    private static void Begin(string first, string? needed = null)
    {
        PutTogether();
        Scenes.Source = FindScene;
        if (Scenes.Exists(needed ?? first))
        {
            Scenes.Load(first);
            return;
        }
        Log.Error(needed is null ? $"There is no game in {Folders.BuiltIn}" : $"There is no scene \"{needed}\"");
        Application.Quit(exitCode: 1);
    }

    /// <summary>Once, when the first scene is there.</summary>
    private static void Next(Action action)
    {
        Scenes.Loaded += Do;

        void Do()
        {
            Scenes.Loaded -= Do;
            action();
        }
    }
}

using Zvk.Client.Combat.Flow;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Host;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Editors;
using Zvk.Client.Ui.Cartoons;
using Zvk.Engine.Frame;
using Zvk.Engine.Particles;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Widgets;

namespace Zvk.Client.Start;

/// <summary>How a program starts the game.</summary>
public static class Startup
{
    /// <summary>
    /// Starts the game as players know it. The first scene is created in the next frame and starts everything else; the host must be
    /// registered by then.
    /// </summary>
    public static void Begin() => Begin(nameof(ScenePatch));

    /// <summary>Starts with this window and nothing else, for developers. Content is not updated.</summary>
    /// <param name="signIn">Called before the window opens, since the window may send requests to a server at once.</param>
    public static void BeginWithWindow(string window, Action signIn)
    {
        Begin(nameof(SceneBalance));
        WhenLoaded(() =>
        {
            signIn();
            DataBindingManager.Instance?.SetData($"SceneContext/{nameof(SceneBalance)}", window);
        });
    }

    /// <summary>
    /// Starts in this scene: a developer editor or any other. A name that no scene has is taken for a stage ("place_1") or for the scene
    /// around stages, and opens in the editor that creates it. Content is not updated.
    /// </summary>
    /// <param name="signIn">Called before the scene is created: the town, where a fight ends, asks its server at once.</param>
    public static void BeginWithScene(string scene, Action signIn)
    {
        // Declares the names that templates use, before the first template is read.
        PutTogether();
        var templateName = FindScene(scene) is not null ? scene : scene.Contains('_') ? nameof(EditStage) : nameof(EditScene);
        var template = ResourceManager.BuiltIn(PathOf(templateName));
        var isEditor = template?.Has(typeof(EditDevelopMode)) == true;
        if (isEditor && !HasSource(template!, scene))
            return;
        if (templateName != scene)
            Scenes.Add(scene, () => FindScene(templateName, scene)!());
        // The managers must exist before the scene is created, or it finds no pictures.
        Scenes.Add(nameof(Startup), GameGlobal.InitGlobal);
        Begin(nameof(Startup), scene);
        GameGlobal.g_EditMode = isEditor;
        WhenLoaded(() =>
        {
            signIn();
            Scenes.Load(scene);
        });
    }

    /// <summary>
    /// Declares the names that content uses, and registers what the client and its widgets do in each frame of the engine.
    /// </summary>
    public static void PutTogether()
    {
        Vocabulary.Declare();
        GameLoop.Events.Add(HostBridge.Deliver);
        GameLoop.Prepare.Add(Panel.UpdateAll);
        EffectCurveAnimation.GameCamera = static () => CartoonManager.Instance?.IsCartoonPlay() == true ? null : SceneFight.Instance?.mFightCamera?.Transform;
    }

    /// <summary>
    /// Gives the function that creates a scene; null when there is none. Scenes are templates that come with the program, since the first
    /// one starts before any content is there.
    /// </summary>
    public static Action? FindScene(string name) => FindScene(name, name);

    /// <summary>Gives the function that creates a scene from the template of another one; null when there is no such template.</summary>
    public static Action? FindScene(string templateName, string scene) =>
        ResourceManager.BuiltIn(PathOf(templateName)) is { } template ? () => template.Instantiate().Name = scene : null;

    /// <summary>
    /// Whether the editor can reach the game's source files, if it writes any. They lie where --source says, else in the folder "game"
    /// below the current one.
    /// </summary>
    private static bool HasSource(Template editor, string scene)
    {
        if (Folders.Source is null && Directory.Exists("game"))
            Folders.Source = "game";
        if (Folders.Source is not null || !(editor.Has(typeof(SourceEditor)) || editor.Has(typeof(FurnitureEdit))))
            return true;
        Log.Error($"\"{scene}\" can't be edited: --source names the folder of the game's sources");
        Application.Quit(exitCode: 1);
        return false;
    }

    private static string PathOf(string scene) => $"Scene/{scene}";

    /// <param name="needed">The scene that must exist, if it is another one than the first.</param>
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

    /// <summary>Calls the action once, when the next scene has loaded.</summary>
    private static void WhenLoaded(Action action)
    {
        Scenes.Loaded += OnLoaded;

        void OnLoaded()
        {
            Scenes.Loaded -= OnLoaded;
            action();
        }
    }
}

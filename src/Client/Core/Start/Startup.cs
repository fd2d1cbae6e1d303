using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Scene;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;
using Zvk.Widgets;

namespace Zvk.Client.Core.Start;

/// <summary>What a program does to become the game.</summary>
public static class Startup
{
    /// <summary>The first scene comes with the next frame and starts all else. The host must be registered by then.</summary>
    /// <param name="window">To see this window and nothing else, without content being brought up to date.</param>
    public static void Begin(string? window = null)
    {
        PutTogether();
        Scenes.Source = FindScene;
        if (!Scenes.Exists(nameof(ScenePatch)))
        {
            Log.Error($"There is no game in {Folders.BuiltIn}");
            Application.Quit(exitCode: 1);
            return;
        }
        Scenes.Load(window is null ? nameof(ScenePatch) : nameof(SceneBalance));
        if (window is not null)
            Scenes.Loaded += Show;

        void Show()
        {
            Scenes.Loaded -= Show;
            DataBindingManager.Instance?.SetData($"SceneContext/{nameof(SceneBalance)}", window);
        }
    }

    /// <summary>The names that content uses, and what the client and its widgets do in each frame of the engine.</summary>
    public static void PutTogether()
    {
        Vocabulary.Declare();
        GameLoop.Events.Add(HostBridge.Deliver);
        GameLoop.Prepare.Add(Panel.UpdateAll);
    }

    /// <summary>Scenes are templates that come with the program, since the first one is there before any content.</summary>
    public static Action? FindScene(string name) =>
        ResourceManager.BuiltIn($"Scene/{name}") is { } template ? () => template.Instantiate().Name = name : null;
}

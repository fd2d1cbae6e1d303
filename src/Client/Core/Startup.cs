using Zvk.Client.Content;
using Zvk.Engine.Frame;

namespace Zvk.Client.Core;

/// <summary>What a program does to become the game.</summary>
public static class Startup
{
    /// <summary>The first scene comes with the next frame and starts all else. The host must be registered by then.</summary>
    public static void Begin()
    {
        Vocabulary.Declare();
        Scenes.Source = FindScene;
        Scenes.Load(nameof(ScenePatch));
    }

    /// <summary>Scenes are templates that come with the program, since the first one is there before any content.</summary>
    public static Action? FindScene(string name) =>
        ResourceManager.BuiltIn($"Scene/{name}") is { } template ? () => template.Instantiate().Name = name : null;
}

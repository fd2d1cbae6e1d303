using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Frame;

/// <summary>
/// Loads scenes by name. The change takes place before the next frame: all objects that don't survive scene loads are destroyed, then
/// those of the new scene are made.
/// </summary>
public static class Scenes
{
    private static readonly Dictionary<string, Action> _builders = [];
    private static string? _pending;

    public static string Current { get; private set; } = "";

    /// <summary>Asked for scenes that were not added: returns the action that makes the objects of the scene with this name, or null.</summary>
    public static Func<string, Action?>? Source { get; set; }

    /// <summary>Raised after the objects of a new scene were made.</summary>
    public static event Action? Loaded;

    public static void Add(string name, Action build) => _builders[name] = build;

    public static bool Exists(string name) => Find(name) is not null;

    /// <param name="name">Null to stay in this scene after all.</param>
    public static void Load(string? name) => _pending = name;

    internal static void ApplyPending()
    {
        if (_pending is not { } name)
            return;
        _pending = null;
        if (Find(name) is not { } build)
        {
            Log.Error($"There is no scene \"{name}\"");
            return;
        }
        World.Clear(all: false);
        Current = name;
        Clock.SceneLoaded();
        try
        {
            build();
            Loaded?.Invoke();
        }
        catch (Exception error)
        {
            Log.Exception(error);
        }
    }

    private static Action? Find(string name) => _builders.GetValueOrDefault(name) ?? Source?.Invoke(name);
}

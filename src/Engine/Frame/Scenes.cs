using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Frame;

/// <summary>
/// The scenes that can be loaded by name. A load is asked for now and takes place before the next frame:
/// every object without the survive mark goes, then the new ones come.
/// </summary>
public static class Scenes
{
    private static readonly Dictionary<string, Action> _known = [];
    private static string? _pending;

    /// <summary>The name of the scene on show.</summary>
    public static string Current { get; private set; } = "";

    /// <summary>Makes scenes that were not added by name, from content; false when there is none of that name.</summary>
    public static Func<string, bool>? Source { get; set; }

    /// <summary>Raised after the objects of a new scene were made.</summary>
    public static event Action? Loaded;

    public static void Add(string name, Action build) => _known[name] = build;

    public static void Load(string name) => _pending = name;

    internal static void ApplyPending()
    {
        if (_pending is not { } name)
            return;
        _pending = null;
        World.Clear(all: false);
        Current = name;
        Clock.SceneLoaded();
        if (_known.TryGetValue(name, out var build))
            build();
        else if (Source?.Invoke(name) != true)
            Log.Error($"There is no scene \"{name}\"");
        Loaded?.Invoke();
    }
}

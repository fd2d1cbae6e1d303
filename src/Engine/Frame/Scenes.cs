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

    /// <summary>Finds scenes that were not added by name: what makes their objects, or null when there is none of that name.</summary>
    public static Func<string, Action?>? Source { get; set; }

    /// <summary>Raised after the objects of a new scene were made.</summary>
    public static event Action? Loaded;

    public static void Add(string name, Action build) => _known[name] = build;

    public static bool Exists(string name) => Find(name) is not null;

    /// <param name="name">Null for none after all.</param>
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

    private static Action? Find(string name) => _known.GetValueOrDefault(name) ?? Source?.Invoke(name);
}

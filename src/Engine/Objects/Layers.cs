namespace Zvk.Engine.Objects;

/// <summary>The names of the 32 object layers. The game sets them once at start.</summary>
public static class Layers
{
    private static readonly string[] _names = new string[32];

    static Layers()
    {
        Array.Fill(_names, "");
        _names[0] = "Default";
    }

    public static void SetName(int layer, string name) => _names[layer] = name;

    public static string NameOf(int layer) => _names[layer];

    /// <summary>The number of the layer with this name, or −1.</summary>
    public static int Find(string name) => name == "" ? -1 : Array.IndexOf(_names, name);
}

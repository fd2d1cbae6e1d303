/*
 * Stores named vectors and textures, and raises one shared counter when a setter changes either,
 * so readers compare a single number.
 */
using System.Numerics;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>The values that all shaders share, by name. Programs update their uniforms when <see cref="Version"/> has changed.</summary>
internal static class Globals
{
    private static readonly Dictionary<string, Vector4> _vectors = [];
    private static readonly Dictionary<string, Texture> _textures = [];

    public static int Version { get; private set; } = 1;

    public static void Set(string name, Vector4 value)
    {
        // A first zero vector still counts as a change, since the name was missing.
        if (_vectors.TryGetValue(name, out var old) && old == value)
            return;
        _vectors[name] = value;
        Version++;
    }

    public static void Set(string name, Texture? texture)
    {
        // An unknown name gives null, so removing it twice raises the version once.
        if (_textures.GetValueOrDefault(name) == texture)
            return;
        if (texture is null)
            _textures.Remove(name);
        else
            _textures[name] = texture;
        Version++;
    }

    public static Vector4 Vector(string name) => _vectors.GetValueOrDefault(name);

    /// <summary>
    /// Unset names give white, which leaves a multiplied colour unchanged.
    /// </summary>
    public static Texture Texture(string name) => _textures.GetValueOrDefault(name) ?? Graphics.Texture.White;
}

using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>The engine's own assets, which templates can name as they name the game's.</summary>
public static class NamedAssets
{
    public static EngineObject? Find(string name, Type type) =>
        type == typeof(Mesh) && name == Mesh.Quad.Name ? Mesh.Quad
        : type == typeof(Shader) ? Shader.Find(name)
        : null;
}

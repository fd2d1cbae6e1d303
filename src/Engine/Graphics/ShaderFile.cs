using System.Text;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>Shaders lie in bundles as they were written; the card's own form is made when one is first drawn with.</summary>
internal static class ShaderFile
{
    public static Finish? Read(BundleFile file)
    {
        var shader = new Shader(file.AssetName, Encoding.UTF8.GetString(file.Payload.Span));
        return () => shader;
    }
}

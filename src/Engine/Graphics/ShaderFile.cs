using System.Text;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>Reads shaders from bundles, which contain their source text. A shader is compiled when it is first used.</summary>
internal static class ShaderFile
{
    public static Finish? Read(BundleFile file)
    {
        var shader = new Shader(file.AssetName, Encoding.UTF8.GetString(file.Payload.Span));
        return () => shader;
    }
}

using System.Text;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Graphics;

/// <summary>Reads shaders from bundles, which contain their source text. A shader is compiled when it is first used.</summary>
public static class ShaderFile
{
    /// <summary>Finds mistakes before the graphics card does, which only compiles the GLSL itself.</summary>
    /// <exception cref="TemplateException">A #pragma line isn't valid, or a pass has no function paint.</exception>
    public static void Check(string file, string source)
    {
        if (new Shader(file, source).Mistake is { } mistake)
            throw mistake;
    }

    internal static Finish? Read(BundleFile file)
    {
        var shader = new Shader(file.AssetName, Encoding.UTF8.GetString(file.Payload.Span));
        if (shader.Mistake is { } mistake)
            Log.Error($"{file.BundleName}: {mistake.Message}");
        return () => shader;
    }
}

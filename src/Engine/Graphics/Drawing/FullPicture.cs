using System.Numerics;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>Draws one texture over the whole of another.</summary>
internal static class FullPicture
{
    private static readonly Material _plain = new(Shader.Find("Copy")!);

    public static void Draw(Texture source, RenderTexture? destination, Material? material, int pass) =>
        Draw(source, destination, material, pass, Matrix4x4.Identity);

    /// <param name="directions">Turns places in the picture, from (−1, −1, 1) to (1, 1, 1), into what the shader knows as <c>normal</c>.</param>
    public static void Draw(Texture? source, RenderTexture? destination, Material? material, int pass, in Matrix4x4 directions)
    {
        // Without a window nothing comes of it, and what counts as set in the driver would be wrong afterwards.
        if (destination is { IsDestroyed: true } || !Window.IsDrawing)
            return;
        material ??= _plain;
        Gpu.Target(destination);
        Gpu.Depth(false, false);
        for (var i = 0; i < material.Shader.Passes.Count; i++)
        {
            if (pass < 0 ? !material.HasPass(i) : pass != i)
                continue;
            Gpu.Blend(!material.Shader.Passes[i].Solid);
            var program = material.OverPicture(i);
            program.Use(Matrix4x4.Identity, Vector3.Zero);
            program.SetMaterial(material, source, directions);
            Gpu.DrawTriangle();
        }
    }
}

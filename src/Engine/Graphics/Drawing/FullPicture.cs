using System.Numerics;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>Draws one texture over the whole of another.</summary>
internal static class FullPicture
{
    private static readonly Material _plain = new(Shader.Find("Copy")!);

    public static void Draw(Texture source, RenderTexture? destination, Material? material, int pass) =>
        Draw(source, destination, material, pass, Matrix4x4.Identity);

    /// <param name="directions">The matrix from positions in the picture, (−1, −1, 1) to (1, 1, 1), to the shader's <c>normal</c>.</param>
    public static void Draw(Texture? source, RenderTexture? destination, Material? material, int pass, in Matrix4x4 directions)
    {
        // Without a window nothing can be drawn, and the state that Gpu remembers would become wrong.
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
            var program = material.PictureProgram(i);
            program.Use(Matrix4x4.Identity, Vector3.Zero);
            program.SetMaterial(material, source, directions);
            Gpu.DrawTriangle();
        }
    }
}

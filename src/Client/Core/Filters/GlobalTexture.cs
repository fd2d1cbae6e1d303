using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Filters;

/// <summary>
/// Sets a texture for all shaders, under "_Global" and <see cref="m_uniformName"/>. Its scale and offset have the same name with "_ST".
/// </summary>
public sealed class GlobalTexture : Component
{
    public Texture? m_texture;

    /// <summary>Scale, then offset.</summary>
    public Vector4 m_textureST;
    public float m_textureScale = 1;
    public string m_uniformName = "";

    private string _textureName = "";
    private string _scaleOffsetName = "";

    protected override void OnStart()
    {
        _textureName = "_Global" + m_uniformName;
        _scaleOffsetName = _textureName + "_ST";
    }

    protected override void OnFrame()
    {
        Shader.SetGlobal(_textureName, m_texture);
        Shader.SetGlobal(_scaleOffsetName, m_textureST with { X = m_textureST.X * m_textureScale, Y = m_textureST.Y * m_textureScale });
    }

    protected override void OnDisabled()
    {
        Shader.SetGlobal(_textureName, null);
        Shader.SetGlobal(_scaleOffsetName, Vector4.Zero);
    }
}

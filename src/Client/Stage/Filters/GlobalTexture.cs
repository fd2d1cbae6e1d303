using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Filters;

/// <summary>Gives a texture to all shaders that ask for "_Global" and its name, and where it lies as the same with "_ST".</summary>
public sealed class GlobalTexture : Component
{
    public Texture? m_texture;

    /// <summary>Scale, then offset.</summary>
    public Vector4 m_textureST;
    public float m_textureScale = 1;
    public string m_uniformName = "";

    private string _textureName = "";
    private string _placeName = "";

    protected override void OnStart()
    {
        _textureName = "_Global" + m_uniformName;
        _placeName = _textureName + "_ST";
    }

    protected override void OnFrame()
    {
        Shader.SetGlobal(_textureName, m_texture);
        Shader.SetGlobal(_placeName, m_textureST with { X = m_textureST.X * m_textureScale, Y = m_textureST.Y * m_textureScale });
    }

    protected override void OnDisabled()
    {
        Shader.SetGlobal(_textureName, null);
        Shader.SetGlobal(_placeName, Vector4.Zero);
    }
}

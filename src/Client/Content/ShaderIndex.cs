using Zvk.Engine.Templates;

namespace Zvk.Client.Content;

/// <summary>The paths of shaders by their names. Of two entries with the same name, the last one counts.</summary>
[OwnedData]
public sealed class ShaderIndex
{
    [OwnedData]
    public sealed class ShaderContext
    {
        public string m_name = "";
        public string m_path = "";
    }

    public ShaderContext[] m_shaders = [];

    public string? GetShaderPath(string shaderName) => Array.FindLast(m_shaders, shader => shader.m_name == shaderName)?.m_path;
}

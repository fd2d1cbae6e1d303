using Zvk.Engine.Assets;
using Zvk.Engine.Objects;

namespace Zvk.Client.Content;

/// <summary>Holds references to assets, so that they are loaded together with the template that it is part of.</summary>
public sealed class ResourceBank : Component
{
    public Asset[] m_dependencies = [];
}

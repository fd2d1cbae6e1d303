using Zvk.Engine.Assets;
using Zvk.Engine.Objects;

namespace Zvk.Client.Content;

/// <summary>Only keeps assets together: what it names loads with the template that carries it.</summary>
public sealed class ResourceBank : Component
{
    public Asset[] m_dependencies = [];
}

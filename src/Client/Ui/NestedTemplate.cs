using Zvk.Engine.Objects;

namespace Zvk.Client.Ui;

/// <summary>For editing tools: remembers which template stands in for an object.</summary>
public sealed class NestedTemplate : Component
{
    public SceneObject? m_shadow;
    public SceneObject? m_template;
}

/// <summary>For editing tools: marks an object as part of a nested template.</summary>
public sealed class NestedTemplateMeta : Component;

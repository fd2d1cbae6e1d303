using Zvk.Engine.Objects;

namespace Zvk.Client.Ui;

/// <summary>Tells authors' tools which template stands in for an object.</summary>
public sealed class NestedTemplate : Component
{
    public SceneObject? m_shadow;
    public SceneObject? m_template;
}

/// <summary>Marks an object for authors' tools.</summary>
public sealed class NestedTemplateMeta : Component;

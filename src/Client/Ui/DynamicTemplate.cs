using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui;

/// <summary>Creates an instance of a template below its object while it is enabled.</summary>
public sealed class DynamicTemplate : Component
{
    public Template? m_template;

    /// <summary>If false, the first instance is kept.</summary>
    public bool DestroyWhenDisabled = true;

    private SceneObject? _instance;

    protected override void OnEnabled()
    {
        if (_instance.IsAlive() || m_template is null)
            return;
        _instance = m_template.Instantiate(Owner);
        UIWindowHelp.HandleObjectAttached(_instance);
    }

    protected override void OnDisabled()
    {
        if (!DestroyWhenDisabled)
            return;
        _instance?.DestroyNow();
        _instance = null;
    }
}

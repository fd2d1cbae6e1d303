using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Content;

/// <summary>Shows a template below its own object for as long as it is enabled.</summary>
public sealed class DynamicTemplate : Component
{
    public Template? m_template;

    /// <summary>Otherwise the first instance stays for good.</summary>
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

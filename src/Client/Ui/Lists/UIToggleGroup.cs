using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets.Controls;

namespace Zvk.Client.Ui.Lists;

/// <summary>Toggles that call one function, such as the tabs of a window.</summary>
public sealed class UIToggleGroup : Component
{
    public Toggle[] m_toggles = [];

    private Action<SceneObject>? _callback;

    /// <summary>The number of the one that is on, 0 when none is. Setting it calls the function, too.</summary>
    [Momentary]
    public uint value
    {
        get => (uint)Math.Max(0, Array.FindIndex(m_toggles, static toggle => toggle.value));
        set
        {
            for (var i = 0; i < m_toggles.Length; i++)
            {
                // Not by its value: the one that is on in a group of the kit refuses to go off.
                m_toggles[i].Set(i == value, notify: true);
                if (m_toggles[i].value)
                    _callback?.Invoke(m_toggles[i].Owner);
            }
        }
    }

    /// <summary>Off: grey, and deaf to touches.</summary>
    [Momentary]
    public bool enable
    {
        set
        {
            foreach (var toggle in m_toggles)
                UIWindowHelp.ChangeWidgetEnable(toggle.Owner, value);
        }
    }

    /// <summary>The function is told the object of the toggle that was clicked.</summary>
    public void Init(Action<SceneObject> callback)
    {
        _callback = callback;
        foreach (var toggle in m_toggles)
            UIWindowHelp.BindButtonEvent(toggle.Owner, callback, UIWindowHelp.c_SoundEmpty);
    }
}

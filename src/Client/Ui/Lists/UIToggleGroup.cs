using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets.Controls;

namespace Zvk.Client.Ui.Lists;

/// <summary>A group of toggles with one callback, such as the tabs of a window.</summary>
public sealed class UIToggleGroup : Component
{
    public Toggle[] m_toggles = [];

    private Action<SceneObject>? _callback;

    /// <summary>The index of the toggle that is on, or 0 if none is. Setting it runs the callback as well.</summary>
    [Momentary]
    public uint value
    {
        get => (uint)Math.Max(0, Array.FindIndex(m_toggles, static toggle => toggle.value));
        set
        {
            for (var i = 0; i < m_toggles.Length; i++)
            {
                // Not through its value property, which doesn't let the active toggle of a group go off.
                m_toggles[i].Set(i == value, notify: true);
                if (m_toggles[i].value)
                    _callback?.Invoke(m_toggles[i].Owner);
            }
        }
    }

    /// <summary>False turns the toggles grey and lets them ignore touches.</summary>
    [Momentary]
    public bool enable
    {
        set
        {
            foreach (var toggle in m_toggles)
                UIWindowHelp.ChangeWidgetEnable(toggle.Owner, value);
        }
    }

    /// <summary>The callback gets the object of the toggle that was clicked.</summary>
    public void Init(Action<SceneObject> callback)
    {
        _callback = callback;
        foreach (var toggle in m_toggles)
            UIWindowHelp.BindButtonEvent(toggle.Owner, callback, UIWindowHelp.c_SoundEmpty);
    }
}

using Zvk.Engine.Templates;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Controls;

/// <summary>
/// An option that is on or off, and changes when it is clicked. Of the toggles with the same group number only one is on.
/// </summary>
public sealed class Toggle : Component
{
    private static readonly List<Toggle> _all = [];

    /// <summary>0 for a toggle without a group.</summary>
    public int group;

    /// <summary>Visible while the toggle is on.</summary>
    public Widget? checkMark;

    public float fadeTime = 0.1f;
    public bool startsOn;

    /// <summary>For groups: a click on the toggle that is on switches it off, so that none is on.</summary>
    public bool mayBeNone;

    public CallbackList onChange = new();

    /// <summary>Called with the new value before a click changes the toggle; false forbids the change.</summary>
    public Func<bool, bool>? validator;

    private bool _value;
    private bool _started;

    /// <summary>The toggle whose callbacks are running, if any.</summary>
    public static Toggle? current { get; private set; }

    [Momentary]
    public bool value
    {
        get => _started ? _value : startsOn;
        set
        {
            if (_started)
            {
                if (group == 0 || value || mayBeNone)
                    Set(value, notify: true);
                return;
            }
            // A window may choose one of its tabs before the one that its template opens has started.
            if (value && group != 0)
                _all.FindAll(other => other.group == group).ForEach(static other => other.startsOn = false);
            startsOn = value;
        }
    }

    /// <summary>The toggle of a group that is on, if any.</summary>
    public static Toggle? GetActiveToggle(int group) => _all.Find(toggle => toggle.group == group && toggle.value);

    public void OnClick()
    {
        if (!IsActive || validator is not null && !validator(!value))
            return;
        value = !value;
    }

    /// <summary>Switches the toggle. Switching it on switches off the others of its group.</summary>
    public void Set(bool on, bool notify)
    {
        if (_value == on && _started)
            return;
        var starts = !_started;
        _started = true;
        _value = on;
        if (on && group != 0)
        {
            foreach (var other in _all.ToArray())
            {
                // A toggle starts without notice, but the page that another tab has shown until now has to go.
                if (other != this && other.group == group && other._value)
                    other.Set(false, notify || starts);
            }
        }
        if (checkMark.IsAlive())
            Tween.Own<TweenAlpha>(checkMark.Owner).Go(on ? 1 : 0, IsActive && notify ? fadeTime : 0);
        if (!notify)
            return;
        var outer = current;
        current = this;
        onChange.Run();
        current = outer;
    }

    protected override void OnEnabled() => _all.Add(this);

    protected override void OnDisabled() => _all.Remove(this);

    protected override void OnStart()
    {
        if (_started)
            return;
        Set(startsOn, notify: false);
        onChange.Run();
    }
}

/// <summary>Switches objects on and off with the toggle on its object.</summary>
public sealed class ToggledObjects : Component
{
    public List<SceneObject> activate = [];
    public List<SceneObject> deactivate = [];

    public void Follow()
    {
        var on = Get<Toggle>()!.value;
        activate.ForEach(obj => WidgetTools.SetActive(obj, on));
        deactivate.ForEach(obj => WidgetTools.SetActive(obj, !on));
    }

    protected override void OnCreated() => Get<Toggle>()?.onChange.Add(Follow);
}

/// <summary>Switches components on and off with the toggle on its object.</summary>
public sealed class ToggledComponents : Component
{
    public List<Component> activate = [];
    public List<Component> deactivate = [];

    public void Follow()
    {
        var on = Get<Toggle>()!.value;
        activate.ForEach(component => component.Enabled = on);
        deactivate.ForEach(component => component.Enabled = !on);
    }

    protected override void OnCreated() => Get<Toggle>()?.onChange.Add(Follow);
}

/// <summary>Several toggles as one choice. Its value is the index of the one that is on.</summary>
public sealed class ToggleList : Component
{
    public List<Toggle> toggles = [];
    public CallbackList onChange = new();

    /// <summary>−1 while none is on.</summary>
    [Momentary]
    public int value
    {
        get => toggles.FindIndex(toggle => toggle.value);
        set
        {
            for (var i = 0; i < toggles.Count; i++)
                toggles[i].Set(i == value, notify: true);
        }
    }

    protected override void OnCreated()
    {
        foreach (var toggle in toggles)
            toggle.onChange.Add(Follow);
    }

    private void Follow()
    {
        if (Toggle.current is not { value: true } chosen)
            return;
        foreach (var toggle in toggles)
        {
            if (toggle != chosen)
                toggle.Set(false, notify: false);
        }
        onChange.Run();
    }
}

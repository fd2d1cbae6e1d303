using Zvk.Client.Core.Sound;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;

namespace Zvk.Client.Ui;

/// <summary>Gives one widget a sound of its own, in place of the usual click.</summary>
public sealed class UICustomSound : Component
{
    public enum Trigger
    {
        OnClick,
        OnMouseOver,
        OnMouseOut,
        OnPress,
        OnRelease,

        /// <summary>Only when <see cref="PlayCustomSound"/> is called.</summary>
        Custom,
        OnEnable,
        OnDisable,
    }

    /// <summary>Empty for the usual click, "empty" for none.</summary>
    public string soundName = "";

    public Trigger trigger;

    private bool _isOn;

    public void PlayCustomSound()
    {
        var sound = soundName == "" ? UIWindowHelp.c_SoundBtnClick : soundName;
        if (sound != UIWindowHelp.c_SoundEmpty)
            SoundManager.Instance?.PlaySound($"Sound/{sound}");
    }

    public void OnClick()
    {
        if (CanPlay && trigger == Trigger.OnClick)
            PlayCustomSound();
    }

    public void OnHover(bool over) => Follow(over, Trigger.OnMouseOver, Trigger.OnMouseOut);

    public void OnPress(bool down) => Follow(down, Trigger.OnPress, Trigger.OnRelease);

    /// <summary>With a game pad, a widget is selected instead of hovered over.</summary>
    public void OnSelect(bool on)
    {
        if (CanPlay && (!on || EventCamera.controlScheme == ControlScheme.Controller))
            OnHover(on);
    }

    protected override void OnEnabled()
    {
        if (trigger == Trigger.OnEnable)
            PlayCustomSound();
    }

    protected override void OnDisabled()
    {
        if (trigger == Trigger.OnDisable)
            PlayCustomSound();
    }

    private bool CanPlay => IsActive && Get<Button>() is not { Enabled: false };

    private void Follow(bool on, Trigger begins, Trigger ends)
    {
        if (trigger == begins)
        {
            if (_isOn == on)
                return;
            _isOn = on;
        }
        if (CanPlay && trigger == (on ? begins : ends))
            PlayCustomSound();
    }
}

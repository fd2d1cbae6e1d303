using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Sound;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// Binds handlers to the input events of widgets. Most events are also reported to <see cref="UILogDataReporter"/>, and a click
/// plays a sound.
/// </summary>
public static class UIWindowHelp
{
    public const string c_SoundBtnClick = "system/s_System_OK";
    public const string c_SoundEmpty = "empty";

    /// <summary>The least alpha at which a widget can still be touched.</summary>
    private const float LeastTouchableAlpha = 0.002f;

    /// <summary>
    /// Binds a click handler, unless the object has one already. The click sounds as the object's <see cref="ButtonColor"/> says,
    /// or as usual. "empty" there or in <paramref name="soundName"/> means no sound.
    /// </summary>
    public static void BindButtonEvent(SceneObject button, Action<SceneObject> handler, string soundName = "")
    {
        var listener = EventListener.Get(button)!;
        if (listener.onClick is not null)
        {
            GameDebug.LogInfo("Debug", $"BindButtonEvent was set for this button: {button.Name}", button);
            return;
        }
        listener.onClick += RecordButtonEvent;
        listener.onClick += handler;
        if (ClickSound(button, soundName) is not { Length: > 0 } sound)
            return;
        listener.parameter = sound;
        listener.onClick += OnUIPlaySoundClick;
    }

    public static void BindPressEvent(SceneObject button, Action<SceneObject, bool> handler, string soundName = "")
    {
        var listener = EventListener.Get(button)!;
        listener.onPress += RecordPressEvent;
        listener.onPress += handler;
    }

    public static void BindDragStartEvent(SceneObject button, Action<SceneObject> handler)
    {
        var listener = EventListener.Get(button)!;
        listener.onDragStart += RecordDragStartEvent;
        listener.onDragStart += handler;
    }

    public static void BindDragEvent(SceneObject button, Action<SceneObject, Vector2> handler) => EventListener.Get(button)!.onDrag += handler;

    public static void BindDragOverEvent(SceneObject button, Action<SceneObject> handler)
    {
        var listener = EventListener.Get(button)!;
        listener.onDragOver += RecordDragOverEvent;
        listener.onDragOver += handler;
    }

    /// <summary>Does nothing if the object has a drag-over handler.</summary>
    public static void BindDragEndEvent(SceneObject button, Action<SceneObject> handler)
    {
        var listener = EventListener.Get(button)!;
        if (listener.onDragOver is not null)
        {
            GameDebug.LogInfo("Debug", $"BindDragOverEvent was set for this button: {button.Name}", button);
            return;
        }
        listener.onDragEnd += RecordDragEndEvent;
        listener.onDragEnd += handler;
    }

    public static void BindScrollEvent(SceneObject button, Action<SceneObject, float> handler) => EventListener.Get(button)!.onScroll += handler;

    public static void BindKeyEvent(SceneObject button, Action<SceneObject, Key> handler) => EventListener.Get(button)!.onKey += handler;

    public static void ClearButtonEvent(SceneObject button) => EventListener.Get(button)!.onClick = null;

    public static void ClearPressEvent(SceneObject button) => EventListener.Get(button)!.onPress = null;

    public static void ClearDragEvent(SceneObject button) => EventListener.Get(button)!.onDrag = null;

    public static void SetColor(Widget widget, byte r, byte g, byte b, byte a) =>
        widget.color = new(r / 255f, g / 255f, b / 255f, a / 255f);

    /// <summary>Sets the alpha. At 0 the widget is invisible but can still be touched, unless <paramref name="real"/> is set.</summary>
    public static void ChangeWidgetAlpha(WidgetRectangle? widget, float val, bool real = false)
    {
        if (widget is not null)
            widget.alpha = Math.Clamp(val, real ? 0 : LeastTouchableAlpha, 1);
    }

    /// <summary>Enables an object and all below it, or turns them grey and lets them ignore touches.</summary>
    public static void ChangeWidgetEnable(SceneObject? place, bool enable)
    {
        if (place is null)
            return;
        foreach (var widget in place.GetAllBelow<Widget>(includeInactive: true))
            widget.graify = !enable;
        foreach (var collider in place.GetAllBelow<BoxCollider2D>(includeInactive: true))
            collider.Enabled = enable;
        place.Get<Button>()?.SetState(enable ? ButtonState.Normal : ButtonState.Disabled, instant: true);
    }

    /// <summary>The button grows while it is pressed.</summary>
    public static void AddButtonScale(SceneObject? button, float scale = 1.1f, float duration = 0.1f) => button?.Add<ButtonScale>(added =>
    {
        added.hover = Vector3.One;
        added.pressed = new(scale);
        added.duration = duration;
    });

    /// <summary>Copies the click and press handlers and the sound of one object to another.</summary>
    public static void CloneButtonParam(SceneObject? target, SceneObject? source)
    {
        if (target?.Get<EventListener>() is not { } to || source?.Get<EventListener>() is not { } from)
            return;
        to.onClick = from.onClick;
        to.onPress = from.onPress;
        to.parameter = from.parameter;
    }

    public static void OnUIPlaySoundClick(SceneObject? button)
    {
        if (button is not null && button.Get<UICustomSound>() is null)
            SoundManager.Instance?.PlaySound($"Sound/{EventListener.Get(button)!.parameter}");
    }

    /// <summary>To be called after an instance of a template was put into a window: it gets its depths late in this frame.</summary>
    public static void HandleObjectAttached(SceneObject place)
    {
        if (place.GetAbove<UILuaWindow>() is not { } window)
            return;
        window.MarkWidgetDepthAsDirty();
        if (place.GetBelow<Panel>(includeInactive: true) is null || UIWindowManager.Instance is not { } windows)
            return;
        if (window.Config.Depth != 0)
            windows.AdjustWindowDepthImpl(window, window.Config.Depth);
        else
            windows.MarkPanelDepthAsDirty();
    }

    public static void RecordButtonEvent(SceneObject? button) => RecordEvent(button, UILogDataReporter.RecordType.Click, "");

    public static void RecordPressEvent(SceneObject? button, bool pressed) =>
        RecordEvent(button, pressed ? UILogDataReporter.RecordType.Press : UILogDataReporter.RecordType.Release, pressed ? "True" : "False");

    public static void RecordDragStartEvent(SceneObject? button) => RecordEvent(button, UILogDataReporter.RecordType.DragStart, "");

    public static void RecordDragOverEvent(SceneObject? button) => RecordEvent(button, UILogDataReporter.RecordType.DragOver, "");

    public static void RecordDragEndEvent(SceneObject? button) => RecordEvent(button, UILogDataReporter.RecordType.DragEnd, "");

    // These come many times a second and are not reported.
    public static void RecordDragEvent(SceneObject? button, Vector2 delta) { }
    public static void RecordScrollEvent(SceneObject? button, float notches) { }
    public static void RecordKeyEvent(SceneObject? button, Key key) { }

    /// <summary>Reports an input event: the current window, the object, and an optional detail.</summary>
    public static void RecordEvent(SceneObject? place, UILogDataReporter.RecordType type, string tail)
    {
        if (UILogDataReporter.Instance is not { } reporter)
            return;
        var screen = UIWindowManager.Instance?.WindowStackOnTop()?.Name ?? "None";
        reporter.RecordButtonClick(type, $"{screen}|{place?.Name ?? "None"}{(tail == "" ? "" : "|" + tail)}");
    }

    private static string ClickSound(SceneObject button, string soundName)
    {
        var own = button.Get<ButtonColor>()?.soundName ?? "";
        if (soundName == c_SoundEmpty || own == c_SoundEmpty)
            return "";
        return own == "" ? c_SoundBtnClick : own;
    }
}

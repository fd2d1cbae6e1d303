using Zvk.Engine.Input;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;

namespace Zvk.Widgets.Layout;

/// <summary>
/// Shows a text beside the pointer, within the screen. Only one shows at a time: that of the window that opened last.
/// </summary>
public sealed class Tooltip : Component
{
    /// <summary>Units between the pointer and the tooltip.</summary>
    private const float Distance = 24;

    public Label? text;

    /// <summary>Grows with the text. The margin between them stays as it is at creation.</summary>
    public Widget? background;

    public float appearSpeed = 10;

    private static readonly List<Tooltip> _active = [];

    private float _shown;
    private bool _isOn;
    private int _extraWidth, _extraHeight;

    public static bool isVisible => _active.Exists(static tooltip => tooltip._isOn);

    public static void Show(string? message)
    {
        foreach (var tooltip in _active)
            tooltip.Set(tooltip == _active[^1] ? message : null);
    }

    public static void Hide() => Show(null);

    protected override void OnCreated()
    {
        if (text is not null && background is not null)
            (_extraWidth, _extraHeight) = (background.width - text.width, background.height - text.height);
        Fade();
    }

    protected override void OnEnabled() => _active.Add(this);

    protected override void OnDisabled()
    {
        _active.Remove(this);
        (_isOn, _shown) = (false, 0);
        Fade();
    }

    protected override void OnFrame()
    {
        var goal = _isOn ? 1 : 0;
        if (_shown == goal)
            return;
        _shown = Math.Clamp(_shown + (_isOn ? 1 : -1) * appearSpeed * RealTime.deltaTime, 0, 1);
        Fade();
    }

    private void Fade()
    {
        foreach (var component in Owner.Components)
        {
            if (component is WidgetRectangle rectangle)
                rectangle.alpha = _shown;
        }
    }

    private void Set(string? message)
    {
        _isOn = !string.IsNullOrEmpty(message);
        if (!_isOn || text is null)
            return;
        text.text = message!;
        var (width, height) = (text.width + _extraWidth, text.height + _extraHeight);
        if (background is not null)
            (background.width, background.height) = (width, height);
        var camera = EventCamera.current;
        if (camera is null || Transform.Parent is not { } parent)
            return;
        var pointer = parent.ToLocal(camera.ScreenToPlane(EventCamera.Map(Pointer.Position)));
        var edge = WidgetRoot.ScreenSize / 2;
        // Above the pointer and to its right, or else where there is room.
        var x = MathF.Min(pointer.X + Distance + width / 2f, edge.X - width / 2f);
        var y = pointer.Y + Distance + height / 2f;
        if (y + height / 2f > edge.Y)
            y = pointer.Y - Distance - height / 2f;
        Transform.LocalPosition = new(MathF.Round(x), MathF.Round(y), Transform.LocalPosition.Z);
    }
}

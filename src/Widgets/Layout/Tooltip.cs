using Zvk.Engine.Input;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;

namespace Zvk.Widgets.Layout;

/// <summary>The one tooltip of the interface. It is shown beside the pointer and stays within the screen.</summary>
public sealed class Tooltip : Component
{
    /// <summary>Units between the pointer and the tooltip.</summary>
    private const float Distance = 24;

    public Label? text;

    /// <summary>Grows with the text. The margin between them stays as it is at creation.</summary>
    public Widget? background;

    public float appearSpeed = 10;

    private static Tooltip? _current;

    private float _shown;
    private bool _isOn;
    private int _extraWidth, _extraHeight;

    public static bool isVisible => _current is { _isOn: true };

    public static void Show(string? message)
    {
        if (_current is { } tooltip)
            tooltip.Set(message);
    }

    public static void Hide() => Show(null);

    protected override void OnCreated()
    {
        _current = this;
        if (text is not null && background is not null)
            (_extraWidth, _extraHeight) = (background.width - text.width, background.height - text.height);
        Fade();
    }

    protected override void OnDisabled()
    {
        (_isOn, _shown) = (false, 0);
        Fade();
    }

    protected override void OnDestroyed()
    {
        if (_current == this)
            _current = null;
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

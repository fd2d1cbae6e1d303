using Zvk.Engine.Input;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;

namespace Zvk.Widgets.Layout;

/// <summary>One card for the whole interface that explains what the pointer rests on. It keeps within the screen.</summary>
public sealed class Tooltip : Component
{
    /// <summary>Units between the pointer and the card.</summary>
    private const float Distance = 24;

    public Label? text;

    /// <summary>Grows with the text; its border is what it is larger now.</summary>
    public Widget? background;

    public float appearSpeed = 10;

    private static Tooltip? _current;

    private float _shown;
    private bool _on;
    private int _extraWidth, _extraHeight;

    public static bool isVisible => _current is { _on: true };

    public static void Show(string? message)
    {
        if (_current is { } card)
            card.Set(message);
    }

    public static void Hide() => Show(null);

    protected override void OnCreated()
    {
        _current = this;
        if (text is not null && background is not null)
            (_extraWidth, _extraHeight) = (background.width - text.width, background.height - text.height);
        Fade();
    }

    protected override void OnDestroyed()
    {
        if (_current == this)
            _current = null;
    }

    protected override void OnFrame()
    {
        var goal = _on ? 1 : 0;
        if (_shown == goal)
            return;
        _shown = Math.Clamp(_shown + (_on ? 1 : -1) * appearSpeed * RealTime.deltaTime, 0, 1);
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
        _on = !string.IsNullOrEmpty(message);
        if (!_on || text is null)
            return;
        text.text = message!;
        var (width, height) = (text.width + _extraWidth, text.height + _extraHeight);
        if (background is not null)
            (background.width, background.height) = (width, height);
        var camera = EventCamera.current;
        if (camera is null || Transform.Parent is not { } parent)
            return;
        var place = parent.ToLocal(camera.ScreenToPlane(EventCamera.Map(Pointer.Position)));
        var edge = WidgetRoot.ScreenSize / 2;
        // To the right of the pointer and above it, or where there is room.
        var x = MathF.Min(place.X + Distance + width / 2f, edge.X - width / 2f);
        var y = place.Y + Distance + height / 2f;
        if (y + height / 2f > edge.Y)
            y = place.Y - Distance - height / 2f;
        Transform.LocalPosition = new(MathF.Round(x), MathF.Round(y), Transform.LocalPosition.Z);
    }
}

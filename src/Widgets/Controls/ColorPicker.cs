using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Controls;

/// <summary>Fills the texture widget on its object with all colours, and takes the one that is pressed.</summary>
public sealed class ColorPicker : Component
{
    private const int Size = 64;

    /// <summary>A mark that moves to the chosen colour.</summary>
    public Widget? selectionWidget;

    public CallbackList onChange = new();

    private static Texture? _palette;
    private Color _value = Color.White;

    [Momentary]
    public Color value
    {
        get => _value;
        set
        {
            if (_value == value)
                return;
            _value = value;
            onChange.Run();
        }
    }

    /// <summary>From left to right round the colours; from white at the top through the full colour to black.</summary>
    public static Color Sample(float x, float y)
    {
        var hue = Math.Clamp(x, 0, 1) * 6;
        var full = new Color(Channel(hue), Channel(hue + 4), Channel(hue + 2));
        return y > 0.5f ? Color.Lerp(full, Color.White, y * 2 - 1) : Color.Lerp(Color.Black, full, y * 2);
    }

    public void OnPress(bool down)
    {
        if (down)
            Take();
    }

    public void OnDrag(Vector2 way) => Take();

    protected override void OnStart() => Get<TextureWidget>()?.mainTexture = _palette ??= Paint();

    private static float Channel(float hue) => Math.Clamp(MathF.Abs(hue % 6 - 3) - 1, 0, 1);

    private static Texture Paint()
    {
        var palette = new Texture(Size, Size, "Palette");
        for (var y = 0; y < Size; y++)
        {
            for (var x = 0; x < Size; x++)
                palette.Picture![x, y] = Sample(x / (Size - 1f), y / (Size - 1f));
        }
        return palette;
    }

    private void Take()
    {
        if (Get<Widget>() is not { } widget)
            return;
        var (box, place) = (widget.Box, Transform.ToLocal(EventCamera.pointerPosition));
        place = new(Math.Clamp(place.X, box.X, box.Right), Math.Clamp(place.Y, box.Y, box.Top), 0);
        if (selectionWidget.IsAlive())
            selectionWidget.Transform.Position = Transform.ToWorld(place);
        value = Sample((place.X - box.X) / box.Width, (place.Y - box.Y) / box.Height);
    }
}

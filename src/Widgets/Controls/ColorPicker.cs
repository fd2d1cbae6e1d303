using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Controls;

/// <summary>Fills the texture widget on its object with a palette, from which the player picks a colour by pressing or dragging.</summary>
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

    /// <summary>
    /// The colour of the palette at a point from (0, 0) lower left to (1, 1): the hue changes from left to right, the brightness from black
    /// at the bottom to white at the top.
    /// </summary>
    public static Color Sample(float x, float y)
    {
        var hue = Math.Clamp(x, 0, 1) * 6;
        var full = new Color(Channel(hue), Channel(hue + 4), Channel(hue + 2));
        return y > 0.5f ? Color.Lerp(full, Color.White, y * 2 - 1) : Color.Lerp(Color.Black, full, y * 2);
    }

    public void OnPress(bool down)
    {
        if (down)
            Pick();
    }

    public void OnDrag(Vector2 delta) => Pick();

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

    private void Pick()
    {
        if (Get<Widget>() is not { } widget)
            return;
        var (box, point) = (widget.Box, Transform.ToLocal(EventCamera.pointerPosition));
        point = new(Math.Clamp(point.X, box.X, box.Right), Math.Clamp(point.Y, box.Y, box.Top), 0);
        if (selectionWidget.IsAlive())
            selectionWidget.Transform.Position = Transform.ToWorld(point);
        value = Sample((point.X - box.X) / box.Width, (point.Y - box.Y) / box.Height);
    }
}

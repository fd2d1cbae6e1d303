using System.Numerics;
using Zvk.Engine.Platform;
using Zvk.Widgets.Events;

namespace Zvk.Widgets;

/// <summary>
/// The top of all windows. Its scale makes the interface 2 world units high, whatever its height in units of its own.
/// </summary>
public sealed class WidgetRoot : Component
{
    private static WidgetRoot? _current;
    private static (int Width, int Height) _seen;

    /// <summary>Told each frame on which the window has another size in pixels than before.</summary>
    public static event Action? ScreenResized;

    /// <summary>How wide the device's notch is in units of the interface; the game sets it at start.</summary>
    public static Func<int>? NotchWidth { get; set; }

    /// <summary>What to keep clear at each side of the screen.</summary>
    public static int LeftNotchWidth { get; set; }

    public static int RightNotchWidth { get; set; }

    /// <summary>The interface's height in units; its width follows from the shape of the picture.</summary>
    public int manualHeight
    {
        get;
        set
        {
            field = Math.Max(Widget.MinimumSize, value);
            if (IsActive)
                Fit();
        }
    } = 1080;

    /// <summary>The picture that the interface is drawn into, in its own units.</summary>
    internal static Vector2 ScreenSize
    {
        get
        {
            var height = _current?.manualHeight ?? 1080;
            var (wide, high) = PictureSize;
            return new(MathF.Ceiling(height * (float)wide / high), height);
        }
    }

    /// <summary>Real pixels that a unit takes: texts are drawn for it.</summary>
    internal static float PixelsPerUnit => PictureSize.Height / (float)(_current?.manualHeight ?? 1080);

    /// <summary>The nearest place where a pixel of the picture begins: glyphs are sharp only there.</summary>
    internal static Vector3 ToPixel(Vector3 place)
    {
        var (wide, high) = PictureSize;
        var pixel = 2f / high;
        return new((MathF.Round(place.X / pixel + wide / 2f) - wide / 2f) * pixel, (MathF.Round(place.Y / pixel + high / 2f) - high / 2f) * pixel, place.Z);
    }

    private static (int Width, int Height) PictureSize =>
        EventCamera.current?.camera is { } camera ? (camera.PixelWidth, camera.PixelHeight) : (Screen.Width, Screen.Height);

    /// <summary>Takes the notch of the device over, for both sides.</summary>
    public static void UpdateOffset() => LeftNotchWidth = RightNotchWidth = NotchWidth?.Invoke() ?? 0;

    protected override void OnEnabled()
    {
        _current = this;
        Fit();
    }

    protected override void OnDisabled()
    {
        if (_current == this)
            _current = null;
    }

    protected override void OnFrame()
    {
        var size = (Screen.Width, Screen.Height);
        if (_seen == size)
            return;
        var first = _seen == default;
        _seen = size;
        if (!first)
            ScreenResized?.Invoke();
    }

    private void Fit() => Transform.LocalScale = new(2f / manualHeight);
}

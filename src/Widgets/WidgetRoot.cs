using System.Numerics;
using Zvk.Engine.Platform;
using Zvk.Widgets.Events;

namespace Zvk.Widgets;

/// <summary>
/// The root of all windows. It scales the interface to a height of 2 world units, whatever its height in its own units is.
/// </summary>
public sealed class WidgetRoot : Component
{
    private static WidgetRoot? _current;
    private static (int Width, int Height) _lastSize;

    /// <summary>Raised when the size of the window in pixels has changed.</summary>
    public static event Action? ScreenResized;

    /// <summary>How wide the device's notch is in units of the interface; the game sets it at start.</summary>
    public static Func<int>? NotchWidth { get; set; }

    /// <summary>Units to keep free at each side of the screen.</summary>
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

    /// <summary>The size of the picture that the interface is drawn into, in units of the interface.</summary>
    internal static Vector2 ScreenSize
    {
        get
        {
            var height = _current?.manualHeight ?? 1080;
            var (wide, high) = PictureSize;
            return new(MathF.Ceiling(height * (float)wide / high), height);
        }
    }

    /// <summary>Pixels of the screen for each unit. Glyphs are rendered for it.</summary>
    internal static float PixelsPerUnit => PictureSize.Height / (float)(_current?.manualHeight ?? 1080);

    /// <summary>The nearest corner of a pixel: glyphs are sharp only there.</summary>
    internal static Vector3 ToPixel(Vector3 position)
    {
        var (wide, high) = PictureSize;
        var pixel = 2f / high;
        return new((MathF.Round(position.X / pixel + wide / 2f) - wide / 2f) * pixel, (MathF.Round(position.Y / pixel + high / 2f) - high / 2f) * pixel, position.Z);
    }

    private static (int Width, int Height) PictureSize =>
        EventCamera.current?.camera is { } camera ? (camera.PixelWidth, camera.PixelHeight) : (Screen.Width, Screen.Height);

    /// <summary>Sets both widths to that of the device's notch.</summary>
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
        if (_lastSize == size)
            return;
        var first = _lastSize == default;
        _lastSize = size;
        if (!first)
            ScreenResized?.Invoke();
    }

    private void Fit() => Transform.LocalScale = new(2f / manualHeight);
}

namespace Zvk.Engine.Platform;

/// <summary>The size of the window's picture in physical pixels, also on high-density displays. The window updates it.</summary>
public static class Screen
{
    public static int Width { get; private set; } = 1280;
    public static int Height { get; private set; } = 720;

    /// <summary>Whether the display stays on while there is no input.</summary>
    public static bool KeepAwake { get; set; }

    public static event Action? Resized;

    public static void Resize(int width, int height)
    {
        if ((width, height) == (Width, Height) || width <= 0 || height <= 0)
            return;
        (Width, Height) = (width, height);
        Resized?.Invoke();
    }
}

namespace Zvk.Engine.Platform;

/// <summary>The window's picture in real pixels, also on dense displays. The window keeps it true.</summary>
public static class Screen
{
    public static int Width { get; private set; } = 1280;
    public static int Height { get; private set; } = 720;

    /// <summary>Keeps the display from going dark while nobody touches anything.</summary>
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

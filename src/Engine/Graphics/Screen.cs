namespace Zvk.Engine.Graphics;

/// <summary>What the player sees: the window's size in real pixels.</summary>
public static class Screen
{
    /// <summary>What counts as the screen while there is no window.</summary>
    private const int UsualWidth = 1280;
    private const int UsualHeight = 720;

    public static int Width => Window.Current?.Width ?? UsualWidth;
    public static int Height => Window.Current?.Height ?? UsualHeight;
}

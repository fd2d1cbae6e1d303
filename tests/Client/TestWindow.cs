using Zvk.Engine.Graphics;

namespace Zvk.Tests.Client;

/// <summary>The one window of the test process, which each drawing test takes over and leaves again.</summary>
public static class TestWindow
{
    private static Window? _window;

    public static Window Take()
    {
        if (_window is null)
            _window = new Window("Tests", 1280, 720, offscreen: true);
        else
            _window.TakeOver();
        return _window;
    }
}

using static SDL.SDL3;

namespace Zvk.Engine.Platform;

/// <summary>Copied text, shared with other programs once a window is open.</summary>
public static class Clipboard
{
    private static string _text = "";

    public static string Text
    {
        get => HasWindow ? SDL_GetClipboardText() ?? "" : _text;
        set
        {
            _text = value;
            if (HasWindow)
                SDL_SetClipboardText(value);
        }
    }

    private static bool HasWindow => SDL_WasInit(SDL.SDL_InitFlags.SDL_INIT_VIDEO) != 0;
}

using System.Runtime.InteropServices;
using SDL;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using static SDL.SDL3;

namespace Zvk.Engine.Graphics;

/// <summary>
/// The game's window and its OpenGL context. Only the thread that made it, or took it over, can draw.
/// An offscreen window needs no display.
/// </summary>
public sealed unsafe class Window : IDisposable
{
    private static SDL_GLContextState* _context;

    private readonly SDL_Window* _window;

    /// <summary>The connection to a Wayland desktop; 0 on all others.</summary>
    private readonly nint _wayland;
    private RenderTexture? _backBuffer;

    /// <param name="first">The colour of the first frame, which is shown before anything else is initialised.</param>
    public Window(string title, int width, int height, bool offscreen = false, Color first = default)
    {
        IsOffscreen = offscreen;
        _window = Open(title, width, height, offscreen ? "offscreen" : null, 0);
        if (_window is null && offscreen && !OperatingSystem.IsLinux())
        {
            // The offscreen driver needs EGL, which Windows and macOS lack: a hidden window is used there.
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
            _window = Open(title, width, height, null, SDL_WindowFlags.SDL_WINDOW_HIDDEN);
        }
        if (_window is null)
            throw new PlatformNotSupportedException(SDL_GetError());
        _wayland = SDL_GetPointerProperty(SDL_GetWindowProperties(_window), SDL_PROP_WINDOW_WAYLAND_DISPLAY_POINTER, 0);
        TakeOver();
        ShowFirstFrame(first);
        Current = this;
        ReadSize();
    }

    /// <summary>The one window of this process, or null before it opens.</summary>
    public static Window? Current { get; private set; }

    /// <summary>Whether a thread can draw into a window now.</summary>
    internal static bool IsDrawing { get; private set; }

    /// <summary>
    /// Whether <see cref="Gpu"/> is initialised. The first frame is drawn without it, which saves loading all of OpenGL before.
    /// </summary>
    internal static bool IsGpuReady { private get; set; }

    public bool IsOffscreen { get; }

    /// <summary>In physical pixels, whatever the scale of the desktop.</summary>
    public int Width { get; private set; }

    public int Height { get; private set; }

    /// <summary>Whether the system says that nothing of the window can be seen. Wayland doesn't tell minimised windows from other hidden ones.</summary>
    public bool IsHidden => (SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_OCCLUDED) != 0;

    /// <summary>The window of SDL, to which keyboard focus, text input and cursors belong.</summary>
    public SDL_Window* Handle => _window;

    /// <summary>Shows a message box of the system that says why the game can't start, and waits until it is closed.</summary>
    public static void Complain(string title, string message) =>
        // Under X11, lines are as long as they are, and may be wider than the screen. So each sentence gets its own.
        SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, message.Replace(". ", ".\n"), null);

    /// <summary>
    /// Lets each swap wait for this many refreshes of the display; 0 for none. False when the display doesn't support it: the frame limiter must
    /// then keep the pace.
    /// </summary>
    public bool TrySetVerticalSync(int refreshes) => SDL_GL_SetSwapInterval(refreshes);

    /// <summary>The display's refreshes per second; 0 when it has no fixed rate.</summary>
    public float RefreshRate
    {
        get
        {
            var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(_window));
            return mode is null ? 0 : mode->refresh_rate;
        }
    }

    public void Resize(int width, int height)
    {
        var density = SDL_GetWindowPixelDensity(_window);
        SDL_SetWindowSize(_window, (int)MathF.Round(width / density), (int)MathF.Round(height / density));
        SDL_SyncWindow(_window);
        ReadSize();
    }

    /// <summary>Reads the window's size from the system. Call it for each event that says it has changed.</summary>
    public void ReadSize()
    {
        int width, height;
        SDL_GetWindowSizeInPixels(_window, &width, &height);
        if (width == Width && height == Height || width <= 0 || height <= 0)
            return;
        Width = width;
        Height = height;
        _backBuffer?.Destroy();
        _backBuffer = null;
        Screen.Resize(width, height);
    }

    /// <summary>
    /// What cameras without a target texture draw into; null for the window itself. Offscreen it is a texture, since the window's own
    /// buffer keeps its first size there.
    /// </summary>
    internal RenderTexture? BackBuffer => IsOffscreen ? _backBuffer ??= new RenderTexture(Width, Height) { Name = "Window" } : null;

    public void Swap()
    {
        Gpu.EndFrame();
        // When the player logs out, the desktop can end before the game, and SDL would wait for it for ever.
        if (_wayland == 0 || WaylandError(_wayland) == 0)
            SDL_GL_SwapWindow(_window);
    }

    /// <summary>The picture that the next swap will show.</summary>
    public Picture Capture() => Gpu.Read(null, 0, 0, Width, Height);

    /// <summary>
    /// Lets the calling thread draw, and adds drawing and swapping to each frame. The thread that drew before must have called
    /// <see cref="Leave"/>.
    /// </summary>
    public void TakeOver()
    {
        if (!SDL_GL_MakeCurrent(_window, _context))
            throw new InvalidOperationException($"This thread can't draw: {SDL_GetError()}");
        IsDrawing = true;
        if (IsGpuReady)
            Gpu.Forget();
        GameLoop.Draw.Add(Camera.RenderAll);
        GameLoop.Present.Add(Swap);
    }

    /// <summary>Stops drawing until a thread takes over again; the game's frames go on without pictures.</summary>
    public void Leave()
    {
        IsDrawing = false;
        GameLoop.Draw.Remove(Camera.RenderAll);
        GameLoop.Present.Remove(Swap);
        SDL_GL_MakeCurrent(_window, null);
    }

    public void Dispose()
    {
        _backBuffer?.Destroy();
        Leave();
        SDL_DestroyWindow(_window);
        if (Current == this)
            Current = null;
    }

    [DllImport("libwayland-client.so.0", EntryPoint = "wl_display_get_error")]
    private static extern int WaylandError(nint display);

    private void ShowFirstFrame(Color color)
    {
        const uint ColorBuffer = 0x4000;
        var clearColor = (delegate* unmanaged<float, float, float, float, void>)SDL_GL_GetProcAddress("glClearColor"u8);
        var clear = (delegate* unmanaged<uint, void>)SDL_GL_GetProcAddress("glClear"u8);
        clearColor(color.R, color.G, color.B, 1);
        clear(ColorBuffer);
        SDL_GL_SwapWindow(_window);
    }

    /// <summary>A window with its context; null with SDL's error when there is no display or no OpenGL 3.3.</summary>
    private static SDL_Window* Open(string title, int width, int height, string? driver, SDL_WindowFlags extraFlags)
    {
        if (driver is not null) // An ordinary hint would be overridden by the environment.
            SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, driver, SDL_HintPriority.SDL_HINT_OVERRIDE);
        else
            SDL_ResetHint(SDL_HINT_VIDEO_DRIVER);
        if (driver is null && OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") is null)
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11"u8); // Otherwise the Wayland library prints messages of its own if there is no display.
        // The system's volume control shows this name, and on a Mac the menu.
        SDL_SetAppMetadata(title, null, null);
        // Text fields show what an input method is composing. Otherwise it would open a window of its own for that.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_VIDEO) == 0 && !SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            return null;

        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        // Offscreen only the first frame's colour is drawn into the window's own buffer.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, driver is null ? 24 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_ALPHA_SIZE, 0);
        var flags = SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY | extraFlags;
        // Loaded once more than the windows do: otherwise the last one to close would unload OpenGL, and with it the context.
        if (_context is null)
            SDL_GL_LoadLibrary((byte*)null);
        var window = SDL_CreateWindow(title, width, height, flags);
        if (window is null)
            return null;
        // One context for the life of the process: textures and shaders outlast the window they were made for.
        if (_context is null)
            _context = SDL_GL_CreateContext(window);
        if (_context is not null)
            return window;
        SDL_DestroyWindow(window);
        return null;
    }
}

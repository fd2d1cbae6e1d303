using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Filters;
using Zvk.Client.Ui.Hud;
using Zvk.Client.Ui.Lists;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Scene;

// The render textures that cameras draw into, by key. The game itself is in the one with the key "". The render camera shows it on the
// screen, with bars around it if the screen has another aspect ratio.
public sealed partial class GameGlobal
{
    private const string MainKey = "";

    /// <summary>Height in world units at which the render camera sees the game's picture, whatever its resolution.</summary>
    private const int PictureHeight = 720;

    /// <summary>Seconds that the window must keep its size before the render textures are resized.</summary>
    private const float ResizeDelay = 0.3f;

    private readonly Dictionary<string, RTContext> _pictures = [];
    private readonly Dictionary<Type, (EffectBase Effect, RenderTexture Picture)> _filtered = [];
    private SceneObject? _renderCamera;
    private MeshRenderer? _screen;
    private int _wantedHeight;
    private Routine? _resize;

    /// <summary>Whether the game's picture is on the screen.</summary>
    public bool IsShown => g_EditMode || _renderCamera is { IsDestroyed: false, ActiveInHierarchy: true } && RenderTexture is not null;

    /// <summary>The render texture with the game's picture; null until a camera draws into it.</summary>
    public RenderTexture? RenderTexture => GetRenderTextureContext()?.m_rt;

    public RTContext? GetRenderTextureContext(string key = MainKey) => _pictures.GetValueOrDefault(key);

    public RTContext AcquireRenderTextureContext(string key = MainKey)
    {
        if (!_pictures.TryGetValue(key, out var context))
            _pictures[key] = context = new();
        if (context.m_rt is null)
        {
            context.m_rt = MakePicture(key);
            ShowPicture();
        }
        return context;
    }

    /// <summary>Lets the camera draw into the render texture with that key, which is created if it is missing.</summary>
    public RenderTexture? AssignCameraRenderTexture(Camera? camera, string key = MainKey)
    {
        if (g_EditMode || !camera.IsAlive())
            return null;
        var context = AcquireRenderTextureContext(key);
        context.AssignCamera(camera);
        return context.m_rt;
    }

    public void UnassignCameraRenderTexture(Camera? camera, string key = MainKey)
    {
        if (!g_EditMode && camera.IsAlive())
            GetRenderTextureContext(key)?.UnassignCamera(camera);
    }

    /// <summary>Shows or hides the game's picture on the screen.</summary>
    public void SetCameraActive(bool active)
    {
        if (_renderCamera.IsAlive())
            _renderCamera.Active = active;
    }

    /// <summary>Draws all render textures now, the cameras of lowest depth first.</summary>
    public void ForceRender()
    {
        var active = RenderTexture.Active;
        try
        {
            foreach (var camera in _pictures.Values.SelectMany(context => context.m_associatedCameras)
                .Where(camera => camera.IsAlive() && camera.IsActive).OrderBy(camera => camera.Depth))
            {
                RenderTexture.Active = camera.TargetTexture;
                camera.Render();
            }
        }
        finally
        {
            RenderTexture.Active = active;
        }
    }

    /// <summary>
    /// Draws the game's picture through the filter of that class that lies below the render camera. Null without such a filter.
    /// </summary>
    public RenderTexture? UpdateGlobalTexture(Type filterType, bool force = false)
    {
        if (RenderTexture is not { } source)
            return null;
        if (!_filtered.TryGetValue(filterType, out var filtered))
        {
            if (_renderCamera?.GetAllBelow<EffectBase>(includeInactive: true).Find(filterType.IsInstanceOfType) is not { } effect)
                return null;
            _filtered[filterType] = filtered = (effect, effect.DownSample(source, copy: false));
        }
        var (filter, picture) = filtered;
        if (filter.IsAlive())
        {
            var temporary = RenderTexture.Acquire(picture.Width, picture.Height, 0, picture.Format);
            filter.DoRenderImage(source, temporary);
            RenderTexture.Copy(temporary, picture);
            RenderTexture.Release(temporary);
        }
        return picture;
    }

    /// <summary>The texture that <see cref="UpdateGlobalTexture"/> last returned for the class of a filter.</summary>
    public RenderTexture? GetGlobalTexture(Type filterType) => _filtered.TryGetValue(filterType, out var filtered) ? filtered.Picture : null;

    /// <summary>Sets the height of all render textures in pixels, at most to that of the screen.</summary>
    public void SetRenderTextureResolution(int height)
    {
        if (g_EditMode)
            return;
        _wantedHeight = height;
        if (_renderCamera is null)
            MakeRenderCamera();
        height = Math.Min(Screen.Height, height);
        var width = (int)(UIBaseProcess.AdaptedAspect * height);
        if (_screen?.Material.MainTexture is not null && (width, height) == (UIBaseProcess.AdaptedWidth, UIBaseProcess.AdaptedHeight))
            return;
        (UIBaseProcess.AdaptedWidth, UIBaseProcess.AdaptedHeight) = (width, height);
        RemakePictures();
        if (_screen is not null)
            _screen.Transform.LocalScale = new(PictureWidth, PictureHeight, 1);
        FitScreen();
    }

    /// <summary>Destroys the render textures that no camera draws into any more.</summary>
    public void ReleaseUnusedRenderTexture()
    {
        foreach (var (key, context) in _pictures.ToArray())
        {
            if (context.HasCameras)
                continue;
            _pictures.Remove(key);
            context.m_rt?.Destroy();
        }
        ShowPicture();
    }

    private static int PictureWidth => (int)MathF.Ceiling(UIBaseProcess.AdaptedAspect * PictureHeight);

    private static RenderTexture MakePicture(string key) => new(UIBaseProcess.AdaptedWidth, UIBaseProcess.AdaptedHeight)
    {
        Name = key == MainKey ? "__global" : key,
    };

    private void MakeRenderCamera()
    {
        GameDefine.g_EnableRenderTexture = true;
        // Far above the world, where no other camera looks.
        _renderCamera = ResourceManager.CreateFromResource("Global/CameraRender", new(0, 2000, 0), System.Numerics.Quaternion.Identity);
        if (_renderCamera is null)
            return;
        _renderCamera.SurvivesSceneLoads = true;
        _screen = _renderCamera.Child("Screen")?.Get<MeshRenderer>();
    }

    private void ShowPicture()
    {
        if (_screen is null)
            return;
        _screen.Enabled = RenderTexture is not null;
        _screen.Material.MainTexture = RenderTexture;
    }

    private void RemakePictures()
    {
        foreach (var (key, context) in _pictures)
        {
            context.m_rt?.Destroy();
            context.m_rt = context.HasCameras ? MakePicture(key) : null;
            foreach (var camera in context.m_associatedCameras)
                camera.TargetTexture = context.m_rt;
        }
        ShowPicture();
        foreach (var (_, picture) in _filtered.Values)
            picture.Destroy();
        _filtered.Clear();
    }

    private void OnScreenResized()
    {
        FitScreen();
        // The render textures follow the window, but not for every pixel while somebody drags its edge.
        StopRoutine(_resize);
        if (_renderCamera is not null)
            _resize = DelayInvokeInSeconds(ResizeDelay, ResizePictures);
    }

    private void ResizePictures()
    {
        InitResolution();
        SetRenderTextureResolution(_wantedHeight);
        if (UIBaseProcess.Instance?.Owner is not { } windows)
            return;
        foreach (var size in windows.GetAllBelow<UIWindowSize>(includeInactive: true))
            size.ScreenSizeChanged();
        foreach (var blur in windows.GetAllBelow<UIBlur>(includeInactive: true))
            blur.ScreenSizeChanged();
        foreach (var list in windows.GetAllBelow<UIScrollViewAdapter>(includeInactive: true))
            list.ScreenSizeChanged();
        foreach (var comments in windows.GetAllBelow<UIDanmuku>(includeInactive: true))
            comments.ScreenSizeChanged();
    }

    /// <summary>Fits the whole picture into the screen and puts the bars around it.</summary>
    private void FitScreen()
    {
        if (!_renderCamera.IsAlive() || _screen is null)
            return;
        var aspect = (float)Screen.Width / Screen.Height;
        var size = _screen.Transform.LocalScale;
        if (_renderCamera.Get<Camera>() is { } camera)
            camera.OrthographicSize = (aspect < UIBaseProcess.AdaptedAspect ? size.X / aspect : size.Y) / 2;
        PlaceSideBar("Frame_L", -1);
        PlaceSideBar("Frame_R", 1);
        foreach (var name in (ReadOnlySpan<string>)["Frame_U", "Frame_D"])
        {
            if (_renderCamera.Child(name)?.Transform is { } bar)
                bar.LocalScale = bar.LocalScale with { X = PictureWidth };
        }
    }

    // The side bars are rotated by 90 degrees: their local height is their width on the screen.
    private void PlaceSideBar(string name, int side)
    {
        if (_renderCamera?.Child(name)?.Transform is { } bar)
            bar.LocalPosition = bar.LocalPosition with { X = side * (PictureWidth / 2 + bar.LocalScale.Y / 2) };
    }

    /// <summary>A render texture and the cameras that draw into it.</summary>
    public sealed class RTContext
    {
        /// <summary>Null when the size has changed while no camera drew into it.</summary>
        public RenderTexture? m_rt;

        public readonly List<Camera> m_associatedCameras = [];

        internal bool HasCameras
        {
            get
            {
                m_associatedCameras.RemoveAll(static camera => camera.IsDestroyed);
                return m_associatedCameras.Count > 0;
            }
        }

        public void AssignCamera(Camera camera)
        {
            camera.TargetTexture = m_rt;
            m_associatedCameras.Add(camera);
        }

        public void UnassignCamera(Camera camera)
        {
            camera.TargetTexture = null;
            m_associatedCameras.RemoveAll(other => other == camera || other.IsDestroyed);
        }
    }
}

using System.Collections;
using System.Numerics;
using System.Text;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Sound;
using Zvk.Client.Core.Start;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;
using Zvk.Schema;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// The top of all windows: their cameras, the fade over the whole screen, and the reasons for which the player has to wait.
/// </summary>
public sealed class UIBaseProcess : SingletonBehaviour<UIBaseProcess>
{
    public const int DesignWidth = 1920;
    public const int DesignHeight = 1080;
    public const float DesignAspect = 16 / 9f;
    public const float MaxAspect = 20 / 9f;

    private const string LockPath = "LockInputFlags";

    /// <summary>The font size that most windows use.</summary>
    private const int CommonTextSize = 32;

    /// <summary>The picture's size in pixels.</summary>
    public static int AdaptedWidth { get; set; } = 1280;
    public static int AdaptedHeight { get; set; } = 720;

    /// <summary>Width over height of the picture, between 16:9 and 20:9 whatever the screen.</summary>
    public static float AdaptedAspect { get; set; } = DesignAspect;

    /// <summary>Covers the whole screen while it is active.</summary>
    public SceneObject? mGameFade;

    public EventCamera? mUICamera;
    public Camera? mCamera;

    /// <summary>Sees what lies over the interface, such as the ring under a finger.</summary>
    public Camera? mCameraOriginal;

    public TweenAlpha? m_fadeTween;

    /// <summary>Part of the cover: shows what stood before the player when a scene was left.</summary>
    public TextureWidget? m_heldPicture;

    private WidgetRoot? _root;
    private bool _started;

    /// <summary>Scripts set some as well.</summary>
    private int LockFlags => (int)DataBinding.ToNumber(GetData(LockPath));

    /// <summary>From <see cref="HoldPicture"/> on, until it begins to fade.</summary>
    public bool HoldsPicture => mGameFade is { IsDestroyed: false, Active: true } && m_heldPicture is { mainTexture: not null } && m_fadeTween is { Enabled: false };

    public Camera? GetCamera() => mCamera;
    public Camera? GetOriginalCamera() => mCameraOriginal;
    public EventCamera? GetUICamera() => mUICamera;

    /// <summary>Sets or clears one reason why input is locked. A flag, not a counter.</summary>
    public void SetLockFlag(LockInputFlag flag, bool locked)
    {
        var flags = LockFlags;
        SetData(LockPath, locked ? flags | (int)flag : flags & ~(int)flag);
    }

    /// <summary>True for any of the reasons given.</summary>
    public bool IsLockInput(LockInputFlag flag) => (LockFlags & (int)flag) != 0;

    public void SetFadeVisible(bool visible)
    {
        if (mGameFade.IsAlive())
            mGameFade.Active = visible;
        SetLockFlag(LockInputFlag.Fade, visible);
    }

    /// <summary>
    /// Keeps what the player sees before him, whatever happens behind it, until the next <see cref="FadeOut"/> lets the new
    /// picture through.
    /// </summary>
    public void HoldPicture()
    {
        EndFade();
        if (mGameFade is { Active: true } || !m_heldPicture.IsAlive() || !m_fadeTween.IsAlive() || GameGlobal.Instance?.RenderTexture is not { } picture)
        {
            SetFadeVisible(true);
            return;
        }
        // The light under the finger would stay lit in it.
        GameGlobal.Instance.HideClick();
        // What a window has put away in this frame doesn't belong in it either.
        Panel.UpdateAll();
        GameLoop.Redraw();
        var copy = new RenderTexture(picture.Width, picture.Height, depthBits: 0) { Name = "Held picture" };
        RenderTexture.Copy(picture, copy);
        m_heldPicture.mainTexture = copy;
        ShowHeldPicture(true);
        m_fadeTween.Enabled = false;
        m_fadeTween.value = 1;
        SetFadeVisible(true);
    }

    /// <summary>Covers the screen slowly.</summary>
    public void FadeIn(Action? action)
    {
        EndFade();
        LetPictureGo();
        SetFadeVisible(true);
        Fade(0, 1, action);
    }

    /// <summary>Uncovers the screen slowly; when there is no cover to take away, the action comes at once, unless one is forced.</summary>
    public void FadeOut(Action? action, bool force = false)
    {
        if (!force && (mGameFade is not { Active: true } || m_fadeTween is { Enabled: true }))
        {
            action?.Invoke();
            return;
        }
        EndFade();
        // A hidden cover plays nothing, so it would never call back.
        SetFadeVisible(true);
        Fade(1, 0, action, hides: true);
    }

    /// <summary>Covers or uncovers the screen at once; the action comes after the length of a fade.</summary>
    public void SetBlack(bool black, Action? action)
    {
        EndFade();
        LetPictureGo();
        SetFadeVisible(black);
        // A hidden cover plays nothing, so it can't call back.
        Fade(1, 1, black ? action : null);
        if (!black && action is not null)
            DelayInvokeInSeconds(m_fadeTween.Alive()?.duration ?? 0, action);
    }

    public void SetMultiTouch(bool val)
    {
        if (mUICamera.IsAlive())
            mUICamera.allowMultiTouch = val;
    }

    public void SwitchUICameraProjection(bool orthographic)
    {
        if (mCamera.IsAlive())
            mCamera.Orthographic = orthographic;
    }

    /// <summary>Without the game's own picture, a narrow screen keeps the whole width by showing more above and below.</summary>
    public void ScreenSizeChanged()
    {
        if (!_started || !_root.IsAlive())
            return;
        var aspect = (float)Screen.Width / Screen.Height;
        _root.manualHeight = aspect < DesignAspect && !GameDefine.g_EnableRenderTexture ? (int)(DesignWidth / aspect) : DesignHeight;
    }

    /// <summary>Where something of the interface shows in the whole screen, from (0, 0) to (1, 1), and how large a texture appears there.</summary>
    public void TransUIPointAndSize(Transform input, float texSize, ref Vector2 point, ref Vector2 size)
    {
        var seen = mCamera!.WorldToScreen(input.Position);
        var screen = new Vector2(Screen.Width, Screen.Height);
        point = new Vector2(seen.X, seen.Y) / screen;
        size = new(screen.Y / _root!.manualHeight * texSize);
        if (!GameDefine.g_EnableRenderTexture)
            return;
        // The picture fills the screen in one direction and leaves bars in the other.
        var shape = screen.X / screen.Y / AdaptedAspect;
        point = new(seen.X / AdaptedWidth, seen.Y / AdaptedHeight);
        if (shape <= 1)
        {
            size *= shape;
            point.Y = shape * point.Y + (1 - shape) * 0.5f;
        }
        else
        {
            point.X = point.X / shape + (1 - 1 / shape) * 0.5f;
        }
    }

    /// <summary>The place of the interface under which a point of the scene is seen.</summary>
    public static Vector3 WorldToUI(Vector3 point)
    {
        if (Camera.Main is not { } scene || EventCamera.current?.camera is not { } camera)
            return default;
        var seen = scene.WorldToViewport(point);
        return EventCamera.ViewportToPlane(camera, new(seen.X, seen.Y));
    }

    /// <summary>Freezes the whole screen onto the object "Plane", after this frame has been drawn.</summary>
    public IEnumerator CaptureScreenAll() => Capture(null, Screen.Width, Screen.Height);

    /// <summary>Freezes the game's own picture onto the object "Plane", after this frame has been drawn.</summary>
    public IEnumerator CaptureScreenTexture() => Capture(GameGlobal.Instance?.RenderTexture, AdaptedWidth, AdaptedHeight);

    protected override void InitSingleton()
    {
        _root = Get<WidgetRoot>();
        PlaceCamera();
        if (GameGlobal.Instance is { } game)
        {
            game.AssignCameraRenderTexture(mCamera);
            game.AssignCameraRenderTexture(mCameraOriginal);
        }
        WidgetRoot.ScreenResized += ScreenSizeChanged;
        if (GameGlobal.g_EditMode)
        {
            if (mGameFade.IsAlive())
                mGameFade.Active = false;
            return;
        }
        WarmUpFont();
    }

    protected override void DestroySingleton()
    {
        WidgetRoot.ScreenResized -= ScreenSizeChanged;
        LetPictureGo();
    }

    protected override void OnStart()
    {
        _started = true;
        ScreenSizeChanged();
    }

    /// <summary>Answers what widgets ask the game for. Before the first template with widgets is read.</summary>
    internal static void ConnectWidgets()
    {
        WidgetRoot.NotchWidth = static () => (int)(GameGlobal.GetDeviceNotch()?.NotchWidth ?? 0);
        Localize.Source = static key => LocaleManager.Instance?.GetString(key) ?? key;
        SavedOption.Read = static key => ConfigDataManager.Instance?.Preferences?.Get<string>(OptionName(key));
        SavedOption.Write = SaveOption;
        EventCamera.Listens = static place => UIWindowManager.Instance?.Listens(place) != false;
        PopupList.picked = static _ => SoundManager.Instance?.PlaySound($"Sound/{UIWindowHelp.c_SoundBtnClick}");
        EventCamera.PointerMap = static point =>
        {
            var shown = GameUtility.DeviceToUIPoint(new(point, 0));
            return new(shown.X, shown.Y);
        };
    }

    private static string OptionName(string key) => $"option_{key}";

    private static void SaveOption(string key, string option)
    {
        if (ConfigDataManager.Instance is not { Preferences: { } preferences } manager || preferences.Get<string>(OptionName(key)) == option)
            return;
        preferences.Set(OptionName(key), option);
        manager.SetPreferences?.Invoke(preferences);
    }

    /// <summary>At the distance from which a plane of the design's height fills a perspective picture exactly.</summary>
    private void PlaceCamera()
    {
        if (!mCamera.IsAlive())
            return;
        mCamera.Near = 0.1f;
        mCamera.Far = 100;
        mCamera.FieldOfView = 30;
        mCamera.Transform.LocalPosition = new(0, 0, -MathF.Floor(DesignHeight / 2f / MathF.Tan(mCamera.FieldOfView * MathF.PI / 360)));
    }

    /// <summary>The most common ideographs are drawn before the first text asks for them, a few in each frame.</summary>
    private static void WarmUpFont()
    {
        if (ResourceManager.Instance?.GetResourceByType<Font>("Dependencies/Font/DefaultFont") is not { } font)
            return;
        var common = new StringBuilder();
        for (var code = 0x4E00; code < 0x5600; code++)
            common.Append((char)code);
        font.RequestCharacters(common.ToString(), CommonTextSize * AdaptedHeight / (float)DesignHeight);
    }

    /// <summary>Whoever waits for the fade that another one replaces must not wait for ever: a change of scene hangs on it.</summary>
    private void EndFade()
    {
        if (m_fadeTween is not { OnEnd.entries.Length: > 0 })
            return;
        GameDebug.LogWarning("UI", "A fade begins before the last one has ended");
        m_fadeTween.OnEnd.Run();
    }

    private void Fade(float from, float to, Action? action, bool hides = false)
    {
        if (!m_fadeTween.IsAlive())
        {
            action?.Invoke();
            if (hides)
                SetFadeVisible(false);
            return;
        }
        if (action is not null)
            m_fadeTween.OnEnd.Add(action, oneShot: true);
        if (hides)
            m_fadeTween.OnEnd.Add(Uncover, oneShot: true);
        m_fadeTween.from = from;
        m_fadeTween.to = to;
        m_fadeTween.ResetToBeginning();
        m_fadeTween.Enabled = true;
    }

    /// <summary>Unless whoever waited for it has begun another fade.</summary>
    private void Uncover()
    {
        if (m_fadeTween is { Enabled: true })
            return;
        SetFadeVisible(false);
        LetPictureGo();
    }

    private void LetPictureGo()
    {
        if (m_heldPicture is not { IsDestroyed: false, mainTexture: { } picture } widget)
            return;
        ShowHeldPicture(false);
        widget.mainTexture = null;
        picture.Destroy();
    }

    /// <summary>In place of the dark cover: one picture passes straight into the next.</summary>
    private void ShowHeldPicture(bool shown)
    {
        m_heldPicture!.Owner.Active = shown;
        mGameFade!.Child("Cover")?.Active = !shown;
    }

    private static IEnumerator Capture(RenderTexture? source, int width, int height)
    {
        yield return EndOfFrame.Instance;
        if (World.Find("Plane") is not { } plane)
            yield break;
        plane.Transform.LocalScale = new((float)width / height, 1, 1);
        var picture = new Texture(width, height, "Screen");
        var active = RenderTexture.Active;
        RenderTexture.Active = source;
        picture.ReadPixels(0, 0, width, height);
        RenderTexture.Active = active;
        if (plane.Get<MeshRenderer>() is { } renderer)
            renderer.Material.MainTexture = picture;
    }
}

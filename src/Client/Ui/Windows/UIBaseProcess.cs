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
using Zvk.Client.Scene;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;
using Zvk.Schema;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Drag;
using Zvk.Widgets.Events;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// The parent of all windows. It owns their cameras, the fade over the whole screen, and the flags that lock the player's input.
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

    /// <summary>The size in pixels of the picture that cameras draw into, before it is scaled to the screen.</summary>
    public static int AdaptedWidth { get; set; } = 1280;
    public static int AdaptedHeight { get; set; } = 720;

    /// <summary>Width over height of that picture: always between 16:9 and 20:9.</summary>
    public static float AdaptedAspect { get; set; } = DesignAspect;

    /// <summary>Covers the whole screen while it is active.</summary>
    public SceneObject? mGameFade;

    public EventCamera? mUICamera;
    public Camera? mCamera;

    /// <summary>Draws what lies above the interface, such as the ring under a finger.</summary>
    public Camera? mCameraOriginal;

    public TweenAlpha? m_fadeTween;

    /// <summary>A child of <see cref="mGameFade"/>. Shows the last picture of the old scene while the next one loads.</summary>
    public TextureWidget? m_heldPicture;

    private WidgetRoot? _root;
    private bool _started;

    /// <summary>The reasons why input is locked now. They live in the data table because scripts set some of them.</summary>
    private int LockFlags => (int)DataBinding.ToNumber(GetData(LockPath));

    /// <summary>True from <see cref="HoldPicture"/> until the held picture begins to fade out.</summary>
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

    /// <summary>True if at least one of the given flags is set.</summary>
    public bool IsLockInput(LockInputFlag flag) => (LockFlags & (int)flag) != 0;

    public void SetFadeVisible(bool visible)
    {
        if (mGameFade.IsAlive())
            mGameFade.Active = visible;
        SetLockFlag(LockInputFlag.Fade, visible);
    }

    /// <summary>Freezes the picture on the screen, whatever happens behind it, until the next <see cref="FadeOut"/>.</summary>
    public void HoldPicture()
    {
        // A scene that is just fading in is held as it looks afterwards. While the tween runs, its callbacks wouldn't take the cover away.
        if (m_fadeTween.Alive() is { to: 0 } fadeOut)
            fadeOut.Enabled = false;
        m_fadeTween.Alive()?.OnEnd.Run();
        if (mGameFade is { Active: true } || !m_heldPicture.IsAlive() || !m_fadeTween.IsAlive() || GameGlobal.Instance?.RenderTexture is not { } picture)
        {
            SetFadeVisible(true);
            return;
        }
        // Otherwise the light under the finger would stay in the held picture.
        GameGlobal.Instance.HideClick();
        // Widgets that were hidden in this frame must not show in it either.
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

    /// <summary>Fades the screen to black, then calls back.</summary>
    public void FadeIn(Action? action)
    {
        EndFade();
        ReleaseHeldPicture();
        SetFadeVisible(true);
        Fade(0, 1, action);
    }

    /// <summary>
    /// Fades the cover out, then calls back. If nothing covers the screen, or another fade is still running, it only calls back
    /// at once, unless <paramref name="force"/> is set.
    /// </summary>
    public void FadeOut(Action? action, bool force = false)
    {
        if (!force && (mGameFade is not { Active: true } || m_fadeTween is { Enabled: true }))
        {
            action?.Invoke();
            return;
        }
        EndFade();
        // The tween runs only while the cover is active. Otherwise it would never call back.
        SetFadeVisible(true);
        Fade(1, 0, action, hides: true);
    }

    /// <summary>Covers or uncovers the screen at once, and calls back after the duration of a fade.</summary>
    public void SetBlack(bool black, Action? action)
    {
        EndFade();
        ReleaseHeldPicture();
        SetFadeVisible(black);
        // No tween runs on an inactive cover, so a delay calls back instead.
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

    /// <summary>
    /// Chooses how many units high the interface is. If cameras draw straight to a screen narrower than 16:9, it shows more above
    /// and below, so that the whole width fits.
    /// </summary>
    public void ScreenSizeChanged()
    {
        if (!_started || !_root.IsAlive())
            return;
        var aspect = (float)Screen.Width / Screen.Height;
        _root.manualHeight = aspect < DesignAspect && !GameDefine.g_EnableRenderTexture ? (int)(DesignWidth / aspect) : DesignHeight;
    }

    /// <summary>
    /// Finds where a widget appears on the whole screen, from (0, 0) to (1, 1), and how many pixels <paramref name="texSize"/>
    /// units cover there.
    /// </summary>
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

    /// <summary>The point of the interface that covers a point of the scene, as the player sees it.</summary>
    public static Vector3 WorldToUI(Vector3 point)
    {
        if (Camera.Main is not { } scene || EventCamera.current?.camera is not { } camera)
            return default;
        var seen = scene.WorldToViewport(point);
        return EventCamera.ViewportToPlane(camera, new(seen.X, seen.Y));
    }

    /// <summary>Copies the whole screen onto the object "Plane" once this frame has been drawn.</summary>
    public IEnumerator CaptureScreenAll() => Capture(null, Screen.Width, Screen.Height);

    /// <summary>Copies the game's picture, without the bars around it, onto the object "Plane" once this frame has been drawn.</summary>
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
        ReleaseHeldPicture();
    }

    protected override void OnStart()
    {
        _started = true;
        ScreenSizeChanged();
    }

    /// <summary>
    /// Fills the hooks through which the widget kit reaches the client. Called before the first template with widgets is read.
    /// </summary>
    internal static void ConnectWidgets()
    {
        WidgetRoot.NotchWidth = static () => (int)(GameGlobal.GetDeviceNotch()?.NotchWidth ?? 0);
        Localize.Source = static key => LocaleManager.Instance?.GetString(key) ?? key;
        SavedOption.Read = static key => ConfigDataManager.Instance?.Preferences?.Get<string>(OptionName(key));
        SavedOption.Write = SaveOption;
        EventCamera.Listens = static (place, isPressed) => UIWindowManager.Instance?.Listens(place, isPressed) != false;
        PopupList.picked = static _ => SoundManager.Instance?.PlaySound($"Sound/{UIWindowHelp.c_SoundBtnClick}");
        DragAndDropItem.Placed = UIWindowHelp.HandleObjectAttached;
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

    /// <summary>
    /// Puts the camera at the distance from which <see cref="DesignHeight"/> units exactly fill the height of its perspective
    /// picture.
    /// </summary>
    private void PlaceCamera()
    {
        if (!mCamera.IsAlive())
            return;
        mCamera.Near = 0.1f;
        mCamera.Far = 100;
        mCamera.FieldOfView = 30;
        mCamera.Transform.LocalPosition = new(0, 0, -MathF.Floor(DesignHeight / 2f / MathF.Tan(mCamera.FieldOfView * MathF.PI / 360)));
    }

    /// <summary>
    /// Requests the first 2,048 Chinese characters, in the order of their codes, before a text needs them. The font draws a few of them in
    /// each frame.
    /// </summary>
    private static void WarmUpFont()
    {
        if (ResourceManager.Instance?.GetResourceByType<Font>("Dependencies/Font/DefaultFont") is not { } font)
            return;
        var characters = new StringBuilder();
        for (var code = 0x4E00; code < 0x5600; code++)
            characters.Append((char)code);
        font.RequestCharacters(characters.ToString(), CommonTextSize * AdaptedHeight / (float)DesignHeight);
    }

    /// <summary>Calls the callbacks of a fade that is about to be replaced: a scene change may be waiting for them.</summary>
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

    /// <summary>Hides the cover after a fade-out, unless a callback of that fade has begun another one.</summary>
    private void Uncover()
    {
        if (m_fadeTween is { Enabled: true })
            return;
        SetFadeVisible(false);
        ReleaseHeldPicture();
    }

    private void ReleaseHeldPicture()
    {
        if (m_heldPicture is not { IsDestroyed: false, mainTexture: { } picture } widget)
            return;
        ShowHeldPicture(false);
        widget.mainTexture = null;
        picture.Destroy();
    }

    /// <summary>Switches between the held picture and the black cover.</summary>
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

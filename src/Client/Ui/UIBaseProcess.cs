using Zvk.Client.Core;
using Zvk.Schema;

namespace Zvk.Client.Ui;

/// <summary>Root of all that lies over the scene: fade, input locks, the size that interfaces are laid out for.</summary>
public sealed class UIBaseProcess : SingletonBehaviour<UIBaseProcess>
{
    private const string LockPath = "LockInputFlags";

    /// <summary>Width over height of the picture, between 16:9 and 20:9 whatever the screen.</summary>
    public static float AdaptedAspect { get; set; } = 16 / 9f;

    /// <summary>The picture's size in pixels.</summary>
    public static int AdaptedWidth { get; set; } = 1280;
    public static int AdaptedHeight { get; set; } = 720;

    /// <summary>Sets or clears one reason why input is locked. A flag, not a counter.</summary>
    public void SetLockFlag(LockInputFlag flag, bool locked)
    {
        var flags = GetDataAs<int>(LockPath);
        SetData(LockPath, locked ? flags | (int)flag : flags & ~(int)flag);
    }

    public void SetFadeVisible(bool visible) => SetLockFlag(LockInputFlag.Fade, visible);

    public void FadeIn(Action? then)
    {
        SetFadeVisible(true);
        then?.Invoke();
    }

    public void FadeOut(Action? then, bool force = false)
    {
        then?.Invoke();
        SetFadeVisible(false);
    }

    public void SetMultiTouch(bool on) { }
    public void ScreenSizeChanged() { }
    public void SwitchUICameraProjection(bool orthographic) { }
}

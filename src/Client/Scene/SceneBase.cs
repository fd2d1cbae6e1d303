using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Rest;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Scene;

/// <summary>
/// The component of a scene; its class has the scene's name. The first scene that is created starts the game. <see cref="Tick"/> and its
/// siblings are called once the start routine has ended, while no detailed load runs and the time doesn't stand still.
/// </summary>
public abstract partial class SceneBase<T> : SceneBaseImpl where T : SceneBase<T>
{
    /// <summary>Null before the scene is created and after it is destroyed.</summary>
    public static T? Instance { get; private set; }

    /// <summary>The number that stands for this platform on servers. It is the same whatever the game runs on.</summary>
    protected int CurrentGamePlatForm => 1;

    /// <summary>The versions of program and content in one: "1.2.3" and 45 make "1.2.3.45".</summary>
    protected string FullVersion => $"{AppVersion}.{PatchVersion}";
    protected string AppVersion => ResourceManager.Instance?.VersionInfo.AppVersion ?? "";
    protected int PatchVersion => ResourceManager.Instance?.VersionInfo.PatchVersion ?? 0;

    /// <summary>The number that the push server gave our connection; 0 without a connection.</summary>
    public int GetSessionId() => BrannockManager.Instance?.GetSessionId(WebSocketTag.PushService) ?? 0;

    public virtual void Enter() { }

    /// <summary>
    /// The first part of the start routine, in which most scenes open their main window. The windows that scripts have stored for the scene
    /// open afterwards.
    /// </summary>
    public virtual IEnumerator Init()
    {
        yield return null;
    }

    public virtual void Exit() { }

    public virtual void Tick(float delta) { }

    public virtual void LateTick(float delta) { }

    /// <summary>Called in each fixed step.</summary>
    public virtual void LogicTick(float delta) { }

    protected virtual void OnLoadingStart(string stageName) { }

    protected virtual void OnLoadingEnd() { }

    /// <summary>Loads the scene's data while the progress bar is shown.</summary>
    protected virtual IEnumerator OnDataComplete()
    {
        yield return null;
    }

    protected UILuaWindow? LoadWindow(string windowName) => UIWindowManager.Instance?.AcquireWindow(windowName, replaceTop: false);

    /// <summary>Opens a window. Ends when it is open, or with a warning when it can't be opened.</summary>
    protected IEnumerator LoadWindowAsync(string windowName)
    {
        if (string.IsNullOrWhiteSpace(windowName) || UIWindowManager.Instance is not { } windows)
            yield break;
        // Only the caller who began a load is called back: all others wait until it is no longer pending.
        var found = windows.IsPending(windowName);
        if (!found)
            windows.AcquireWindowAsync(windowName, _ => found = true, replaceTop: false);
        do
            yield return null;
        while (windows.IsPending(windowName));
        if (!found)
            GameDebug.LogWarning("UI", $"The scene waits no longer for the window \"{windowName}\": it can't be opened");
    }

    protected override void BaseCreated()
    {
        base.BaseCreated();
        Instance = (T)this;
        GameGlobal.InitGlobal();
        Enter();
        Listen(GameLoading.LoadingDetailStart, OnLoadingStart);
        Listen(GameLoading.LoadingDetailEnd, OnLoadingEnd);
        Listen(CloseBrowser, OnCloseBrowser);
        Listen(BrowserRefresh, OnBrowserRefresh);
        Listen(BrowserGoBack, OnBrowserGoBack);
        Listen(BrowserGoForward, OnBrowserGoForward);
        if (Owner.GetBelow<Camera>() is null)
            AddPlainCamera();
        foreach (var camera in Owner.GetAllBelow<Camera>())
            GameGlobal.Instance?.AssignCameraRenderTexture(camera);
        GameLoading.Instance?.SceneAwake(this);
    }

    protected override void BaseStart() => StartRoutine(Begin());

    protected override void BaseFrame()
    {
        if (Ticks && GameTime.deltaTime > 0)
            Tick(GameTime.deltaTime);
    }

    protected override void BaseLateFrame()
    {
        if (Ticks && GameTime.deltaTime > 0)
            LateTick(GameTime.deltaTime);
    }

    protected override void BaseFixedStep()
    {
        if (Ticks)
            LogicTick(GameTime.fixedDeltaTime);
    }

    protected override void BaseDestroyed()
    {
        base.BaseDestroyed();
        if (Instance == this)
            Instance = null;
        Exit();
    }

    private bool Ticks => IsReady && GameLoading.Instance?.IsDetailLoading() != true;

    /// <summary>
    /// Opens the window that the scene consists of. If its script fails, the screen would stay empty. So the player gets a message, and then
    /// the game restarts, which looks for a patch.
    /// </summary>
    protected IEnumerator LoadMainWindowAsync(string windowName)
    {
        yield return LoadWindowAsync(windowName);
        if (UIWindowManager.Instance is { } windows && windows.FindWindow(windowName) is null)
            MessageWindow.ShowMessageOK.Broadcast(LocaleManager.Instance?.GetString("Error_default"), static _ => GameGlobal.Instance?.ResetGame());
    }

    protected internal override IEnumerator DataComplete()
    {
        yield return OnDataComplete();
        GameLoading.Instance?.NotifyLoadingComplete();
    }

    /// <summary>
    /// Adds a camera that only clears the picture, for scenes without one: windows are drawn over the last frame and would leave traces.
    /// </summary>
    private void AddPlainCamera() => new SceneObject("Camera", Owner).Add<Camera>(camera => (camera.Depth, camera.CullingMask) = (-100, 0));

    private IEnumerator Begin()
    {
        yield return Init();
        yield return OpenContextWindows();
        GameLoading.Instance?.SceneInit(this);
        IsReady = true;
    }

    /// <summary>Opens, one after the other, the windows that scripts have stored for this scene.</summary>
    private IEnumerator OpenContextWindows()
    {
        var path = $"SceneContext/{GetType().Name}";
        if (GetDataAs<string>(path) is not { Length: > 0 } names)
            yield break;
        foreach (var name in names.Split(','))
            yield return LoadWindowAsync(name.Trim(' '));
        SetData(path, null);
    }
}

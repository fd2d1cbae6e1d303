using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Ui.Windows;
using Zvk.Scripting;

namespace Zvk.Client.Scene;

/// <summary>
/// The first scene: it updates the content before the game starts. The script of the window "Patch" shows the progress and decides when
/// each step begins; the scene keeps the steps in order. When the content has changed, the game restarts with it.
/// </summary>
public sealed partial class ScenePatch : SceneBase<ScenePatch>
{
    public delegate void DelegateUpdateProgress(float progress, float curDown, float totalDown);

    public delegate void DelegateUpdateText(string text);

    public delegate void DelegateShowProgressBar(bool visible);

    /// <summary>The speed of the download as text: "1.5 MB/s". Raised once a second.</summary>
    internal static readonly NamedEvent<string> NotifyDownSpeed = new("NotifyDownSpeed");

    /// <summary>This program is too old for the content. The argument is the address of a newer one.</summary>
    internal static readonly NamedEvent<string> VersionTooLow = new("VersionTooLow");

    /// <summary>Sent when there are patches, with the number of bytes to download.</summary>
    internal static readonly NamedEvent<long> RecvUpdateNotify = new("RecvUpdateNotify");

    /// <summary>0 when the game can start, −1 when a patch has failed.</summary>
    internal static readonly NamedEvent<int> DownLoadResult = new("DownLoadResult");

    internal static readonly NamedEvent GamePatchUpdated = new("GamePatchUpdated");

    private const string Tag = "Patch";
    private const string WindowName = "Patch";
    private const float SpeedInterval = 1;

    /// <summary>Asks for updates and downloads the archives. Its time-outs are set in the scene's template.</summary>
    public RemoteFetcher m_fetcher = null!;

    private DelegateUpdateProgress? _updateProgress;
    private DelegateUpdateText? _updateText;
    private DelegateShowProgressBar? _showProgressBar;

    /// <summary>True when the content has changed since the managers were created, so that the game must restart.</summary>
    private bool _patchUpdated;

    /// <summary>Whether the script has let the scene look for a newer release.</summary>
    private bool _hasLooked;

    private long _bytesSinceReport;
    private float _sinceReport;

    private static ResourceManager Resources => ResourceManager.Instance!;

    public override IEnumerator Init()
    {
        OpenBrowserImpl();
        m_fetcher ??= Owner.GetOrAdd<RemoteFetcher>();
        m_fetcher.m_onlySafe = true;
        Resources.WaitsForScript = true;
        if (!TryConnect())
        {
            // SkipsNextCheck is still set if this release has only just arrived, so the restart doesn't download it again.
            if (Resources.LeavePatch())
                GameGlobal.Instance!.ResetGame();
            else
                ResourceManager.BuiltIn("Global/Stranded")?.Instantiate(UIBaseProcess.Instance?.Owner);
            yield break;
        }
        yield return null;
        StartRoutine(ValidatePatch());
        yield return null;
    }

    public override void Exit()
    {
        _updateProgress = null;
        _updateText = null;
        _showProgressBar = null;
    }

    protected override void OnFrame()
    {
        _sinceReport += GameTime.deltaTime;
        if (_sinceReport < SpeedInterval)
            return;
        NotifyDownSpeed.Broadcast($"{GameUtility.ToHumanreadable(Math.Max(_bytesSinceReport, 0))}/s");
        _sinceReport = 0;
        _bytesSinceReport = 0;
    }

    /// <summary>
    /// Opens the patch window and connects its script. False when the script doesn't work: then no further step would ever begin.
    /// </summary>
    private bool TryConnect()
    {
        try
        {
            Connect(LoadWindow(WindowName)?.Get<LuaInjector>()?.Sandbox ?? throw new InvalidOperationException($"The window \"{WindowName}\" has no script"));
            return true;
        }
        catch (Exception error)
        {
            GameDebug.LogError(Tag, $"The game can't go on: {error.Message}");
            return false;
        }
    }

    private void Connect(LuaTable script)
    {
        _updateProgress = Find<DelegateUpdateProgress>("UpdateProgress");
        _updateText = Find<DelegateUpdateText>("UpdateText");
        _showProgressBar = Find<DelegateShowProgressBar>("ShowProgressBar");
        Find<Action<Action>>("SetPublisherCallback")(() => StartRoutine(FetchVersionInfo()));
        Find<Action<Action>>("SetStartDowner")(StartPatchDownload);
        Find<Action<Action>>("SetReTryDown")(ReStartPatchDownload);
        Find<Action<Action>>("SetEnterGame")(EnterGame);

        T Find<T>(string name) where T : Delegate =>
            script.Get<T>(name) ?? throw new InvalidOperationException($"The script of the window \"{WindowName}\" has no function {name}");
    }

    private void EnterGame()
    {
        // A release that never looks for the next one could never be replaced. So its starts count as failed, and the game soon leaves it.
        if (_hasLooked)
        {
            Resources.WaitsForScript = false;
            Resources.EndStart();
        }
        ResourceManager.SkipsNextCheck = _patchUpdated;
        if (!_patchUpdated)
        {
            GameGlobal.Instance!.ChangeLevel("SceneLogin", GameGlobal.ResetLevel.Data, garbageCollect: false);
            return;
        }
        GamePatchUpdated.Broadcast();
        UIWindowManager.Instance?.RecycleWindow(WindowName);
        GameGlobal.Instance!.ResetGame();
    }

    /// <summary>Asks the player. "YES" runs the action, any other answer restarts the game.</summary>
    private void Prompt(string message, Action action) => MessageWindow.ShowMessageYesNo.Broadcast(message, answer =>
    {
        if (answer == "YES")
            action();
        else
            GameGlobal.Instance!.ResetGame();
    });

    private void SetDownLoadText(string key) => TryReport(() => _updateText?.Invoke(LocaleManager.Instance!.GetString(key)));

    /// <summary>Runs code that only shows or records something. An error in it is logged, and doesn't stop the download.</summary>
    private static void TryReport(Action report, string tag = Tag)
    {
        try
        {
            report();
        }
        catch (Exception error)
        {
            GameDebug.LogError(tag, error.Message);
        }
    }
}

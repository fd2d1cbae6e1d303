using System.Collections;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Scene;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Start;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Ui.Windows;
using Zvk.Scripting;

namespace Zvk.Client.Content;

/// <summary>
/// The first scene: it brings the content up to date before the game begins. The script of the window "Patch" shows how far
/// it has come and says when each step begins; the scene keeps their order. When the content has changed, the game starts
/// over with it.
/// </summary>
public sealed partial class ScenePatch : SceneBase<ScenePatch>
{
    public delegate void DelegateUpdateProgress(float progress, float curDown, float totalDown);

    public delegate void DelegateUpdateText(string text);

    public delegate void DelegateShowProgressBar(bool visible);

    /// <summary>Once a second, as players read it: "1.5 MB/s".</summary>
    internal static readonly NamedEvent<string> NotifyDownSpeed = new("NotifyDownSpeed");

    /// <summary>Where the app can be had that this one is too old for.</summary>
    internal static readonly NamedEvent<string> VersionTooLow = new("VersionTooLow");

    /// <summary>How many bytes of patches there are to download.</summary>
    internal static readonly NamedEvent<long> RecvUpdateNotify = new("RecvUpdateNotify");

    /// <summary>0 when the game can begin, −1 when a patch failed.</summary>
    internal static readonly NamedEvent<int> DownLoadResult = new("DownLoadResult");

    internal static readonly NamedEvent GamePatchUpdated = new("GamePatchUpdated");

    private const string Tag = "Patch";
    private const string WindowName = "Patch";
    private const float SpeedInterval = 1;

    /// <summary>The game has just started over with the newest content, or left it.</summary>
    internal static bool SkipsNextCheck;

    /// <summary>Carries the question for updates and the archives. Its patience is set in the scene's template.</summary>
    public RemoteFetcher m_fetcher = null!;

    private DelegateUpdateProgress? _updateProgress;
    private DelegateUpdateText? _updateText;
    private DelegateShowProgressBar? _showProgressBar;

    /// <summary>What the managers loaded at their start is no longer what they would load now.</summary>
    private bool _patchUpdated;

    private long _bytesSinceReport;
    private float _sinceReport;

    private static ResourceManager Resources => ResourceManager.Instance!;

    public override IEnumerator Init()
    {
        OpenBrowserImpl();
        m_fetcher ??= Owner.GetOrAdd<RemoteFetcher>();
        m_fetcher.m_onlySafe = true;
        Resources.IsScriptsTurn = true;
        if (!TryConnect())
        {
            // What has only just come isn't asked for again in this run: it would be the same.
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

    /// <summary>False when the window has no script that works: then nobody would ever take the next step.</summary>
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
        Resources.IsScriptsTurn = false;
        Resources.EndStart();
        SkipsNextCheck = _patchUpdated;
        if (!_patchUpdated)
        {
            GameGlobal.Instance!.ChangeLevel("SceneLogin", GameGlobal.ResetLevel.Data, garbageCollect: false);
            return;
        }
        GamePatchUpdated.Broadcast();
        UIWindowManager.Instance?.RecycleWindow(WindowName);
        GameGlobal.Instance!.ResetGame();
    }

    /// <summary>Any answer but "YES" starts the game over.</summary>
    private void Prompt(string message, Action action) => MessageWindow.ShowMessageYesNo.Broadcast(message, answer =>
    {
        if (answer == "YES")
            action();
        else
            GameGlobal.Instance!.ResetGame();
    });

    private void SetDownLoadText(string key) => Tell(() => _updateText?.Invoke(LocaleManager.Instance!.GetString(key)));

    /// <summary>For what only shows or records: a mistake in there must not stop a download.</summary>
    private static void Tell(Action report, string tag = Tag)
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

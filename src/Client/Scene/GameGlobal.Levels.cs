using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Scene;

// Changes from one scene to the next, always through the empty scene SceneNoman.
public sealed partial class GameGlobal
{
    [Flags]
    public enum ResetLevel
    {
        None = 0,

        /// <summary>All managers are destroyed and created again.</summary>
        Instance = 1,

        /// <summary>The tables and the action logic of fights are loaded again.</summary>
        Data = 2,
        All = Instance | Data,
    }

    private sealed record Change(string Scene, ResetLevel Level, bool GarbageCollect, bool Fade);

    /// <summary>Raised by <see cref="ResetGame"/>, before the managers are destroyed and created again.</summary>
    public static event Action? Resetting;

    private Change? _change;
    private Change? _nextChange;
    private Routine? _reset;

    /// <summary>True from the call of <see cref="ResetGame"/> until the first scene has loaded again.</summary>
    public bool IsResetting => _reset is { IsDone: false } || IsReset(_change) || IsReset(_nextChange);

    /// <summary>Whether the game was restarted since the program started.</summary>
    public bool HasStartedOver { get; private set; }

    /// <summary>
    /// Goes to another scene. A request that comes during a change waits until that change is complete; only the last one is kept. While
    /// the game restarts, requests are ignored.
    /// </summary>
    public void ChangeLevel(string sceneName, ResetLevel resetLevel = ResetLevel.None, bool garbageCollect = true, bool fade = true)
    {
        if (!Scenes.Exists(sceneName))
        {
            GameDebug.LogError("Global", $"There is no scene \"{sceneName}\" to go to");
            return;
        }
        if (!IsResetting)
            RequestChange(new(sceneName, resetLevel, garbageCollect, fade));
    }

    public void LoadGameLevel(string stageName, bool fade = true)
    {
        if (GameLoading.Instance is { } loading)
            loading.StageName = stageName;
        ChangeLevel("SceneFight", ResetLevel.None, garbageCollect: true, fade);
    }

    /// <summary>Resets every manager and returns to the first scene. Does nothing while a reset is under way.</summary>
    public void ResetGame()
    {
        if (IsResetting)
            return;
        HasStartedOver = true;
        _reset = StartRoutine(Reset());
        Resetting?.Invoke();
        m_applicationStartDateTime = DateTime.Now;
    }

    private static bool IsReset(Change? change) => change is { Scene: nameof(ScenePatch), Level: ResetLevel.All };

    private void RequestChange(Change change)
    {
        if (_change is not null)
            _nextChange = change;
        else
            BeginChange(change);
    }

    private void BeginChange(Change change)
    {
        _change = change;
        GameTime.ResetTimeScale();
        StartRoutine(LeaveScene(change));
    }

    private IEnumerator LeaveScene(Change change)
    {
        if (change.Fade && SceneBaseImpl.CurrentScene.Alive()?.GetConfig() is { } scene && UIBaseProcess.Instance is { } root)
        {
            if (scene.FadeWhenExit)
            {
                var isDark = false;
                root.FadeIn(() => isDark = true);
                // A scene that has only just started hides the cover of the fade again; the callback never comes then.
                while (!isDark && root is { IsDestroyed: false, mGameFade.Active: true })
                    yield return null;
            }
            else
            {
                // The picture that is held during the change must not show the touch effect, so it is drawn once more without it.
                if (ClearClick())
                    yield return EndOfFrame.Instance;
                root.HoldPicture();
            }
        }
        UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.SceneLoading, true);
        while (ResourceManager.Instance is { IsBusy: true })
            yield return null;
        SceneNoman.s_nextScene = change.Scene;
        SceneNoman.s_resetLevel = change.Level;
        SceneNoman.s_garbageCollect = change.GarbageCollect;
        Scenes.Load(nameof(SceneNoman));
        UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.SceneLoading, false);
    }

    private void OnSceneLoaded()
    {
        if (Scenes.Current != _change?.Scene)
            return;
        _change = null;
        if (_nextChange is not { } next)
            return;
        _nextChange = null;
        BeginChange(next);
    }

    private IEnumerator Reset()
    {
        UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.GameLoading, true);
        yield return AppFacade.Instance.ResetManagers();
        UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.GameLoading, false);
        yield return null;
        RequestChange(new(nameof(ScenePatch), ResetLevel.All, GarbageCollect: true, Fade: true));
    }
}

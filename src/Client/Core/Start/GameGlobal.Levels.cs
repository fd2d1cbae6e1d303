using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scene;
using Zvk.Client.Core.Time;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Core.Start;

// From one scene to the next, always by way of the empty one between them.
public sealed partial class GameGlobal
{
    [Flags]
    public enum ResetLevel
    {
        None = 0,

        /// <summary>All managers are made anew.</summary>
        Instance = 1,

        /// <summary>The game's data are read anew.</summary>
        Data = 2,
        All = Instance | Data,
    }

    private sealed record Change(string Scene, ResetLevel Level, bool GarbageCollect, bool Fade);

    /// <summary>The game is about to begin again, with everything in it made anew.</summary>
    public static event Action? Resetting;

    private Change? _change;
    private Change? _nextChange;
    private Routine? _reset;

    /// <summary>From <see cref="ResetGame"/> on until the first scene is there again.</summary>
    public bool IsResetting => _reset is { IsDone: false } || IsReset(_change) || IsReset(_nextChange);

    /// <summary>The game has begun again since the program started.</summary>
    public bool HasStartedOver { get; private set; }

    /// <summary>
    /// Goes to another scene. During a change the last request is kept and begins once the scene of the moment has loaded; while
    /// the game begins again, nobody goes elsewhere.
    /// </summary>
    public void ChangeLevel(string sceneName, ResetLevel resetLevel = ResetLevel.None, bool garbageCollect = true, bool fade = true)
    {
        if (!Scenes.Exists(sceneName))
        {
            GameDebug.LogError("Global", $"There is no scene \"{sceneName}\" to go to");
            return;
        }
        if (!IsResetting)
            Go(new(sceneName, resetLevel, garbageCollect, fade));
    }

    public void LoadGameLevel(string stageName, bool fade = true)
    {
        if (GameLoading.Instance is { } loading)
            loading.StageName = stageName;
        ChangeLevel("SceneFight", ResetLevel.None, garbageCollect: true, fade);
    }

    /// <summary>Resets every manager and begins again at the first scene. Does nothing while that is under way.</summary>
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

    private void Go(Change change)
    {
        if (_change is not null)
            _nextChange = change;
        else
            Begin(change);
    }

    private void Begin(Change change)
    {
        _change = change;
        GameTime.ResetTimeScale();
        StartRoutine(Leave(change));
    }

    private IEnumerator Leave(Change change)
    {
        if (change.Fade && SceneBaseImpl.CurrentScene.Alive()?.GetConfig() is { } scene && UIBaseProcess.Instance is { } root)
        {
            if (scene.FadeWhenExit)
            {
                var isDark = false;
                root.FadeIn(() => isDark = true);
                // A scene that has only just begun takes the cover away again.
                while (!isDark && root is { IsDestroyed: false, mGameFade.Active: true })
                    yield return null;
            }
            else
            {
                // The picture that stays is drawn once more without it.
                if (EndClick())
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
        Begin(next);
    }

    private IEnumerator Reset()
    {
        UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.GameLoading, true);
        yield return AppFacade.Instance.ResetManagers();
        UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.GameLoading, false);
        yield return null;
        Go(new(nameof(ScenePatch), ResetLevel.All, GarbageCollect: true, Fade: true));
    }
}

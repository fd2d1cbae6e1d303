using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Scene;

/// <summary>
/// Tells everybody how far a new scene has come: at once for quick ones, with a bar that never leaps for those that load
/// in detail.
/// </summary>
public sealed class GameLoading : SingletonBehaviour<GameLoading>
{
    private enum LoadingState
    {
        None,
        Loading,
        Finishing,
    }

    /// <summary>The name of the stage that is loaded behind a bar.</summary>
    internal static readonly NamedEvent<string> LoadingDetailStart = new("LoadingDetailStart");

    /// <summary>From 0 to 1, in each frame.</summary>
    internal static readonly NamedEvent<float> LoadingDetailProgress = new("LoadingDetailProgress");

    internal static readonly NamedEvent LoadingDetailEnd = new("LoadingDetailEnd");

    internal static readonly NamedEvent LoadingQuickStart = new("LoadingQuickStart");
    internal static readonly NamedEvent LoadingQuickEnd = new("LoadingQuickEnd");

    /// <summary>The name of a new scene, when it has just begun to load.</summary>
    internal static readonly NamedEvent<string> SceneMade = new("SceneAwake");

    /// <summary>Points that the bar moves in a frame at most.</summary>
    private const float PointsAFrame = 3;

    /// <summary>Where a detailed load begins, and the most that it reaches before the scene says it is complete.</summary>
    private const float FirstTarget = 10;
    private const float LastTarget = 99;

    private const float FinishSeconds = 0.1f;

    private LoadingState _state;
    private float _shown;
    private float _target;

    /// <summary>What brings the load to its end: first the scene's data, then the last moment of the bar.</summary>
    private Routine? _ending;

    public string StageName { get; set; } = "";

    /// <summary>Until the end has been announced.</summary>
    public bool IsDetailLoading() => _state != LoadingState.None;

    public void SceneAwake(SceneBaseImpl scene)
    {
        // A scene that was left before its load had ended must neither end this one's nor keep it waiting.
        StopRoutine(_ending);
        if (scene.GetConfig() is { DetailLoading: true })
        {
            _state = LoadingState.Loading;
            _shown = 0;
            _target = FirstTarget;
            LoadingDetailStart.Broadcast(StageName);
        }
        else
        {
            if (IsDetailLoading())
                Finish();
            LoadingQuickStart.Broadcast();
        }
        SceneMade.Broadcast(scene.GetType().Name);
    }

    /// <summary>The scene's start routine has ended.</summary>
    public void SceneInit(SceneBaseImpl scene)
    {
        var config = scene.GetConfig();
        var root = UIBaseProcess.Instance;
        if (config is { DetailLoading: true })
        {
            if (root is null)
                Complete(scene);
            else
                root.FadeOut(() => Complete(scene));
            return;
        }
        if (config is { FadeWhenEnter: true })
            root?.FadeOut(null);
        else
            root?.SetFadeVisible(false);
        LoadingQuickEnd.Broadcast();
    }

    /// <summary>The scene's data are there: the bar runs to its end.</summary>
    public void NotifyLoadingComplete()
    {
        ResourceManager.Instance?.ClearRuntimeAnimTable();
        ResourceManager.Instance?.ReleaseTemporaryAssetBundle(unloadAsset: false);
        // What stays lies side by side from here on: frames that walk through it take a tenth less.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: true, compacting: true);
        _target = 100;
    }

    /// <summary>Points of a hundred. Those that come after the end of the load don't take it back.</summary>
    public void AddLoadingProgress(float amount) => _target = Math.Max(_target, Math.Min(_target + Math.Max(amount, 0), LastTarget));

    /// <summary>What to add after each of so many steps that share this much of the bar.</summary>
    public float GetLoadingPerDelay(float total, int count) => Math.Clamp(total, 0, 100 - _target) / Math.Max(count, 1);

    protected override void OnFrame()
    {
        if (_state != LoadingState.Loading)
            return;
        _shown = Math.Max(_shown, Math.Min(_shown + PointsAFrame, _target));
        LoadingDetailProgress.Broadcast(_shown / 100);
        if (_shown < 100)
            return;
        _state = LoadingState.Finishing;
        _ending = DelayInvokeInScaledSeconds(FinishSeconds, Finish);
    }

    private void Complete(SceneBaseImpl scene)
    {
        // It ends with the scene, should that be left meanwhile.
        if (scene.IsAlive())
            _ending = scene.StartRoutine(scene.DataComplete());
    }

    private void Finish()
    {
        _state = LoadingState.None;
        _shown = _target = 0;
        LoadingDetailEnd.Broadcast();
    }
}

using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Client.Scene;

/// <summary>
/// Announces how far a new scene has loaded. Scenes that load in detail have a progress bar, which moves without leaps; of all others
/// only the start and the end are announced.
/// </summary>
public sealed class GameLoading : SingletonBehaviour<GameLoading>
{
    private enum LoadingState
    {
        None,
        Loading,
        Finishing,
    }

    /// <summary>A detailed load begins. The argument is the name of the stage.</summary>
    internal static readonly NamedEvent<string> LoadingDetailStart = new("LoadingDetailStart");

    /// <summary>The progress of a detailed load, from 0 to 1. Raised in each frame.</summary>
    internal static readonly NamedEvent<float> LoadingDetailProgress = new("LoadingDetailProgress");

    internal static readonly NamedEvent LoadingDetailEnd = new("LoadingDetailEnd");

    internal static readonly NamedEvent LoadingQuickStart = new("LoadingQuickStart");
    internal static readonly NamedEvent LoadingQuickEnd = new("LoadingQuickEnd");

    /// <summary>A scene was created and begins to load. The argument is the name of its class.</summary>
    internal static readonly NamedEvent<string> SceneMade = new("SceneAwake");

    /// <summary>The most that the progress bar moves in a frame, in percent.</summary>
    private const float MaxPercentPerFrame = 3;

    /// <summary>
    /// Percent that the bar runs to as soon as a detailed load begins, and the most it reaches before the scene's data are loaded.
    /// </summary>
    private const float FirstTarget = 10;
    private const float LastTarget = 99;

    private const float FinishSeconds = 0.1f;

    private LoadingState _state;
    private float _shown;
    private float _target;

    /// <summary>Ends a detailed load: first it loads the scene's data, then it shows the full bar for a moment.</summary>
    private Routine? _ending;

    public string StageName { get; set; } = "";

    /// <summary>True until the end of a detailed load has been announced.</summary>
    public bool IsDetailLoading() => _state != LoadingState.None;

    public void SceneAwake(SceneBaseImpl scene)
    {
        // The load of an earlier scene that was left too soon must neither end the load of this one nor delay it.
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

    /// <summary>Called when the scene's start routine has ended.</summary>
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

    /// <summary>Called when the scene's data are loaded: the bar runs to its end.</summary>
    public void NotifyLoadingComplete()
    {
        ResourceManager.Instance?.ClearRuntimeAnimTable();
        ResourceManager.Instance?.ReleaseTemporaryAssetBundle(unloadAsset: false);
        // Compacting moves the objects that stay next to each other, which makes frames that visit many of them a tenth faster. Aggressive:
        // the 40 MB that the load leaves empty go back to the system.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        _target = 100;
    }

    /// <summary>Moves the bar on by that many percent. After the end of the load it has no effect.</summary>
    public void AddLoadingProgress(float amount) => _target = Math.Max(_target, Math.Min(_target + Math.Max(amount, 0), LastTarget));

    /// <summary>
    /// Percent to add after each of <paramref name="count"/> steps that fill <paramref name="total"/> percent of the bar together.
    /// </summary>
    public float GetLoadingPerDelay(float total, int count) => Math.Clamp(total, 0, 100 - _target) / Math.Max(count, 1);

    protected override void OnFrame()
    {
        if (_state != LoadingState.Loading)
            return;
        _shown = Math.Max(_shown, Math.Min(_shown + MaxPercentPerFrame, _target));
        LoadingDetailProgress.Broadcast(_shown / 100);
        if (_shown < 100)
            return;
        _state = LoadingState.Finishing;
        _ending = DelayInvokeInScaledSeconds(FinishSeconds, Finish);
    }

    private void Complete(SceneBaseImpl scene)
    {
        // The scene runs the routine, so that it ends if the scene is left meanwhile.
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

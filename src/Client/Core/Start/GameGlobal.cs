using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Scene;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Sound;
using Zvk.Client.Core.Tasks;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Rest;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Stage.Places;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Cartoons;
using Zvk.Client.Ui.Hud;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Schema;
using Zvk.Scripting;
using Zvk.Widgets;

namespace Zvk.Client.Core.Start;

/// <summary>
/// The one object that lasts as long as the process: it starts the game, holds the managers, changes scenes and owns the
/// pictures that cameras draw into.
/// </summary>
public sealed partial class GameGlobal : SingletonBehaviour<GameGlobal>
{
    /// <summary>A developer editor runs the game: set it before the first scene. Cameras draw straight to the window then.</summary>
    public static bool g_EditMode;

    public static DateTime m_applicationStartDateTime = DateTime.Now;

    /// <summary>Whether the application was paused or goes on.</summary>
    internal static readonly NamedEvent<bool> ApplicationPause = new("ApplicationPause");

    private bool _started;

    public static bool ApplicationQuiting => Application.IsQuitting;

    /// <summary>The name that content knows this client's platform by, whatever it runs on.</summary>
    public string Platform => "Android";

    /// <summary>Every scene calls it when it is made; the first call starts the game.</summary>
    public static void InitGlobal()
    {
        if (Instance is null)
            m_applicationStartDateTime = DateTime.Now;
        GameTime.ResetTimeScale();
        var game = Instance ?? new SceneObject(nameof(GameGlobal)) { SurvivesSceneLoads = true }.Add<GameGlobal>();
        if (!game._started)
            game.Begin();
        if (g_EditMode || UIBaseProcess.Instance is not { } root)
            return;
        root.SetMultiTouch(false);
        root.ScreenSizeChanged();
        root.SwitchUICameraProjection(orthographic: false);
    }

    /// <summary>Adds the managers that are missing. Their order is that of their set-up, and the reverse of their end.</summary>
    public void InitManagers()
    {
        var facade = AppFacade.Instance;
        facade.AddManager<GameDebug>();
        facade.AddManager<Loom>();
        facade.AddManager<ResourceManager>();
        // While the managers are made, other cores read what comes next.
        ResourceManager.Instance!.OpenTogether(["Dependencies/Font/DefaultFont"]);
        facade.AddManager<UIBaseProcess>();
        // Reads its scripts through the resources; all that follow may take functions from it.
        facade.AddManager<LuaManager>();
        facade.AddManager<GameEvent>();
        facade.AddManager<XlsxDataManager>();
        facade.AddManager<DataBindingManager>();
        facade.AddManager<ConfigDataManager>();
        facade.AddManager<SoundManager>();
        facade.AddManager<GameLoading>();
        facade.AddManager<CommandManager>();
        facade.AddManager<EmoteManager>();
        facade.AddManager<UIWindowManager>();
        facade.AddManager<EffectPoolManager>();
        facade.AddManager<CartoonManager>();
        facade.AddManager<BrannockManager>();
        facade.AddManager<LocaleManager>();
        if (IsInScene<ScenePatch>())
            ResourceManager.Instance.OpenTogether(["Window/Patch/Patch"]);
        facade.AddManager<TaskManager>();
        facade.AddManager<IAPManager>();
        facade.AddManager<DanmukuManager>();
        facade.AddManager<ActivityManager>();
        facade.AddManager<TutorialManager>();
        facade.AddManager<UnforcedTutorialManager>();
        facade.AddManager<NativeInterface>();
        facade.AddManager<PlatformManager>();
        facade.AddManager<UILogDataReporter>();

        // What was bound to the managers before these goes first.
        ClearUp();
        BindAs<LuaTable>(ConfigDataManager.PreferencesPath, OnPreferences, autoTrigger: true);
        Listen(GameLoading.LoadingQuickEnd, UpdateFrameRate);
        Listen(GameLoading.LoadingDetailEnd, UpdateFrameRate);
    }

    /// <summary><see cref="TakeApart"/>, for scripts.</summary>
    public void UninitManagers() => TakeApart();

    /// <summary>
    /// Takes the running game apart, so that another can begin in this process. Each manager puts back the statics that it has set; those
    /// of the running game that belong to none are put back here. What scripts set for the whole process stays.
    /// </summary>
    public static void TakeApart()
    {
        AppFacade.Instance.ClearAllManagers();
        Instance?._clickEffect?.DestroyNow();
        LoaderStage.ClearStage();
        Application.MayClose = null;
    }

    /// <summary>Reads the tables and the fight's data anew.</summary>
    public void ResetAllGameData()
    {
        try
        {
            XlsxDataManager.Data?.LoadAll();
        }
        catch (Exception error)
        {
            // The way to the next scene leads through here. The tables after the damaged one come with their first use.
            GameDebug.LogError("Xlsx", error);
        }
        WidgetRoot.UpdateOffset();
        ActionLogicDataManager.InitLogicData();
    }

    /// <summary>Scripts may call it; there is but one quality.</summary>
    public void InitQuality() { }

    /// <summary>Fits the picture to the screen, but never narrower than 16:9 nor wider than 20:9.</summary>
    public void InitResolution() =>
        UIBaseProcess.AdaptedAspect = Math.Clamp((float)Screen.Width / Screen.Height, UIBaseProcess.DesignAspect, UIBaseProcess.MaxAspect);

    public bool IsInScene<T>() where T : SceneBaseImpl => SceneBaseImpl.CurrentScene.Alive() is T;

    public static bool DoesDeviceHaveNotch() => GetDeviceNotch() is not null;

    /// <summary>The screen of the one device whose notch is tried out on a desk.</summary>
    public static bool DoesEditorNeedNotch() => (Screen.Width, Screen.Height) == (2436, 1125);

    /// <summary>What the player set, else what the table or the host knows of this device; null for no notch.</summary>
    public static CompatNotch? GetDeviceNotch()
    {
        if (ConfigDataManager.Instance?.GetDataAs<LuaTable>(ConfigDataManager.PreferencesPath)?.Get<LuaTable>("screenNotchSetting") is { } setting)
            return new() { NotchWidth = setting.Get<uint>("width") };
        if (NativeInterface.External_GetModel() is { Length: > 0 } model && FindNotch(model) is { } known)
            return known;
        return NativeInterface.External_GetNotch() switch
        {
            0 => FindNotch("Default"),
            < 0 => null,
            var width => new() { NotchWidth = (uint)width },
        };
    }

    protected override void InitSingleton()
    {
        Application.PauseChanged += OnPause;
        Screen.Resized += OnScreenResized;
        Scenes.Loaded += OnSceneLoaded;
    }

    protected override void DestroySingleton()
    {
        Application.PauseChanged -= OnPause;
        Screen.Resized -= OnScreenResized;
        Scenes.Loaded -= OnSceneLoaded;
    }

    private void Begin()
    {
        AppFacade.Instance.StartUp(Owner);
        LoaderStage.InitLoader();
        GameDefine.InitGameDefine();
        if (!g_EditMode)
        {
            GameUtility.InitRandom();
            InitResolution();
        }
        UIBaseProcess.ConnectWidgets();
        InitManagers();
        if (!IsInScene<ScenePatch>())
            ResetAllGameData();
        GameTime.Reset();
        _started = true;
    }

    private static CompatNotch? FindNotch(string model)
    {
        try
        {
            return XlsxDataManager.Data?.CompatNotch.Get(model);
        }
        catch (Exception error)
        {
            GameDebug.LogWarning("CompatNotch", $"meet a exception when reading XlsxDataManager.Data.CompatNotch, device notch may be not correct\n{error}");
            return null;
        }
    }

    private void OnPause(bool paused) => ApplicationPause.Broadcast(paused);

    private void OnPreferences(LuaTable? preferences)
    {
        if (preferences is null)
            return;
        SetRenderTextureResolution(Choose(ConfigDataManager.Resolutions, preferences, "runtimeSettings.resolution"));
        UpdateFrameRate();
    }

    /// <summary>The scene's own rate, else the player's.</summary>
    private void UpdateFrameRate()
    {
        var scene = SceneBaseImpl.CurrentScene.Alive()?.GetConfig();
        var rate = scene?.FixedFrameRate ?? 0;
        if (rate == 0)
            rate = Choose(ConfigDataManager.TargetFramerates, GetDataAs<LuaTable>(ConfigDataManager.PreferencesPath), "runtimeSettings.targetFramerate");
        Application.FrameRate = rate;
        Application.VerticalSyncs = rate switch
        {
            60 => 1,
            30 => 2,
            _ => 0,
        };
        Screen.KeepAwake = scene is { KeepDeviceAwake: true };
    }

    /// <summary>Preferences name a choice by its index, 0 if they don't say. The best one counts until there are any.</summary>
    private static int Choose(int[] choices, LuaTable? preferences, string path)
    {
        var best = choices.Length - 1;
        return choices[Math.Clamp(preferences?.Find(path, 0) ?? best, 0, best)];
    }
}

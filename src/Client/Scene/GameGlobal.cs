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

namespace Zvk.Client.Scene;

/// <summary>
/// The one object that lasts as long as the process: it starts the game, holds the managers, changes scenes and owns the render textures
/// that cameras draw into.
/// </summary>
public sealed partial class GameGlobal : SingletonBehaviour<GameGlobal>
{
    /// <summary>
    /// True while a developer editor runs instead of the game; set it before the first scene. Cameras then draw directly to the window.
    /// </summary>
    public static bool g_EditMode;

    public static DateTime m_applicationStartDateTime = DateTime.Now;

    /// <summary>Raised when the application is paused (true) or resumed (false).</summary>
    internal static readonly NamedEvent<bool> ApplicationPause = new("ApplicationPause");

    private bool _started;

    public static bool ApplicationQuiting => Application.IsQuitting;

    /// <summary>The platform's name in content. It is the same whatever the client runs on.</summary>
    public string Platform => "Android";

    /// <summary>Every scene calls this when it is created; the first call starts the game.</summary>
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

    /// <summary>Adds the managers that are missing. They are set up in this order and destroyed in reverse.</summary>
    public void InitManagers()
    {
        var facade = AppFacade.Instance;
        facade.AddManager<GameDebug>();
        facade.AddManager<Loom>();
        facade.AddManager<ResourceManager>();
        // Loads the font on background threads while the next managers are created.
        ResourceManager.Instance!.OpenTogether(["Dependencies/Font/DefaultFont"]);
        facade.AddManager<UIBaseProcess>();
        // Reads its scripts through the ResourceManager. The managers after it may take functions from scripts.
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

        // After a restart: drops what was bound to the earlier managers.
        ClearUp();
        BindAs<LuaTable>(ConfigDataManager.PreferencesPath, OnPreferences, autoTrigger: true);
        Listen(GameLoading.LoadingQuickEnd, UpdateFrameRate);
        Listen(GameLoading.LoadingDetailEnd, UpdateFrameRate);
    }

    /// <summary>Calls <see cref="TakeApart"/>, for scripts.</summary>
    public void UninitManagers() => TakeApart();

    /// <summary>
    /// Destroys all managers of the running game, so that another game can start in this process. Each manager resets the statics that it
    /// has set; statics that belong to no manager are reset here. What scripts set for the whole process stays.
    /// </summary>
    public static void TakeApart()
    {
        AppFacade.Instance.ClearAllManagers();
        Instance?._clickEffect?.DestroyNow();
        LoaderStage.ClearStage();
        Application.MayClose = null;
    }

    /// <summary>Loads the tables and the action logic of fights again.</summary>
    public void ResetAllGameData()
    {
        try
        {
            XlsxDataManager.Data?.LoadAll();
        }
        catch (Exception error)
        {
            // A damaged table must not stop the change of scene. The tables after it are loaded when they are first used.
            GameDebug.LogError("Xlsx", error);
        }
        WidgetRoot.UpdateOffset();
        ActionLogicDataManager.InitLogicData();
    }

    /// <summary>Does nothing, since there is only one level of quality. Scripts may call it.</summary>
    public void InitQuality() { }

    /// <summary>Gives the picture the screen's aspect ratio, but never a narrower one than 16:9 nor a wider one than 20:9.</summary>
    public void InitResolution() =>
        UIBaseProcess.AdaptedAspect = Math.Clamp((float)Screen.Width / Screen.Height, UIBaseProcess.DesignAspect, UIBaseProcess.MaxAspect);

    public bool IsInScene<T>() where T : SceneBaseImpl => SceneBaseImpl.CurrentScene.Alive() is T;

    public static bool DoesDeviceHaveNotch() => GetDeviceNotch() is not null;

    /// <summary>Whether the window has the size of the phone that developers try out notches with.</summary>
    public static bool DoesEditorNeedNotch() => (Screen.Width, Screen.Height) == (2436, 1125);

    /// <summary>The notch as the player has set it, else as the table or the host knows it for this device. Null for no notch.</summary>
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

    /// <summary>Applies the frame rate that the scene prescribes, else the one that the player has chosen.</summary>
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

    /// <summary>
    /// Preferences store a choice as its index, and a missing one counts as 0. Until there are preferences, the last choice applies, the
    /// best.
    /// </summary>
    private static int Choose(int[] choices, LuaTable? preferences, string path)
    {
        var best = choices.Length - 1;
        return choices[Math.Clamp(preferences?.Find(path, 0) ?? best, 0, best)];
    }
}

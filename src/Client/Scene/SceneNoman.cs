/*
 * Runs the change between two scenes as one routine, controlled by three static fields that must
 * be set before this scene starts. Cleaning comes first, then new managers, then the reset of game
 * data, and the load of the next scene last. Between one frame, if nothing is asked for, and six,
 * if everything is, pass before that load.
 */
using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Sound;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Stage.Places;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Scene;

/// <summary>
/// The empty scene between any two others. It frees what the old scene has used, creates managers and data again if asked to, one step in
/// each frame, and loads the next scene.
/// </summary>
public sealed class SceneNoman : Component
{
    public static string s_nextScene = "";
    public static GameGlobal.ResetLevel s_resetLevel;
    public static bool s_garbageCollect;

    protected override void OnStart() => StartRoutine(Change());

    private static IEnumerator Change()
    {
        // While no next scene is set, nothing is freed or reset either.
        if (s_nextScene == "")
            yield break;
        // Kept in a local, so the steps after TakeApart still work on the same object.
        var game = GameGlobal.Instance!;
        var renewManagers = s_resetLevel.HasFlag(GameGlobal.ResetLevel.Instance);

        if (s_garbageCollect)
        {
            CleanUp(renewManagers);
            yield return null;
            game.ReleaseUnusedRenderTexture();
            yield return null;
            // Comes before the .NET collection, so that what scripts let go of can be collected
            // there.
            LuaManager.Instance?.GarbageCollect();
            // Aggressive: what the old scene leaves empty goes back to the system.
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
            yield return null;
        }
        if (renewManagers)
        {
            game.SetCameraActive(false);
            game.InitManagers();
            yield return null;
            game.SetCameraActive(true);
        }
        if (s_resetLevel.HasFlag(GameGlobal.ResetLevel.Data))
        {
            game.ResetAllGameData();
            yield return null;
        }
        yield return null;

        Scenes.Load(s_nextScene);
        // Cleared only now because CleanUp reads it too. The other two fields keep their values
        // for the next change unless they are set again.
        s_nextScene = "";
    }

    private static void CleanUp(bool renewManagers)
    {
        SoundManager.Instance?.CleanUpSoundClip();
        EffectPoolManager.Instance?.ClearAllEffect();
        var resources = ResourceManager.Instance;
        resources?.ClearRuntimeAnimTable();
        if (renewManagers)
        {
            // Replaces the finer steps below, which are for managers that live on.
            GameGlobal.TakeApart();
            return;
        }
        LoaderStage.ClearStage();
        UIWindowManager.Instance?.PurgeCachedWindows(forcePurgeAll: false);
        resources?.ResetInstanceCache();
        // Only before a fight are atlases released with unloadAsset set; the general release below
        // leaves it off.
        if (s_nextScene == "SceneFight")
            resources?.ReleaseTemporaryAssetBundleByType<Atlas>(unloadAsset: true);
        resources?.ReleaseTemporaryAssetBundle(unloadAsset: false);
    }
}

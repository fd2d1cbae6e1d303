using System.Collections;
using System.Globalization;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Content;
using Zvk.Client.Net.Rest;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Stage.Pad;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Schema;

namespace Zvk.Client.Combat.Flow;

// Loads the fight behind the loading bar, and leaves it.
public abstract partial class FightBase
{
    /// <summary>How much of the loading bar stands for making the actors, in percent.</summary>
    private const float ActorsPercent = 20;

    private const int EffectsPerFrame = 4;

    /// <summary>
    /// The paths in the data table where windows and scripts keep data of the fight. They are cleared when no other fight follows.
    /// </summary>
    private static readonly string[] _fightData =
        ["FightDataRecord", "FightActorInfo", "FightInitInfo", "FightPlayerCount", "FightPlayerID", "FightSupportMode"];

    /// <summary>Completes when all C# members that the fight's scripts use have been bound.</summary>
    private Task _scriptsReady = Task.CompletedTask;

    public IEnumerator CompleteStage()
    {
        _room = RoomState.Init;
        InstallImpl();
        FightLuaLogic.Instance!.SetWebSocketState(true);
        foreach (var part in Load())
        {
            // The player may have left the fight meanwhile.
            if (IsRoomLeave())
                yield break;
            yield return StartRoutine(part);
        }
    }

    /// <summary>Lets the scripts make an actor for each record.</summary>
    /// <param name="delay">Seconds to wait after each actor.</param>
    public IEnumerator CreateAllActors(float delay)
    {
        var wait = Convert.ToSingle(GetData("FightActorLoadWaitTime") ?? 0, CultureInfo.InvariantCulture);
        var keepsBundles = GetData("FightActorLoadUseCache") as bool? ?? true;
        var records = ActorManager.Instance!.GetGameInfoList();
        var share = GameLoading.Instance?.GetLoadingPerDelay(ActorsPercent, records.Count) ?? 0;
        for (var i = 0; i < records.Count; i++)
        {
            GameLoading.Instance?.AddLoadingProgress(share);
            FightLuaLogic.Instance!.CreateGameActor(records[i]);
            yield return new Seconds(delay);
            if (!keepsBundles)
                ResourceManager.Instance?.ReleaseTemporaryAssetBundle(unloadAsset: false);
            if (wait > 0)
                yield return new Seconds(wait);
        }
        FightLuaLogic.Instance!.CreateAllActors();
        yield return null;
    }

    private IEnumerable<IEnumerator> Load()
    {
        yield return FightLuaLogic.Instance!.InitGameWrap();
        yield return CreateAllActors(0);
        yield return EffectPoolManager.Instance!.InitPool(async: true, 0, EffectsPerFrame);
        yield return Await(_scriptsReady);
        yield return FightLuaLogic.Instance!.LoadGameEndWrap();
    }

    private static IEnumerator Await(Task task)
    {
        while (!task.IsCompleted)
            yield return null;
    }

    /// <summary>Calls <see cref="LeaveGameLua"/> after <paramref name="time"/> seconds of game time.</summary>
    public void TimeOutLeaveGameLua(string nextScene, float time)
    {
        StartRoutine(Leave());

        IEnumerator Leave()
        {
            yield return new Seconds(time);
            LeaveGameLua(nextScene);
        }
    }

    /// <summary>Ends this fight, clears away its actors, and loads what follows it.</summary>
    /// <param name="nextScene">"SceneCity" or "SceneBalance"; anything else is the name of the next stage.</param>
    public void LeaveGameLua(string nextScene)
    {
        var scripts = FightLuaLogic.Instance!;
        StopAllRoutines();
        scripts.StopAllRoutines();
        var toTown = nextScene is nameof(SceneCity) or nameof(SceneBalance);
        if (toTown && !GameLogic.IsLocalMode())
            BrannockManager.Instance?.StopWebSocket(WebSocketTag.FightService);
        _room = RoomState.Leave;
        UIBaseProcess.Instance?.SetLockFlag(LockInputFlag.GameLoading, false);
        scripts.SetWebSocketState(false);
        PadInputManager.Instance?.SetPadInputActive(false);
        ActorManager.Instance!.ClearAllActor();
        LeaveImpl();
        if (!toTown)
        {
            GameGlobal.Instance!.LoadGameLevel(nextScene);
            return;
        }
        foreach (var path in _fightData)
            SetData(path, null);
        GameGlobal.Instance!.ChangeLevel(nextScene);
    }
}

using Zvk.Client.Combat.States;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>
/// A track: it plays one side of an action, such as its movement or its sounds. Each action starts it again with <see cref="InitLogic"/>,
/// and <see cref="ClearLogic"/> stops it. <see cref="ActorStateManager.Init"/> lists all tracks. Times are seconds since the
/// action's animation began.
/// </summary>
public abstract class ActorLogicImpl
{
    private bool _isRunning;

    // Set by InitLogic, before any of the virtual methods below is called.
    protected ActorStateManager mManager { get; private set; } = null!;
    protected ActionLogicData mLogicData { get; private set; } = null!;

    public void InitLogic(ActorStateManager manager)
    {
        (mManager, mLogicData, _isRunning) = (manager, manager.mLogicData!, true);
        Init();
    }

    public void ClearLogic() => _isRunning = false;

    public void TickLogic(float time, float delta)
    {
        if (_isRunning)
            Tick(time, delta);
    }

    public void LateTickLogic(float time, float delta)
    {
        if (_isRunning)
            LateTick(time, delta);
    }

    protected virtual void Init() { }

    protected virtual void Tick(float time, float delta) { }

    protected virtual void LateTick(float time, float delta) { }

    /// <summary>Makes a list of flags, one for each entry of the action, all false.</summary>
    protected static void Reset(List<bool> done, int count)
    {
        done.Clear();
        for (var i = 0; i < count; i++)
            done.Add(false);
    }
}

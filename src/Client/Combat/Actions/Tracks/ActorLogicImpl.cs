using Zvk.Client.Combat.States;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>
/// Plays one side of an action: its movement, its sounds, and so on. Each action binds it anew; in between it does nothing. Times are
/// seconds into the action, on the clock of its animation.
/// </summary>
public abstract class ActorLogicImpl
{
    private bool _bound;

    // Only to be asked while it is bound, as in all that follows below.
    protected ActorStateManager mManager { get; private set; } = null!;
    protected ActionLogicData mLogicData { get; private set; } = null!;

    public void InitLogic(ActorStateManager manager)
    {
        (mManager, mLogicData, _bound) = (manager, manager.mLogicData!, true);
        Init();
    }

    public void ClearLogic() => _bound = false;

    public void TickLogic(float time, float delta)
    {
        if (_bound)
            Tick(time, delta);
    }

    public void LateTickLogic(float time, float delta)
    {
        if (_bound)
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

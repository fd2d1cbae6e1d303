using System.Numerics;
using Zvk.Client.Core.Objects;

namespace Zvk.Client.Combat.States;

// The way that the actor goes: by the pad, or to a place by itself.
public sealed partial class ActorStateManager
{
    /// <summary>Whoever is nearer than the root of this is there.</summary>
    private const float NearEnough = 0.1f;

    /// <summary>So much in a step is no progress, and after so long the place is given up.</summary>
    private const float NoProgress = 0.01f;
    private const float Patience = 1;

    private List<Vector3> _nextTargets = [];
    private Vector2 _target;
    private Vector2 _toTarget;
    private Vector3 _lastPlace;
    private Vector2 _input;
    private float _blocked;
    private bool _firstLeg;

    /// <summary>The new direction turns the actor round.</summary>
    public bool mDirectionChangeX { get; private set; }

    /// <summary>The direction has changed only in depth.</summary>
    public bool mDirectionChangeZ { get; private set; }

    /// <summary>Runs instead of walking. Scripts set it; the end of a run ends it.</summary>
    public bool mInDashInputMode;

    /// <summary>The direction of the action that runs.</summary>
    public Vector2 mMoveDir;

    public bool mAutoMove { get; private set; }

    /// <summary>How fast, in units a second. Scripts may hurry somebody; <see cref="mZMove"/> then makes the walk as fast.</summary>
    public float mAutoSpeed { get; set; }

    /// <summary>The actor goes straight to its target, whatever speed the action has.</summary>
    public bool mZMove;

    /// <summary>What the pad says: each part −1, 0 or 1. It ends the way to a place.</summary>
    public void NotifyInput(Vector2 dir)
    {
        CompareDirection(_input, dir);
        _input = GameUtility.GetNormalize2D(dir);
        if (dir != Vector2.Zero)
            StopAutoMove();
    }

    public Vector2 GetMoveDirection() => !mAutoMove ? _input : _toTarget == Vector2.Zero ? Vector2.Zero : Vector2.Normalize(_toTarget);

    /// <summary>False when the actor is there already.</summary>
    /// <param name="first">Arriving ends exactly before the target.</param>
    public bool SetAutoTarget(Vector3 target, bool first)
    {
        mAutoMove = Aim(new(target.X, target.Z));
        _blocked = 0;
        _lastPlace = _place.Position;
        _firstLeg = first;
        return mAutoMove;
    }

    /// <summary>Goes to one place after the other, and takes each from the list.</summary>
    public void SetAutoTargetList(List<Vector3> targetlist)
    {
        _nextTargets = targetlist;
        EnterNextTarget();
    }

    public void StopAutoMove()
    {
        mAutoMove = false;
        _toTarget = Vector2.Zero;
        _nextTargets.Clear();
    }

    private void UpdateAutoMove(float delta)
    {
        if (!mAutoMove)
            return;
        var (place, target) = (new Vector2(_place.Position.X, _place.Position.Z), _target);
        var step = mAutoSpeed * delta;
        var distance = Vector2.Distance(target, place);
        var way = distance == 0 ? Vector2.Zero : (target - place) / distance;
        Aim(target);
        if (distance <= 2 * step || Vector2.Distance(target, place + way * step) >= distance)
        {
            EnterNextTarget();
            if (!mAutoMove && _firstLeg)
                SetController(GameDefine.GetBornPoint(new(target.X - 2 * step * MathF.Sign(way.X), 0, target.Y)), fix: false);
        }

        var stuck = IsInState<ActorStateWalk>() && Vector3.Distance(_place.Position, _lastPlace) <= NoProgress;
        _blocked = stuck ? _blocked + delta : 0;
        if (_blocked >= Patience)
            EnterNextTarget();
        _lastPlace = _place.Position;
    }

    private void EnterNextTarget()
    {
        while (_nextTargets.Count > 0)
        {
            var next = _nextTargets[0];
            _nextTargets.RemoveAt(0);
            if (SetAutoTarget(next, first: false))
                return;
        }
        StopAutoMove();
    }

    /// <summary>False when it isn't worth the way.</summary>
    private bool Aim(Vector2 target)
    {
        var before = _toTarget;
        _toTarget = target - new Vector2(_place.Position.X, _place.Position.Z);
        if (_toTarget.LengthSquared() < NearEnough)
            return false;
        if (IsInState<ActorStateWalk>())
            CompareDirection(before, _toTarget);
        _target = target;
        return true;
    }

    private void CompareDirection(Vector2 before, Vector2 now)
    {
        mDirectionChangeX = GameUtility.IsDirectionChangeX(before, now, _place.Rotation);
        mDirectionChangeZ = GameUtility.IsDirectionChangeZ(before, now, _place.Rotation);
    }
}

using System.Numerics;
using Zvk.Client.Core.Objects;

namespace Zvk.Client.Combat.States;

// Where the actor walks: as the pad says, or by itself to a target.
public sealed partial class ActorStateManager
{
    /// <summary>The square of the distance at which a target counts as reached.</summary>
    private const float NearEnough = 0.1f;

    /// <summary>An actor that walks no farther than this in a step is blocked. After a second of that it gives the target up.</summary>
    private const float NoProgress = 0.01f;
    private const float Patience = 1;

    private List<Vector3> _nextTargets = [];
    private Vector2 _target;
    private Vector2 _toTarget;
    private Vector3 _lastPosition;
    private Vector2 _input;
    private float _blockedFor;
    private bool _stopsExactly;

    /// <summary>The direction has changed so that the actor has to turn round.</summary>
    public bool mDirectionChangeX { get; private set; }

    /// <summary>The direction has changed, but the actor needn't turn round for it.</summary>
    public bool mDirectionChangeZ { get; private set; }

    /// <summary>The actor runs instead of walking. Scripts set this; the end of a run resets it.</summary>
    public bool mInDashInputMode;

    /// <summary>The direction in which the current action moves.</summary>
    public Vector2 mMoveDir;

    public bool mAutoMove { get; private set; }

    /// <summary>
    /// The expected speed of a walk to a target, in units a second. Scripts that change it also set <see cref="mZMove"/>, or the actor
    /// keeps the speed of its action.
    /// </summary>
    public float mAutoSpeed { get; set; }

    /// <summary>The actor walks straight to its target with <see cref="mAutoSpeed"/>, whatever speed the action has.</summary>
    public bool mZMove;

    /// <summary>Takes over the direction of the pad: each component is −1, 0 or 1. It ends a walk to a target.</summary>
    public void NotifyInput(Vector2 dir)
    {
        CompareDirection(_input, dir);
        _input = GameUtility.GetNormalize2D(dir);
        if (dir != Vector2.Zero)
            StopAutoMove();
    }

    public Vector2 GetMoveDirection() => !mAutoMove ? _input : _toTarget == Vector2.Zero ? Vector2.Zero : Vector2.Normalize(_toTarget);

    /// <summary>Starts a walk to a target. Returns false when the actor is there already.</summary>
    /// <param name="first">The actor stops exactly in front of the target.</param>
    public bool SetAutoTarget(Vector3 target, bool first)
    {
        mAutoMove = Aim(new(target.X, target.Z));
        _blockedFor = 0;
        _lastPosition = _transform.Position;
        _stopsExactly = first;
        return mAutoMove;
    }

    /// <summary>Walks to one target after the other, and removes each from the list.</summary>
    public void SetAutoTargetList(List<Vector3> targets)
    {
        ArgumentNullException.ThrowIfNull(targets);
        _nextTargets = targets;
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
        var (position, target) = (new Vector2(_transform.Position.X, _transform.Position.Z), _target);
        var step = mAutoSpeed * delta;
        var distance = Vector2.Distance(target, position);
        var direction = distance == 0 ? Vector2.Zero : (target - position) / distance;
        Aim(target);
        if (distance <= 2 * step || Vector2.Distance(target, position + direction * step) >= distance)
        {
            EnterNextTarget();
            if (!mAutoMove && _stopsExactly)
                SetController(GameDefine.GetBornPoint(new(target.X - 2 * step * MathF.Sign(direction.X), 0, target.Y)), fix: false);
        }

        var stuck = IsInState<ActorStateWalk>() && Vector3.Distance(_transform.Position, _lastPosition) <= NoProgress;
        _blockedFor = stuck ? _blockedFor + delta : 0;
        if (_blockedFor >= Patience)
            EnterNextTarget();
        _lastPosition = _transform.Position;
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

    /// <summary>Updates the direction to the target. Returns false when the target is near enough already.</summary>
    private bool Aim(Vector2 target)
    {
        var before = _toTarget;
        _toTarget = target - new Vector2(_transform.Position.X, _transform.Position.Z);
        if (_toTarget.LengthSquared() < NearEnough)
            return false;
        if (IsInState<ActorStateWalk>())
            CompareDirection(before, _toTarget);
        _target = target;
        return true;
    }

    private void CompareDirection(Vector2 before, Vector2 after)
    {
        mDirectionChangeX = GameUtility.IsDirectionChangeX(before, after, _transform.Rotation);
        mDirectionChangeZ = GameUtility.IsDirectionChangeZ(before, after, _transform.Rotation);
    }
}

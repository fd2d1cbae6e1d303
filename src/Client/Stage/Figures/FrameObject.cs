using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>Lets a picture follow something that moves in steps: smoothly, but at once where that jumps.</summary>
public sealed class FrameObject
{
    private readonly record struct Place(int Frame, Vector3 Position, bool Jump);

    /// <summary>Places that the picture has not reached yet, the oldest first.</summary>
    private readonly List<Place> _places = new(30);
    private Place? _target;
    private Vector3 _velocity;

    public Transform? m_visualObject;

    /// <summary>Forgets all places. The picture jumps to the next one.</summary>
    public void Clear()
    {
        _places.Clear();
        _target = null;
    }

    internal void Add(int frame, Vector3 position, bool jump)
    {
        if (_places is [.., var last] && last.Frame == frame)
        {
            jump |= last.Jump;
            _places.RemoveAt(_places.Count - 1);
        }
        _places.Add(new(frame, position, jump));
    }

    internal void Follow(Transform logic, float delta)
    {
        if (m_visualObject.Alive() is not { } picture)
            return;
        var reached = 0;
        // Up to the first jump, which is seen for at least this frame; of the places before it only the last counts.
        while (reached < _places.Count)
        {
            var next = _places[reached++];
            _target = next with { Jump = next.Jump || _target is null };
            if (_target.Value.Jump)
                break;
        }
        _places.RemoveRange(0, reached);
        if (_target is not { } target)
            return;

        if (target.Jump)
        {
            picture.Position = target.Position;
            _velocity = Vector3.Zero;
        }
        else
        {
            picture.Position = Engine.Objects.Follow.Toward(picture.Position, target.Position, ref _velocity, GameDefine.LOGIC_DELTA_TIME, delta);
        }
        picture.Rotation = logic.Rotation;
        picture.LocalScale = logic.LocalScale;
    }
}

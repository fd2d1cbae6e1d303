using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Widgets.Events;

namespace Zvk.Client.Ui.Hud;

/// <summary>Keeps an object of the interface where the player sees an object of the scene, such as a fighter's head.</summary>
public sealed class UIFollowTarget : Component
{
    public Transform? target;

    /// <summary>The camera that draws the target.</summary>
    public Camera? gameCamera;

    /// <summary>The camera that draws this object.</summary>
    public Camera? uiCamera;

    /// <summary>This object never goes above this height, in its parent's space, wherever the target flies.</summary>
    public float highest = float.PositiveInfinity;

    private Vector3 _offset;

    /// <param name="offset">Added to the target's position in the world.</param>
    public void Init(Transform trans, Camera game, Camera ui, Vector3 offset) => (target, gameCamera, uiCamera, _offset) = (trans, game, ui, offset);

    /// <summary>
    /// Moves this object to where a point of the scene is seen, rounded down to whole units. Returns its position in the parent's space.
    /// </summary>
    public Vector3 RefreshUIPosition(Vector3 pos)
    {
        if (!gameCamera.IsAlive() || !uiCamera.IsAlive())
            return Vector3.Zero;
        var seen = gameCamera.WorldToViewport(pos + _offset);
        Transform.Position = EventCamera.ViewportToPlane(uiCamera, new(seen.X, seen.Y));
        var position = Transform.LocalPosition;
        return Transform.LocalPosition = new(MathF.Floor(position.X), MathF.Min(MathF.Floor(position.Y), highest), 0);
    }

    public Vector3 GetTargetPosition() => target.Alive()?.Position ?? Vector3.Zero;

    protected override void OnLateFrame()
    {
        if (target.IsAlive())
            RefreshUIPosition(target.Position);
    }
}

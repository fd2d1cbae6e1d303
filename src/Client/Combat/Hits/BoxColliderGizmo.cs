/*
 * Outlines the active box colliders of its object in red. Each late frame goes through the
 * components again between Begin and End, so a collider that was added, resized or switched off
 * meanwhile needs no notification.
 */
using Zvk.Client.Stage.Editors;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Combat.Hits;

/// <summary>Shows authors the edges of the box colliders on its object.</summary>
public sealed class BoxColliderGizmo : Component
{
    private HelpLines _lines = null!;

    protected override void OnCreated() => _lines = new SceneObject("HelpLines", Owner).Add<HelpLines>(static lines =>
        (lines.Color, lines.SortingLayer) = (new(1, 0, 0), GameLogic.g_SCREEN_EFFECT_FRONT));

    protected override void OnLateFrame()
    {
        _lines.Begin();
        foreach (var component in Owner.Components)
        {
            if (component is BoxCollider { IsActive: true, Bounds: var bounds })
                _lines.Box(bounds.Centre, bounds.Size);
        }
        _lines.End();
    }
}

using System.Numerics;
using Zvk.Client.Core.Events;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>What actions ask of the fight around them, and of its picture.</summary>
internal static class ShowEvents
{
    /// <summary>How far and how fast, to the side and up.</summary>
    public static readonly NamedEvent<Vector2, Vector2> CameraShake = new("SceneFight_CameraShake");

    /// <summary>An angle, and the seconds that it takes to get there.</summary>
    public static readonly NamedEvent<float, float> CameraFov = new("SceneFight_CameraFov");

    /// <summary>The pace of the whole fight.</summary>
    public static readonly NamedEvent<float> TimeScale = new("FightBase_TimeScale");

    /// <summary>Whether it comes back, in how many seconds, and what: a <see cref="SceneFadeEnum"/>.</summary>
    public static readonly NamedEvent<bool, float, int> SceneFade = new("SceneFight_SceneFade");

    /// <inheritdoc cref="SceneFade"/>
    public static readonly NamedEvent<bool, float, int> ActorFade = new("SceneFight_ActorFade");

    /// <summary>
    /// An effect of a hit that comes later: whose it is times 100 plus the seconds until then, the effect, the point, and who was hit.
    /// </summary>
    public static readonly NamedEvent<float, EffectObjectData, Vector3, Transform> DelayedEffect = new("FightBase_DelayShowEffect");
}

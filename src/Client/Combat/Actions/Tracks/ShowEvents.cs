using System.Numerics;
using Zvk.Client.Core.Events;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Events with which actions change the fight around them: its camera, its time scale and who is visible.</summary>
internal static class ShowEvents
{
    /// <summary>The range in hundredths of a unit, and the factor by which each swing changes it; x is sideways, y up.</summary>
    public static readonly NamedEvent<Vector2, Vector2> CameraShake = new("SceneFight_CameraShake");

    /// <summary>The field of view as a share of the usual one (0 returns to that), and the seconds that the change takes.</summary>
    public static readonly NamedEvent<float, float> CameraFov = new("SceneFight_CameraFov");

    /// <summary>The new time scale of the game.</summary>
    public static readonly NamedEvent<float> TimeScale = new("FightBase_TimeScale");

    /// <summary>Fades the front of the stage: whether it becomes visible, in how many seconds, and a <see cref="SceneFadeEnum"/>.</summary>
    public static readonly NamedEvent<bool, float, int> SceneFade = new("SceneFight_SceneFade");

    /// <summary>Fades actors: whether they become visible, in how many seconds, and which: a <see cref="SceneFadeEnum"/>.</summary>
    public static readonly NamedEvent<bool, float, int> ActorFade = new("SceneFight_ActorFade");

    /// <summary>Delays of <see cref="DelayedEffect"/> are shorter than this, in seconds.</summary>
    public const int LongestDelay = 100;

    /// <summary>
    /// Shows an effect of a hit later. The number is the attacker's id times <see cref="LongestDelay"/> plus the delay in seconds. Then
    /// come the effect, the point in the victim's local space, and the victim.
    /// </summary>
    public static readonly NamedEvent<float, EffectObjectData, Vector3, Transform> DelayedEffect = new("FightBase_DelayShowEffect");
}

using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Flow;

/// <summary>How a fight is set up. The template of its scene may say otherwise.</summary>
public sealed class FightConfig : SingletonBehaviour<FightConfig>
{
    /// <summary>How far from the middle the first of a team stands, and how far apart the others.</summary>
    public float m_TeamStartX = 2.4f;
    public float m_TeamIntervalX = 2.7f;
}

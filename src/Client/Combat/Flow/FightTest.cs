using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Flow;

/// <summary>Takes notes for whoever tries out a fight.</summary>
public sealed class FightTest : SingletonBehaviour<FightTest>
{
    public List<int> m_testLinkActors = [];
}

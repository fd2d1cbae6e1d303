using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Flow;

/// <summary>Values that scripts keep for test fights.</summary>
public sealed class FightTest : SingletonBehaviour<FightTest>
{
    public List<int> m_testLinkActors = [];
}

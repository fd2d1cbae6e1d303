using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Hits;

/// <summary>All attack boxes of a fight.</summary>
public sealed class AttackBoxManager : SingletonBehaviour<AttackBoxManager>
{
    public void UpdateAttackBox(float delta) { }
}

using Zvk.Client.Core.Managers;

namespace Zvk.Client.Stage.Effects;

/// <summary>Keeps effects for use again.</summary>
public sealed class EffectPoolManager : SingletonBehaviour<EffectPoolManager>
{
    public void ClearAllEffect() { }
}

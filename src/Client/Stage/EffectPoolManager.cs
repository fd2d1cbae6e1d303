using Zvk.Client.Core;

namespace Zvk.Client.Stage;

/// <summary>Keeps effects for use again.</summary>
public sealed class EffectPoolManager : SingletonBehaviour<EffectPoolManager>
{
    public void ClearAllEffect() { }
}

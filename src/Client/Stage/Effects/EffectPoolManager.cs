using System.Numerics;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Keeps effects for use again.</summary>
public sealed class EffectPoolManager : SingletonBehaviour<EffectPoolManager>
{
    /// <summary>The first who names an effect decides how it is kept.</summary>
    public void AddEffect(string name, int count, string layer, int order, bool persistent) { }

    public SceneObject? GetEffect(
        string name, Transform? trans, Vector3 position, Quaternion quaternion, Vector3 flipScale, float speed, bool loop, string layer, int order, bool persistent) => null;

    public System.Collections.IEnumerator InitPool(bool async, float delay, int numOneFrame) { yield return null; }
    public System.Collections.IEnumerator InitPoolInFight(bool async, float delay, int numOneFrame) { yield return null; }

    public void ClearAllEffect() { }
}

using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Bullets;

/// <summary>All bullets of a fight, and their steps.</summary>
public sealed class BulletPoolManager : SingletonBehaviour<BulletPoolManager>
{
    public void UpdateBullet(float delta) { }
    public void LateUpdateBullet(float delta) { }
    public void CollectFrameInfo() { }
    public void UpdateBulletRender(float delta) { }
    public void SetBulletRange(float min, float max) { }
}

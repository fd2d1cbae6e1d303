using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Bullets;

/// <summary>Keeps and updates all bullets of a fight. Idle ones are inactive, below this object.</summary>
public sealed class BulletPoolManager : SingletonBehaviour<BulletPoolManager>
{
    private const string Tag = "GamePlay";
    private const int BulletsPerActor = 10;

    private FightPool<BulletBase> _pool = null!;
    private int _order;
    private int _active;

    /// <summary>The left and the right edge of the stage.</summary>
    private (float Left, float Right) _range = (-100, 100);

    private List<BulletBase> Bullets => _pool.All;

    /// <summary>Whether bullets may fire further ones. Without a limit, those that fire their own kind would freeze the game.</summary>
    internal bool BulletsCanFire => _pool.InUse < GameDefine.MAX_ADDROLE_NUM;

    protected override void InitSingleton() => _pool = new("Logic/Bullet/BulletBase", this, GameDefine.MAX_ROUND_ACTOR_NUM * BulletsPerActor);

    /// <summary>Never null: when all are in use, another one is made.</summary>
    public SceneObject GetBullet(Vector3 pos, Quaternion rotation) => _pool.Take(pos, rotation);

    public void ReturnBullet(SceneObject obj) => _pool.Give(obj);

    /// <summary>Called in each fixed step, after the actors.</summary>
    public void UpdateBullet(float delta)
    {
        var couldFire = BulletsCanFire;
        _active = 0;
        for (var i = 0; i < Bullets.Count; i++)
        {
            if (!Bullets[i].Owner.Active)
                continue;
            _active++;
            Bullets[i].ManualUpdate(delta);
        }
        if (couldFire && !BulletsCanFire)
            GameDebug.LogWarning(Tag, $"{_pool.InUse} bullets at once: they fire no further ones");
    }

    public void LateUpdateBullet(float delta)
    {
        for (var i = 0; i < Bullets.Count; i++)
        {
            if (Bullets[i].Owner.Active)
                Bullets[i].ManualLateUpdate(delta);
        }
    }

    public void CollectFrameInfo()
    {
        for (var i = 0; i < Bullets.Count; i++)
        {
            if (Bullets[i].Owner.Active)
                Bullets[i].CollectFrameInfo();
        }
    }

    /// <summary>Called in each drawn frame.</summary>
    public void UpdateBulletRender(float delta)
    {
        for (var i = 0; i < Bullets.Count; i++)
        {
            if (Bullets[i].Owner.Active)
                Bullets[i].ManualUpdateRender(delta);
        }
    }

    /// <summary>The flying bullets that an actor has added with a control code.</summary>
    public List<BulletBase> GetBulletByControlCode(int uniqueID, int code) =>
        Bullets.FindAll(bullet => bullet.Owner.Active && bullet.GetControlCode() == code && bullet.GetOwnerID() == uniqueID);

    public BulletBase? GetBulletByUniqueID(int uniqueID)
    {
        if (uniqueID != 0)
            return Bullets.Find(bullet => bullet.Owner.Active && bullet.GetUniqueID() == uniqueID);
        GameDebug.LogWarning(Tag, "run here?");
        return null;
    }

    /// <summary>How many bullets were flying in the last step.</summary>
    public int GetActiveBulletCount() => _active;

    /// <summary>The sorting order for a new bullet, above all earlier ones. In fights with the pad depth decides instead.</summary>
    public int GetAddRoleOrder() => GameLogic.IsJoyStickMode() ? 0 : ++_order;

    public void SetBulletRange(float min, float max)
    {
        if (min < max)
            _range = (min, max);
        else
            GameDebug.LogWarning(Tag, "run here?");
    }

    /// <summary>The nearest place between the edges of the stage.</summary>
    public Vector3 FixBulletPos(Vector3 pos) => pos with { X = Math.Clamp(pos.X, _range.Left, _range.Right) };
}

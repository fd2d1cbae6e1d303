using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Bullets;

/// <summary>All bullets of a fight, and their steps. Idle ones lie hidden below this.</summary>
public sealed class BulletPoolManager : SingletonBehaviour<BulletPoolManager>
{
    private const string Tag = "GamePlay";
    private const int BulletsForEach = 10;

    private readonly List<BulletBase> _bullets = [];
    private Pool<BulletBase> _pool = null!;
    private SceneObject _idle = null!;
    private int _order;
    private int _active;

    /// <summary>The left and the right edge of the stage.</summary>
    private (float Left, float Right) _range = (-100, 100);

    protected override void InitSingleton()
    {
        _idle = new(nameof(BulletPoolManager), Owner);
        _pool = new(Make, PoolOrder.FirstMade);
        _pool.Fill(GameDefine.MAX_ROUND_ACTOR_NUM * BulletsForEach);
    }

    /// <summary>There are always enough.</summary>
    public SceneObject GetBullet(Vector3 pos, Quaternion rotation)
    {
        var bullet = _pool.Take().Owner;
        bullet.SetParent(null);
        (bullet.Transform.Position, bullet.Transform.Rotation) = (pos, rotation);
        bullet.Active = true;
        return bullet;
    }

    public void ReturnBullet(SceneObject obj)
    {
        obj.SetParent(_idle);
        obj.Active = false;
        _pool.Give(obj.Get<BulletBase>()!);
    }

    /// <summary>A step, after those of the actors.</summary>
    public void UpdateBullet(float delta)
    {
        _active = 0;
        for (var i = 0; i < _bullets.Count; i++)
        {
            if (!_bullets[i].Owner.Active)
                continue;
            _active++;
            _bullets[i].ManualUpdate(delta);
        }
    }

    public void LateUpdateBullet(float delta)
    {
        for (var i = 0; i < _bullets.Count; i++)
        {
            if (_bullets[i].Owner.Active)
                _bullets[i].ManualLateUpdate(delta);
        }
    }

    public void CollectFrameInfo()
    {
        for (var i = 0; i < _bullets.Count; i++)
        {
            if (_bullets[i].Owner.Active)
                _bullets[i].CollectFrameInfo();
        }
    }

    /// <summary>In each drawn frame.</summary>
    public void UpdateBulletRender(float delta)
    {
        for (var i = 0; i < _bullets.Count; i++)
        {
            if (_bullets[i].Owner.Active)
                _bullets[i].ManualUpdateRender(delta);
        }
    }

    /// <summary>Those that an actor has sent out under a code.</summary>
    public List<BulletBase> GetBulletByControlCode(int uniqueID, int code) =>
        _bullets.FindAll(bullet => bullet.Owner.Active && bullet.GetControlCode() == code && bullet.GetOwnerID() == uniqueID);

    public BulletBase? GetBulletByUniqueID(int uniqueID)
    {
        if (uniqueID != 0)
            return _bullets.Find(bullet => bullet.Owner.Active && bullet.GetUniqueID() == uniqueID);
        GameDebug.LogWarning(Tag, "run here?");
        return null;
    }

    /// <summary>In the last step.</summary>
    public int GetActiveBulletCount() => _active;

    /// <summary>Each is drawn over those before it; with the pad depth decides.</summary>
    public int GetAddRoleOrder() => GameLogic.IsJoyStickMode() ? 0 : ++_order;

    public void SetBulletRange(float min, float max)
    {
        if (min < max)
            _range = (min, max);
        else
            GameDebug.LogWarning(Tag, "run here?");
    }

    /// <summary>Back onto the stage.</summary>
    public Vector3 FixBulletPos(Vector3 pos) => pos with { X = Math.Clamp(pos.X, _range.Left, _range.Right) };

    private BulletBase Make()
    {
        var place = ResourceManager.Instance!.InstantiateTemplateAndResetShader("Logic/Bullet/BulletBase", Vector3.Zero, Quaternion.Identity)!;
        place.SetParent(_idle);
        place.Active = false;
        var bullet = place.Get<BulletBase>()!;
        _bullets.Add(bullet);
        return bullet;
    }
}

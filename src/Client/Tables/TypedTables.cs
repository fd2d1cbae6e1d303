/*
 * Binds each row type to its key, so that lookups take plain field values. The lambda given to the
 * base class builds the key of a row while the table loads; Get builds the same key from its
 * arguments and looks it up in the base class's index. Both must name the fields in the same
 * order. Get returns null for an unknown key, and the first of several rows with equal keys.
 * XlsxData creates the tables through a new() constraint, so their constructors must stay without
 * parameters.
 */
using Zvk.Schema;

namespace Zvk.Client.Tables;

// One class for each table that C# code reads. Its Get method takes the fields of the key in their order.

public sealed class XlxsDataActorCombo() : XlsxTable<ActorCombo, XlsxKey<int, int, int>>(static row => new(row.ActorId, row.CardCount, row.SCount))
{
    /// <summary>
    /// The three fields are all ints, so arguments in the wrong order still compile and just find
    /// another row or none.
    /// </summary>
    public ActorCombo? Get(int actor_id, int card_count, int s_count) => Get(new(actor_id, card_count, s_count));
}

public sealed class XlxsDataActorConfig() : XlsxTable<ActorConfig, XlsxKey<int>>(static row => new(row.Id))
{
    /// <summary>
    /// The key type is written out because a bare new(id) would bind to this Get itself, which
    /// takes an int.
    /// </summary>
    public ActorConfig? Get(int id) => Get(new XlsxKey<int>(id));
}

public sealed class XlxsDataActorLink() : XlsxTable<ActorLink, XlsxKey<int>>(static row => new(row.LinkID))
{
    public ActorLink? Get(int linkID) => Get(new XlsxKey<int>(linkID));
}

public sealed class XlxsDataActorSkill() : XlsxTable<ActorSkill, XlsxKey<int>>(static row => new(row.SkillId))
{
    public ActorSkill? Get(int skill_id) => Get(new XlsxKey<int>(skill_id));
}

public sealed class XlxsDataBuffData() : XlsxTable<BuffData, XlsxKey<int, int>>(static row => new(row.Id, row.Owner))
{
    /// <summary>
    /// An id may occur once for each owner: rows (7, 1) and (7, 2) are both found, while a second
    /// (7, 1) only causes a warning.
    /// </summary>
    public BuffData? Get(int id, int owner) => Get(new(id, owner));
}

public sealed class XlxsDataBulletConfig() : XlsxTable<BulletConfig, XlsxKey<int>>(static row => new(row.Id))
{
    public BulletConfig? Get(int id) => Get(new XlsxKey<int>(id));
}

public sealed class XlxsDataCartoonActorName() : XlsxTable<CartoonActorName, XlsxKey<int>>(static row => new(row.Id))
{
    public CartoonActorName? Get(int id) => Get(new XlsxKey<int>(id));
}

public sealed class XlxsDataCartoonConfig() : XlsxTable<CartoonConfig, XlsxKey<int>>(static row => new(row.Id))
{
    public CartoonConfig? Get(int id) => Get(new XlsxKey<int>(id));
}

public sealed class XlxsDataCompatNotch() : XlsxTable<CompatNotch, XlsxKey<string>>(static row => new(row.Model))
{
    /// <summary>
    /// Matches the whole text exactly, including upper and lower case.
    /// </summary>
    public CompatNotch? Get(string model) => Get(new XlsxKey<string>(model));
}

public sealed class XlxsDataDungeonMonster() : XlsxTable<DungeonMonster, XlsxKey<int>>(static row => new(row.DungeonID))
{
    public DungeonMonster? Get(int dungeonID) => Get(new XlsxKey<int>(dungeonID));
}

public sealed class XlxsDataMonsterInfo() : XlsxTable<MonsterInfo, XlsxKey<int>>(static row => new(row.MonsterID))
{
    public MonsterInfo? Get(int monsterID) => Get(new XlsxKey<int>(monsterID));
}

/// <summary>
/// Has no key, so rows are reached by position or enumeration, and repeated ones cause no warning.
/// </summary>
public sealed class XlxsDataRefreshPrice : XlsxTable<RefreshPrice>;

public sealed class XlxsDataSceneConfig() : XlsxTable<SceneConfig, XlsxKey<string>>(static row => new(row.SceneName))
{
    public SceneConfig? Get(string sceneName) => Get(new XlsxKey<string>(sceneName));
}

public sealed class XlxsDataSkillCamera() : XlsxTable<SkillCamera, XlsxKey<int>>(static row => new(row.SkillId))
{
    public SkillCamera? Get(int skill_id) => Get(new XlsxKey<int>(skill_id));
}

public sealed class XlxsDataSort() : XlsxTable<Sort, XlsxKey<uint>>(static row => new(row.Id))
{
    public Sort? Get(uint id) => Get(new XlsxKey<uint>(id));
}

public sealed class XlxsDataUIWindowConfig() : XlsxTable<UIWindowConfig, XlsxKey<string>>(static row => new(row.Name))
{
    public UIWindowConfig? Get(string name) => Get(new XlsxKey<string>(name));
}

public sealed class XlxsDataUniqueWeaponInfo() : XlsxTable<UniqueWeaponInfo, XlsxKey<uint>>(static row => new(row.Id))
{
    public UniqueWeaponInfo? Get(uint id) => Get(new XlsxKey<uint>(id));
}

public sealed class XlxsDataUniqueWeaponSkill() : XlsxTable<UniqueWeaponSkill, XlsxKey<int, int>>(static row => new(row.Id, row.Phase))
{
    /// <summary>
    /// Null also when the id exists, but not with this phase.
    /// </summary>
    public UniqueWeaponSkill? Get(int id, int phase) => Get(new(id, phase));
}

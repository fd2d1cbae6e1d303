using System.Reflection;
using System.Runtime.CompilerServices;
using Zvk.Client.Content;

namespace Zvk.Client.Tables;

/// <summary>
/// The tables that C# code reads. Each is loaded once, on first use. A missing file gives an empty table; a damaged one throws once, and
/// keeps the rows before the damage.
/// </summary>
public sealed class XlsxData
{
    /// <summary>Loads the table of scenes at once.</summary>
    public XlsxData() => _ = SceneConfig;

    public XlxsDataActorCombo ActorCombo => field ?? Read(ref field);
    public XlxsDataActorConfig ActorConfig => field ?? Read(ref field);
    public XlxsDataActorLink ActorLink => field ?? Read(ref field);
    public XlxsDataActorSkill ActorSkill => field ?? Read(ref field);
    public XlxsDataBuffData BuffData => field ?? Read(ref field);
    public XlxsDataBulletConfig BulletConfig => field ?? Read(ref field);
    public XlxsDataCartoonActorName CartoonActorName => field ?? Read(ref field);
    public XlxsDataCartoonConfig CartoonConfig => field ?? Read(ref field);
    public XlxsDataCompatNotch CompatNotch => field ?? Read(ref field);
    public XlxsDataDungeonMonster DungeonMonster => field ?? Read(ref field);
    public XlxsDataMonsterInfo MonsterInfo => field ?? Read(ref field);
    public XlxsDataRefreshPrice RefreshPrice => field ?? Read(ref field);
    public XlxsDataSceneConfig SceneConfig => field ?? Read(ref field);
    public XlxsDataSkillCamera SkillCamera => field ?? Read(ref field);
    public XlxsDataSort Sort => field ?? Read(ref field);
    public XlxsDataUIWindowConfig UIWindowConfig => field ?? Read(ref field);
    public XlxsDataUniqueWeaponInfo UniqueWeaponInfo => field ?? Read(ref field);
    public XlxsDataUniqueWeaponSkill UniqueWeaponSkill => field ?? Read(ref field);

    /// <summary>Loads all tables that were not used yet. Stops at a damaged one.</summary>
    public void LoadAll()
    {
        foreach (var table in typeof(XlsxData).GetProperties())
            table.GetValue(this, BindingFlags.DoNotWrapExceptions, binder: null, index: null, culture: null);
    }

    private static T Read<T>(ref T? field, [CallerMemberName] string table = "") where T : XlsxTable, new()
    {
        // Set before anything can fail, so that a damaged table isn't loaded again.
        field = new();
        if (ResourceManager.Instance?.GetBytes($"Data/Xlsx/{table}") is { } bytes)
            field.Load(new MemoryStream(bytes, writable: false));
        return field;
    }
}

using Zvk.Engine.Templates;

namespace Zvk.Client.Combat.Flow;

/// <summary>A team of a fight that developers try out; see <see cref="FightConfig"/>.</summary>
[OwnedData]
public sealed class FCTeamInfo
{
    public List<FCPlayerInfo> playerList = [];
}

[OwnedData]
public sealed class FCPlayerInfo
{
    public string playerId = "";
    public List<FCActorGroup> actorGroupList = [];

    public FCPlayerInfo() { }

    /// <summary>Makes a group for each main actor. Where the other lists are null or too short, their ids are 0.</summary>
    public FCPlayerInfo(List<uint> mainActorIds, List<uint>? subActorIds, List<uint>? weaponIds, int teamId)
    {
        playerId = $"TestPlayer{teamId}";
        for (var i = 0; i < mainActorIds.Count; i++)
            actorGroupList.Add(new(mainActorIds[i], subActorIds?.ElementAtOrDefault(i) ?? 0, weaponIds?.ElementAtOrDefault(i) ?? 0));
    }

    public FCPlayerInfo(uint actor1, uint actor2, uint actor3, uint sub1, uint sub2, uint sub3) :
        this([actor1, actor2, actor3], [sub1, sub2, sub3], null, teamId: 2)
    { }
}

/// <summary>A fighter with its assist, and the weapon of each.</summary>
[OwnedData]
public sealed class FCActorGroup
{
    public uint id;
    public uint potentialLevel;
    public uint uniqueWeaponId;
    public uint uniqueWeaponPhase;
    public List<FCSpecial> specials = [];
    public uint sub_id;
    public uint sub_uniqueWeaponId;
    public uint sub_uniqueWeaponPhase;
    public uint sub_potentialLevel;
    public List<FCSpecial> sub_specials = [];

    public FCActorGroup() { }

    public FCActorGroup(uint mainActorId, uint subActorId, uint mainWeaponId) => (id, sub_id, uniqueWeaponId) = (mainActorId, subActorId, mainWeaponId);
}

[OwnedData]
public sealed class FCSpecial
{
    public uint specialIndex;
    public uint level;
}

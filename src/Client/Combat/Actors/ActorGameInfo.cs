using System.Numerics;
using Google.Protobuf.Collections;
using Zvk.Client.Core.Logging;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actors;

/// <summary>The data of an actor in this fight: the server's record, and what scripts and fights add to it.</summary>
public sealed class ActorGameInfo
{
    private const int AttributeHp = 1;
    private const int HpWithoutData = 1000;

    /// <summary>The number of weapons in a team. Their seats follow all others.</summary>
    private const int Weapons = 3;

    public RoundActorInfo m_Info = null!;
    public ACTOR_TYPE m_actorType = ACTOR_TYPE.AT_None;
    public string m_playerID = "";

    public Vector3 m_bornPos;
    public Quaternion m_bornDir = Quaternion.Identity;

    /// <summary>The current seat; 0 after the actor has fallen.</summary>
    public int m_seat;

    /// <summary>The seat that it takes with <see cref="ActorManager.FixAllActorSeat"/>; 0 for none.</summary>
    public int m_fixSeat;

    public int[] m_paletteList = [0];

    /// <summary>0 until <see cref="MaxHp"/> is read for the first time.</summary>
    public int m_maxHp;
    public int m_linkID;

    /// <summary>The actor's scale, and height and width of the box in which it can be hit. Without them nobody can hit it.</summary>
    public float m_configScale = 1;
    public float m_configHitH;
    public float m_configHitW;

    public int m_poseActionCount;
    public string m_weaponCmd = "";
    public int m_weaponTarget;
    public string m_weaponDefense = "";
    public float m_weaponVolumVal;
    public int m_weaponSkillId;

    public int UniqueID => m_Info.UniqueID;
    public int ActorID => (int)m_Info.ActorInfo.Id;
    public int Team => m_Info.Team;

    /// <summary>The seat that the server gave it.</summary>
    public int Seat => m_Info.Seat;
    public bool IsAssist => m_Info.IsAssist;
    public int CloseID => m_Info.CloseID;
    public int BaseSeat => m_Info.BaseSeat;
    public int Sequence => m_Info.Sequence;
    public RepeatedField<DynamicSTAttr> DynamicAttrsList => m_Info.DynamicAttrs;
    public RepeatedField<STAttr> BaseAttrsList => m_Info.ActorInfo.Attrs;

    public bool IsWeapon => BaseSeat > GameDefine.MAX_ROUND_ACTOR_NUM && BaseSeat <= GameDefine.MAX_ROUND_ACTOR_NUM + Weapons;

    public int MaxHp
    {
        get
        {
            if (m_maxHp == 0)
                m_maxHp = BaseAttrsList.FirstOrDefault(static attribute => attribute.Type == AttributeHp)?.Value ?? 0;
            if (m_maxHp == 0)
            {
                GameDebug.LogWarning("Actor", "NO HP");
                m_maxHp = HpWithoutData;
            }
            return m_maxHp;
        }
    }

    public int Hp
    {
        get => (int)DynamicAttrsList[0].Value;
        set => DynamicAttrsList[0].Value = value;
    }

    public void InitAttribute(RoundActorInfo info) => (m_Info, m_seat) = (info, info.Seat);

    /// <summary>Fills in the record for an actor that no server knows, to try something out.</summary>
    public void DebugInit(int debugID) => InitAttribute(new()
    {
        UniqueID = debugID,
        ActorInfo = new() { Id = (uint)debugID, Attrs = { new STAttr { Type = AttributeHp, Value = HpWithoutData } } },
        DynamicAttrs = { new DynamicSTAttr { Type = AttributeHp, Value = HpWithoutData } },
    });
}

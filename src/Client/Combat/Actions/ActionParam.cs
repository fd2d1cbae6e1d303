using System.Numerics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

/// <summary>How an action starts. Position and speed are those of the moment when the command was sent.</summary>
public sealed class ActionParam
{
    /// <summary>The number of the action in the fight.</summary>
    public int mActionID;

    /// <summary>The id of the actor; 0 for an added role.</summary>
    public int mUniqueID;
    public int mAddRoleID;
    public string mAction = "";

    public Vector2 mDirection;
    public Vector3 mPosition;
    public Vector3 mBaseSpeed;
    public Vector3 mAddSpeed;

    // The freeze after a hit, and the seconds until the pose is held.
    public float mFreezeStart;
    public float mRetainStart;
    public float mFreezeDuration;
    public bool mFreezeMotion;

    /// <summary>Where the hit moves its victim.</summary>
    public ChangePosData? mChangePos = new();

    // Whether an attacker carries the actor along, at which offset, and the attacker's id.
    public bool mBind;
    public Vector2 mBindPos;
    public int mBindID;

    /// <summary>The command that holds this is in use. It is free again when its action starts.</summary>
    public bool mIsUsing;

    /// <summary>The name of the attacker's action.</summary>
    public string mOtherAction = "";
}

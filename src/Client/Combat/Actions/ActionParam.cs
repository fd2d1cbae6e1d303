using System.Numerics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

/// <summary>How an action is to begin, as things stood when it was sent.</summary>
public sealed class ActionParam
{
    /// <summary>Its number, among all actions of the fight.</summary>
    public int mActionID;

    /// <summary>Who acts; 0 for an added role.</summary>
    public int mUniqueID;
    public int mAddRoleID;
    public string mAction = "";

    public Vector2 mDirection;
    public Vector3 mPosition;
    public Vector3 mBaseSpeed;
    public Vector3 mAddSpeed;

    // The pause after a hit, and when the pose is held.
    public float mFreezeStart;
    public float mRetainStart;
    public float mFreezeDuration;
    public bool mFreezeMotion;

    /// <summary>Where the blow puts its victim.</summary>
    public ChangePosData? mChangePos = new();

    // Whom it hangs on to, and how far from there.
    public bool mBind;
    public Vector2 mBindPos;
    public int mBindID;

    /// <summary>The command belongs to somebody until its action begins.</summary>
    public bool mIsUsing;

    /// <summary>What the attacker did.</summary>
    public string mOtherAction = "";
}

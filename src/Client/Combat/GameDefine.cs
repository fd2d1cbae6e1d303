using System.Numerics;

namespace Zvk.Client.Combat;

/// <summary>What the rules of fights have fixed.</summary>
public static class GameDefine
{
    /// <summary>Cameras draw into the global picture instead of the window.</summary>
    public static bool g_EnableRenderTexture { get; set; }

    /// <summary>The two ways that somebody in a fight can face.</summary>
    public static readonly Quaternion LEFT = new(0, 1, 0, 0);
    public static readonly Quaternion RIGHT = Quaternion.Identity;

    /// <summary>A point that no camera sees.</summary>
    public static readonly Vector3 g_InfinitePos = new(0, -20000, 0);

    /// <summary>How many actors' animations stay loaded; 0 for no limit, and none outlives its scene.</summary>
    public static int g_HoldRoleCount { get; set; }

    public static void InitGameDefine() { }
}

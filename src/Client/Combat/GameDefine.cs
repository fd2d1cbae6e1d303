namespace Zvk.Client.Combat;

/// <summary>What the rules of fights have fixed.</summary>
public static class GameDefine
{
    /// <summary>Cameras draw into the global picture instead of the window.</summary>
    public static bool g_EnableRenderTexture { get; set; }

    public static void InitGameDefine() { }
}

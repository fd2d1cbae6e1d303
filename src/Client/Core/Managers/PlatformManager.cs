namespace Zvk.Client.Core.Managers;

/// <summary>Remembers for the scripts whether one of the publisher's platforms has launched the game.</summary>
public sealed class PlatformManager : SingletonBehaviour<PlatformManager>
{
    /// <summary>
    /// Set when this platform has launched the game, even before the manager exists. The next read of the property takes the value over
    /// and clears it.
    /// </summary>
    public static bool checkFromPibboGameCenter;

    /// <inheritdoc cref="checkFromPibboGameCenter"/>
    public static bool checkFromVeskGameCenter;

    public static bool IsNeedVeskAutoLogin;
    public static bool IsNeedPibboAutoLogin;

    private bool _fromPibbo;
    private bool _fromVesk;

    public bool IsPibboGameCenter
    {
        get => TakeOver(ref checkFromPibboGameCenter, ref _fromPibbo);
        set => _fromPibbo = value;
    }

    public bool IsVeskGameCenter
    {
        get => TakeOver(ref checkFromVeskGameCenter, ref _fromVesk);
        set => _fromVesk = value;
    }

    public bool IsNeedResetGame { get; set; } = true;
    public int PibboVipLv { get; set; }

    private static bool TakeOver(ref bool launched, ref bool flag)
    {
        flag |= launched;
        launched = false;
        return flag;
    }
}

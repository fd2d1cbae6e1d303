namespace Zvk.Client.Core.Managers;

/// <summary>How the publisher's platforms launched the game, kept for the scripts.</summary>
public sealed class PlatformManager : SingletonBehaviour<PlatformManager>
{
    /// <summary>News of a launch, left here even before the manager exists. The next read of the property takes it over.</summary>
    public static bool checkFromPibboGameCenter;

    /// <inheritdoc cref="checkFromPibboGameCenter"/>
    public static bool checkFromVeskGameCenter;

    public static bool IsNeedVeskAutoLogin;
    public static bool IsNeedPibboAutoLogin;

    private bool _fromPibbo;
    private bool _fromVesk;

    public bool IsPibboGameCenter
    {
        get => TakeNews(ref checkFromPibboGameCenter, ref _fromPibbo);
        set => _fromPibbo = value;
    }

    public bool IsVeskGameCenter
    {
        get => TakeNews(ref checkFromVeskGameCenter, ref _fromVesk);
        set => _fromVesk = value;
    }

    public bool IsNeedResetGame { get; set; } = true;
    public int PibboVipLv { get; set; }

    private static bool TakeNews(ref bool news, ref bool flag)
    {
        flag |= news;
        news = false;
        return flag;
    }
}

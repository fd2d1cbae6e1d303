namespace Zvk.Client.Combat;

/// <summary>Who decides a fight: this device or a server.</summary>
public enum NET_MODE
{
    NM_LOCAL = 0,
    NM_REMOTE = 1,
}

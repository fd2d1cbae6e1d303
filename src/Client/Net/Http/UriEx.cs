using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Text.RegularExpressions;
using Zvk.Client.Content;

namespace Zvk.Client.Net.Http;

/// <summary>
/// An absolute address together with the IP address that was chosen for its server. It is looked up again only after a connection to it
/// has failed.
/// </summary>
public sealed partial class UriEx : Uri
{
    public IPAddress? IPAddress { get; set; }

    /// <summary>The address as logs may show it: no user information, no tokens or passwords.</summary>
    public string LogText => _logText ??= HideSecrets(GetComponents(UriComponents.HttpRequestUrl, UriFormat.UriEscaped));

    /// <summary>Whether nobody on the way can change the data: it is encrypted, or never leaves this machine.</summary>
    public bool IsSafe => Scheme is "https" or "wss" || IsLoopback;

    /// <summary>The number of the last failed connection to each IP address. Later ones have higher numbers.</summary>
    private static readonly ConcurrentDictionary<IPAddress, long> _failures = new();
    private static long _failureCount;

    private string? _logText;

    public UriEx(string url) : base(url, UriKind.Absolute)
    {
        // On systems whose paths begin with a slash, "/name" counts as the address of a file.
        if (IsFile)
            throw new UriFormatException("Not an address on a network.");
    }

    public static string HideSecrets(string address) => Secrets().Replace(address, "***");

    /// <summary>Returns null if the host has no address, or no IPv4 address while IPv4 is forced.</summary>
    public async ValueTask<IPAddress?> ResolveAsync() =>
        IPAddress ??= Choose(await Dns.GetHostAddressesAsync(DnsSafeHost).ConfigureAwait(false), ConfigDataManager.Instance?.enableForceIPV4 ?? true);

    /// <summary>No connection to the chosen IP address could be opened. The next attempt takes another one if the host has several.</summary>
    internal void GiveUpAddress()
    {
        if (IPAddress is { } address)
            _failures[address] = Interlocked.Increment(ref _failureCount);
        IPAddress = null;
    }

    /// <summary>
    /// Returns the first address to which connections don't fail. If they have failed to all, it is the one whose last failure is the oldest,
    /// so that each gets its turn.
    /// </summary>
    internal static IPAddress? Choose(IPAddress[] addresses, bool onlyIPv4) =>
        addresses.Where(address => !onlyIPv4 || address.AddressFamily == AddressFamily.InterNetwork).MinBy(static address => _failures.GetValueOrDefault(address));

    [GeneratedRegex(@"(?<=/Auth/)[^/?#]+|(?<=[?&][^=&]*(?:token|password|secret|session|auth)[^=&]*=)[^&#]+", RegexOptions.IgnoreCase)]
    private static partial Regex Secrets();
}

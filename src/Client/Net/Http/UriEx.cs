using System.Net;
using System.Net.Sockets;
using System.Text.RegularExpressions;
using Zvk.Client.Content;

namespace Zvk.Client.Net.Http;

/// <summary>An absolute address together with the server's chosen IP address, which is looked up at most once.</summary>
public sealed partial class UriEx : Uri
{
    public IPAddress? IPAddress { get; set; }

    /// <summary>The address as logs may show it: no user information, no tokens or passwords.</summary>
    public string LogText => _logText ??= HideSecrets(GetComponents(UriComponents.HttpRequestUrl, UriFormat.UriEscaped));

    /// <summary>Whether nobody on the way can change the data: it is encrypted, or never leaves this machine.</summary>
    public bool IsSafe => Scheme is "https" or "wss" || IsLoopback;

    private string? _logText;

    public UriEx(string url) : base(url, UriKind.Absolute)
    {
        // On systems whose paths begin with a slash, "/name" counts as the address of a file.
        if (IsFile)
            throw new UriFormatException("Not an address on a network.");
    }

    public static string HideSecrets(string address) => Secrets().Replace(address, "***");

    /// <summary>The first address of the host, or its first IPv4 address while IPv4 is forced; null when there is none.</summary>
    public async ValueTask<IPAddress?> ResolveAsync()
    {
        if (IPAddress is not null)
            return IPAddress;

        var addresses = await Dns.GetHostAddressesAsync(DnsSafeHost).ConfigureAwait(false);
        var onlyIPv4 = ConfigDataManager.Instance?.enableForceIPV4 ?? true;
        return IPAddress = Array.Find(addresses, address => !onlyIPv4 || address.AddressFamily == AddressFamily.InterNetwork);
    }

    [GeneratedRegex(@"(?<=/Auth/)[^/?#]+|(?<=[?&][^=&]*(?:token|password|secret|session|auth)[^=&]*=)[^&#]+", RegexOptions.IgnoreCase)]
    private static partial Regex Secrets();
}

using System.Net;

namespace Zvk.Client.Net.Http;

/// <summary>One server end point. Addresses that differ only in path, query or user share it.</summary>
public readonly record struct UriKey(string Scheme, string Host, int Port)
{
    public bool IsLoopback => Host == "localhost" || (IPAddress.TryParse(Host, out var address) && IPAddress.IsLoopback(address));

    public UriKey(UriEx uri) : this(uri.Scheme, uri.Host, uri.Port)
    {
    }
}

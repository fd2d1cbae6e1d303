namespace Zvk.Client.Net.Http;

/// <summary>One server end point. Addresses that differ only in path, query or user share it.</summary>
public readonly record struct UriKey(string Scheme, string Host, int Port)
{
    public UriKey(UriEx uri) : this(uri.Scheme, uri.Host, uri.Port)
    {
    }
}

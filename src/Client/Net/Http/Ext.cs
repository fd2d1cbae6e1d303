using System.Security.Cryptography;
using System.Text;

namespace Zvk.Client.Net.Http;

public static class Ext
{
    public static string ToBase64(object? value) => Convert.ToBase64String(Encoding.UTF8.GetBytes(value?.ToString() ?? ""));

    /// <summary>32 lower-case hexadecimal digits.</summary>
    public static string ToMD5(string text) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    public static Stream CopyTo(Stream source, Stream destination, int bufferLength)
    {
        source.CopyTo(destination, bufferLength);
        destination.Flush();
        return destination;
    }
}

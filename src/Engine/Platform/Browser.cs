using System.ComponentModel;
using System.Diagnostics;

namespace Zvk.Engine.Platform;

/// <summary>Opens web pages in the system's browser.</summary>
public static class Browser
{
    /// <summary>
    /// The program that opens an address. It gets the address as its only argument, without a shell in between.
    /// Not used on Windows.
    /// </summary>
    public static string Opener { get; set; } = OperatingSystem.IsMacOS() ? "open" : "xdg-open";

    /// <summary>Opens a web page. False for any other address, such as that of a program: web pages and scripts choose what is opened.</summary>
    public static bool Open(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var page) || page.Scheme is not ("http" or "https"))
        {
            Log.Warning($"Not a web address: {address}");
            return false;
        }
        var start = OperatingSystem.IsWindows()
            ? new ProcessStartInfo(page.AbsoluteUri) { UseShellExecute = true }
            : new ProcessStartInfo(Opener, [page.AbsoluteUri]);
        try
        {
            Process.Start(start)?.Dispose();
            return true;
        }
        catch (Win32Exception error)
        {
            Log.Warning($"No browser to open {page.AbsoluteUri}: {error.Message}");
            return false;
        }
    }
}

using System.ComponentModel;
using System.Diagnostics;

namespace Zvk.Tests;

/// <summary>Some tests need a full disk or a read-only one. A program can mount its own where the system lets users do so.</summary>
public static class OwnDisk
{
    public static bool IsMissing
    {
        get
        {
            try
            {
                using var trial = Process.Start(new ProcessStartInfo("unshare", ["-rm", "mount", "-t", "tmpfs", "tmpfs", "/mnt"]) { RedirectStandardError = true })!;
                trial.WaitForExit();
                return trial.ExitCode != 0;
            }
            catch (Win32Exception)
            {
                return true;
            }
        }
    }
}

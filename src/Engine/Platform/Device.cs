using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Zvk.Engine.Platform;

/// <summary>Facts about the machine.</summary>
public static class Device
{
    private static string? _id;

    public static string Model => $"{RuntimeInformation.OSArchitecture} desktop";
    public static int MemoryMegabytes => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);

    /// <summary>The country that belongs to the system's language, such as "US"; empty if the system names none.</summary>
    public static unsafe string Country
    {
        get
        {
            using var languages = SDL_GetPreferredLocales();
            return languages is { Count: > 0 } ? Marshal.PtrToStringUTF8((nint)languages[0].country) ?? "" : "";
        }
    }

    /// <summary>
    /// A random id, made at the first start and kept in the data folder. It tells installations apart and reveals nothing else.
    /// </summary>
    public static string UniqueId => _id ??= ReadOrMakeId();

    private static string ReadOrMakeId()
    {
        var file = Path.Combine(Folders.Persistent, "device-id");
        if (File.Exists(file) && Guid.TryParse(File.ReadAllText(file), out var known))
            return known.ToString("N");
        var id = Guid.NewGuid().ToString("N");
        Directory.CreateDirectory(Folders.Persistent);
        File.WriteAllText(file, id);
        return id;
    }
}

using System.Runtime.InteropServices;

namespace Zvk.Engine.Platform;

/// <summary>Facts about the machine.</summary>
public static class Device
{
    private static string? _id;

    public static string Model => $"{RuntimeInformation.OSArchitecture} desktop";
    public static int MemoryMegabytes => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);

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

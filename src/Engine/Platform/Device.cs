using System.Runtime.InteropServices;

namespace Zvk.Engine.Platform;

/// <summary>Facts about the machine. What is known of its graphics stands with the window.</summary>
public static class Device
{
    private static string? _id;

    public static string Model => $"{RuntimeInformation.OSArchitecture} desktop";
    public static int MemoryMegabytes => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);

    /// <summary>Drawn by lot at the first start and kept with the user's data: it tells installations apart and nothing else.</summary>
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

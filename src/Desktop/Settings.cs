using System.Text.Json;
using Zvk.Client.Content;
using Zvk.Engine.Platform;

namespace Zvk.Desktop;

/// <summary>
/// What an installation may set. One "settings.json" counts: that of the data folder, else the one beside the program. People edit it,
/// so a null in it sets nothing.
/// </summary>
public sealed record Settings
{
    private const string FileName = "settings.json";

    private static readonly JsonSerializerOptions _json = new(JsonSerializerDefaults.Web)
    {
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
    };

    /// <summary>Another one than at the last start empties the folder of patches.</summary>
    public string AppVersion { get; init => field = value ?? field; } = "1.0.0";

    /// <summary>
    /// Also takes configuration, patches and the list of them from unencrypted addresses of other machines. Counts beside the program
    /// only: downloaded scripts write into the data folder.
    /// </summary>
    public bool AllowPlainHttp { get; init; }

    public HostSettings Host { get; init => field = value ?? field; } = new();

    public static Settings Read()
    {
        var own = Read(AppContext.BaseDirectory) ?? new();
        Folders.Reserve(Path.Combine(Folders.Persistent, FileName));
        return Read(Folders.Persistent) is { } settings ? settings with { AllowPlainHttp = own.AllowPlainHttp } : own;
    }

    /// <summary>Null for none. A file that can't be read costs one clear line, and the settings it would have made.</summary>
    private static Settings? Read(string folder)
    {
        var file = Path.Combine(folder, FileName);
        if (!File.Exists(file))
            return null;
        try
        {
            using var text = new StreamReader(new MemoryStream(WholeFile.Read(file)));
            return JsonSerializer.Deserialize<Settings>(text.ReadToEnd(), _json) ?? new();
        }
        catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"{file} is left out: {error.Message}");
            return new();
        }
    }
}

/// <summary>How the stand-in for a telephone's host behaves.</summary>
public sealed record HostSettings
{
    public double PerformanceScore { get; init; } = 100;

    /// <summary>Texts by the name of the method that hears them ("OnLogin").</summary>
    public Dictionary<string, string> Answers { get; init => field = value ?? field; } = [];

    public Product[] Products { get; init => field = [.. (value ?? []).Where(static product => product is { Id: not null })]; } = [];
}

/// <summary>Something to buy. A declined one always fails, so that this road is travelled too.</summary>
public sealed record Product(string Id, string Title, string Price, bool Declined = false);

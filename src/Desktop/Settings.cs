using System.Text.Json;
using Zvk.Client.Content;
using Zvk.Engine.Platform;

namespace Zvk.Desktop;

/// <summary>
/// The settings of an installation. They come from "settings.json" in the data folder if there is one, else from the one beside the
/// program. People edit these files, so null counts as not set.
/// </summary>
public sealed record Settings
{
    private const string FileName = "settings.json";

    private static readonly JsonSerializerOptions _json = new(JsonSerializerDefaults.Web)
    {
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
    };

    /// <summary>The version of the program. If it has changed since the last start, the patches are deleted.</summary>
    public string AppVersion { get; init => field = value ?? field; } = "1.0.0";

    /// <summary>
    /// Whether configuration, patches and the list of them may also come from unencrypted addresses of other machines. Only the file beside
    /// the program can allow it, since downloaded scripts write into the data folder.
    /// </summary>
    public bool AllowPlainHttp { get; init; }

    /// <summary>
    /// The server of the game, as "https://play.example.org". Without one, the program starts its own. Only the file beside the program can
    /// name it.
    /// </summary>
    public Uri? Server { get; init; }

    public HostSettings Host { get; init => field = value ?? field; } = new();

    public static Settings Read()
    {
        var shipped = Read(AppContext.BaseDirectory) ?? new();
        Folders.Reserve(Path.Combine(Folders.Persistent, FileName));
        return Read(Folders.Persistent) is { } settings ? settings with { AllowPlainHttp = shipped.AllowPlainHttp, Server = shipped.Server } : shipped;
    }

    /// <summary>Null if there is no file. One that can't be read is logged and counts as empty.</summary>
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

/// <summary>What the stand-in for a telephone answers.</summary>
public sealed record HostSettings
{
    public double PerformanceScore { get; init; } = 100;

    /// <summary>Answers of the account platform, by the name of the method that gets them ("OnLogin").</summary>
    public Dictionary<string, string> Answers { get; init => field = value ?? field; } = [];

    public Product[] Products { get; init => field = [.. (value ?? []).Where(static product => product is { Id: not null })]; } = [];
}

/// <summary>Something to buy. Buying a declined one always fails, to try out that case.</summary>
public sealed record Product(string Id, string Title, string Price, bool Declined = false);

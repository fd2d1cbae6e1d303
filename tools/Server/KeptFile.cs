using System.Text.Json;

namespace Zvk.Server;

/// <summary>
/// A JSON file of what must outlive the server. It is written whole or not at all, and only this user can read it. The version before the last
/// change is kept beside it. Without a folder nothing is saved.
/// </summary>
internal sealed class KeptFile(string? folder, string name, Action<string> report)
{
    /// <summary>How often a locked file is tried, each time a tenth of a second later.</summary>
    private const int MostTries = 10;

    private readonly string? _file = folder is null ? null : Path.Combine(folder, name);

    private string Before => _file + ".before";

    /// <summary>Called each time that <see cref="TryWrite"/> has failed.</summary>
    public Action? Unwritten { get; init; }

    /// <summary>Whether the last <see cref="TryWrite"/> has failed, so that the file holds something older.</summary>
    public bool IsBehind { get; private set; }

    /// <summary>
    /// Reads the file; null if there is none. A file that is damaged, or stays locked, is put aside and the one before it takes its place; null
    /// if that is no better.
    /// </summary>
    /// <param name="loss">What is lost if there is none before it, for the log.</param>
    public T? Read<T>(string loss) where T : class
    {
        if (_file is null || !File.Exists(_file))
            return null;
        var fault = "damaged";
        try
        {
            var text = "";
            Patiently(() => text = File.ReadAllText(_file));
            if (JsonSerializer.Deserialize<T>(text) is { } content)
                return content;
        }
        catch (JsonException)
        {
        }
        catch (UnauthorizedAccessException)
        {
            fault = "locked";
        }
        var aside = $"{_file}.{fault}-{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}";
        File.Move(_file, aside, overwrite: true);
        if (File.Exists(Before))
        {
            report($"{_file} is {fault}. It was moved to {aside}, and the version before it is used.");
            File.Move(Before, _file);
            return Read<T>(loss);
        }
        report($"{_file} is {fault}. It was moved to {aside}, and a new file is begun: {loss}.");
        return null;
    }

    /// <summary>Other programs may lock a file for a moment.</summary>
    private static void Patiently(Action act)
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                act();
                return;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException && tries < MostTries)
            {
                Thread.Sleep(100);
            }
        }
    }

    public void Write<T>(T content)
    {
        if (_file is null)
            return;
        Directory.CreateDirectory(folder!);
        var beside = _file + ".new";
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var stream = new FileStream(beside, options))
        {
            JsonSerializer.Serialize(stream, content);
            // Otherwise a power cut may leave the new name on an empty file.
            stream.Flush(flushToDisk: true);
        }
        Patiently(() =>
        {
            if (File.Exists(_file))
                File.Replace(beside, _file, Before);
            else
                File.Move(beside, _file, true);
        });
    }

    /// <summary>Writes what the server can also do without: a failure, as on a full disk, is reported and returns false.</summary>
    public bool TryWrite<T>(T content)
    {
        try
        {
            Write(content);
            IsBehind = false;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            IsBehind = true;
            report($"{_file} can't be written: {error.Message}");
            Unwritten?.Invoke();
        }
        return !IsBehind;
    }
}

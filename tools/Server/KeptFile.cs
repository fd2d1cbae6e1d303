using System.Text.Json;

namespace Zvk.Server;

/// <summary>
/// A file of what must outlive the server: written whole or not at all, and for the player's own eyes. The one before it is kept as well. Without a folder
/// nothing is kept.
/// </summary>
internal sealed class KeptFile(string? folder, string name, Action<string> report)
{
    /// <summary>Each a tenth of a second after the last.</summary>
    private const int MostTries = 10;

    private readonly string? _file = folder is null ? null : Path.Combine(folder, name);

    private string Before => _file + ".before";

    /// <summary>Hears each time that <see cref="TryWrite"/> has failed.</summary>
    public Action? Unwritten { get; init; }

    /// <summary>The last <see cref="TryWrite"/> has failed: what stands there is older.</summary>
    public bool IsBehind { get; private set; }

    /// <summary>Hears that one was put aside.</summary>
    public Action? Lost { get; init; }

    /// <summary>Null for none. One that is damaged, or stays locked, is put aside, and the one before it holds; null when that is no better.</summary>
    /// <param name="loss">What players have to do again then.</param>
    public T? Read<T>(string loss) where T : class
    {
        if (_file is null || !File.Exists(_file))
            return null;
        var fault = "damaged";
        try
        {
            if (JsonSerializer.Deserialize<T>(ReadPatiently()) is { } content)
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
            report($"{_file} is {fault}. It lies in {aside} now, and the one before it holds.");
            File.Move(Before, _file);
            return Read<T>(loss);
        }
        report($"{_file} is {fault}. It lies in {aside} now, and a new one has begun: {loss}.");
        Lost?.Invoke();
        return null;
    }

    /// <summary>Other programs may lock a file for a moment.</summary>
    private string ReadPatiently()
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                return File.ReadAllText(_file!);
            }
            catch (UnauthorizedAccessException) when (tries < MostTries)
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
            // Else a power cut may leave the new name on an empty file.
            stream.Flush(flushToDisk: true);
        }
        if (File.Exists(_file))
            File.Replace(beside, _file, Before);
        else
            File.Move(beside, _file, true);
    }

    /// <summary>The same for what is good as long as the server runs, even when the disk is full.</summary>
    public void TryWrite<T>(T content)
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
    }
}

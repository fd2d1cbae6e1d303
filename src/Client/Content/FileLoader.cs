using System.Text;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Client.Content;

/// <summary>
/// Lets scripts read and write whole files, below the game's own folders only. Failures are logged, not thrown.
/// <see cref="AsyncReadFile"/> calls back on a worker thread.
/// </summary>
public sealed class FileLoader
{
    public delegate void FINISH_CALLBACK(string path, byte[] bytes);

    public delegate void ERROR_CALLBACK(string path, string error);

    /// <summary>Whether files are read with their first and last byte swapped. The game itself never sets it.</summary>
    public static bool ENCRYPTION;

    private const string Tag = "FileLoader";
    private static readonly TimeSpan _pause = TimeSpan.FromMilliseconds(10);

    /// <summary>Has the length of the file, and is filled up to <see cref="m_BufferSize"/>.</summary>
    public byte[] m_Buffer { get; private set; } = [];

    public int m_BufferSize { get; private set; }

    public static byte[] Encryption(byte[] data)
    {
        if (ENCRYPTION)
            (data[0], data[^1]) = (data[^1], data[0]);
        return data;
    }

    public static byte[] Decryption(byte[] data) => Encryption(data);

    public static bool IsFileExist(string path) => File.Exists(Folders.Own(path, toRead: true));

    public static void CreateDirectory(string path) => Directory.CreateDirectory(Folders.Own(path));

    public static byte[]? ReadAllBytes(string path) => Try(() => Decryption(File.ReadAllBytes(Folders.Own(path, toRead: true))));

    /// <summary>
    /// Creates the folder if it is missing. <paramref name="utime"/> becomes the file's modification time, in ticks; −1 for now.
    /// </summary>
    public static void WriteAllBytes(string path, byte[] data, long utime = -1) => Try(() =>
    {
        Write(path, data);
        if (utime != -1)
            File.SetLastWriteTimeUtc(Folders.Own(path), new(utime, DateTimeKind.Utc));
        return path;
    });

    public static string? ReadAllText(string path) => Try(() => File.ReadAllText(Folders.Own(path, toRead: true)));

    public static void WriteAllText(string path, string data) => Try(() =>
    {
        Write(path, Encoding.UTF8.GetBytes(data));
        return path;
    });

    public static FileLoader AsyncReadFile(string path, FINISH_CALLBACK? finish_callback, ERROR_CALLBACK? error_callback)
    {
        var loader = new FileLoader();
        loader.AsyncBeginReadFile(path, finish_callback, error_callback);
        return loader;
    }

    /// <summary>Starts to read a file in the background, with a pause of 10 ms after each part that the system delivers.</summary>
    public void AsyncBeginReadFile(string path, FINISH_CALLBACK? finish_callback, ERROR_CALLBACK? error_callback)
    {
        BackgroundWork.Begin();
        _ = Read(path, finish_callback, error_callback);
    }

    /// <summary>How much has been read, from 0 to 1.</summary>
    public float GetAsyncProgress() => m_Buffer.Length == 0 ? 1 : (float)m_BufferSize / m_Buffer.Length;

    private async Task Read(string path, FINISH_CALLBACK? finish_callback, ERROR_CALLBACK? error_callback)
    {
        try
        {
            await using var file = File.OpenRead(Folders.Own(path, toRead: true));
            m_BufferSize = 0;
            m_Buffer = new byte[file.Length];
            while (await file.ReadAsync(m_Buffer.AsMemory(m_BufferSize)).ConfigureAwait(false) is > 0 and var count)
            {
                m_BufferSize += count;
                await Task.Delay(_pause).ConfigureAwait(false);
            }
            finish_callback?.Invoke(path, m_Buffer);
        }
        catch (Exception error)
        {
            GameDebug.LogError(Tag, $"Error: {error}");
            error_callback?.Invoke(path, error.ToString());
        }
        finally
        {
            BackgroundWork.End();
        }
    }

    private static void Write(string path, byte[] bytes)
    {
        path = Folders.Own(path);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        WholeFile.Write(path, bytes);
    }

    private static T? Try<T>(Func<T> work) where T : class
    {
        try
        {
            return work();
        }
        catch (Exception error)
        {
            GameDebug.LogError(Tag, error);
            return null;
        }
    }
}

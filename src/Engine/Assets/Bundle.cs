using Zvk.Engine.Platform;

namespace Zvk.Engine.Assets;

/// <summary>
/// An open bundle and the one asset in it. A name can be open once; the same file opened again after
/// <see cref="Unload"/> gives a fresh asset.
/// </summary>
public sealed class Bundle
{
    private static readonly HashSet<string> _open = new(StringComparer.Ordinal);

    private BundleFile? _file;
    private Finish? _finish;
    private Asset? _asset;

    private Bundle(BundleFile file, Finish? finish)
    {
        Name = file.BundleName;
        _file = file;
        _finish = finish;
    }

    public string Name { get; }

    /// <summary>
    /// Gives the asset behind the neutral bundle name of a reference, loading it if need be. Assets that refer to others ask it
    /// while they are finished, on the game's thread.
    /// </summary>
    public static Func<string, Asset?> Resolve { get; set; } = static _ => null;

    /// <summary>Null when the file is missing or damaged, or its name open already. Any thread.</summary>
    public static Bundle? Open(string path)
    {
        try
        {
            return Open(ReadFile(path));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or ArgumentException or NotSupportedException)
        {
            return null;
        }
    }

    public static Bundle? Open(ReadOnlyMemory<byte> bytes)
    {
        if (BundleFile.Read(bytes) is not { } file)
            return null;
        var bundle = Read(file);
        if (bundle is null)
            file.Release();
        return bundle;
    }

    /// <summary>Reads, inflates and decodes on a worker.</summary>
    public static BundleLoad OpenInBackground(string path) => new(() => Open(path));

    /// <summary>The asset, ready for use; null for an empty bundle. On the game's thread.</summary>
    public Asset? Take()
    {
        while (!TakeSlice(out _)) { }
        return _asset;
    }

    /// <summary>Finishes the asset bit by bit, so that no frame waits for it.</summary>
    public AssetLoad TakeInBackground() => new(this);

    /// <summary>Lets the name go. The asset lives on for those who use it, or else is destroyed and they show nothing.</summary>
    public void Unload(bool withAssets)
    {
        lock (_open)
            _open.Remove(Name);
        End();
        if (withAssets)
            _asset?.Destroy();
        _asset = null;
    }

    /// <summary>True once there is nothing more to do.</summary>
    internal bool TakeSlice(out Asset? asset)
    {
        if (_finish is not null)
        {
            try
            {
                _asset = _finish();
            }
            catch (Exception error)
            {
                Log.Error($"{Name}: {error.Message}");
                End();
            }
            if (_asset is not null)
                End();
        }
        asset = _asset;
        return _finish is null;
    }

    private static Bundle? Read(BundleFile file)
    {
        Finish? finish = null;
        try
        {
            if (file.Kind != AssetKind.Empty && (finish = AssetReaders.Read(file)) is null)
                return null;
        }
        catch (Exception)
        {
            // The decoders of pictures and sounds have many ways to say that they can't read something.
            return null;
        }
        lock (_open)
            return _open.Add(file.BundleName) ? new(file, finish) : null;
    }

    private void End()
    {
        _finish = null;
        _file?.Release();
        _file = null;
    }

    /// <summary>A quarter faster than the runtime's own, which clears the room first.</summary>
    private static byte[] ReadFile(string path)
    {
        using var file = File.OpenHandle(path);
        var bytes = GC.AllocateUninitializedArray<byte>(checked((int)Math.Min(RandomAccess.GetLength(file), Array.MaxLength)));
        var length = 0;
        while (length < bytes.Length && RandomAccess.Read(file, bytes.AsSpan(length), length) is > 0 and var more)
            length += more;
        return length == bytes.Length ? bytes : bytes[..length];
    }
}

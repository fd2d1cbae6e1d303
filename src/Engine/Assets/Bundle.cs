using Zvk.Engine.Platform;

namespace Zvk.Engine.Assets;

/// <summary>
/// An open bundle and its one asset. A bundle can't be opened twice at the same time; opened again after <see cref="Unload"/>, it gives
/// a new asset.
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
    /// Finds the asset of the bundle with this name, and loads it if necessary; the name has no language in it. Called for the references of
    /// an asset while that is being loaded, on the game's thread.
    /// </summary>
    public static Func<string, Asset?> Resolve { get; set; } = static _ => null;

    /// <summary>Null when the file is missing or damaged, or a bundle of this name is already open. Any thread may call it.</summary>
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

    /// <summary>Reads, decompresses and decodes the bundle on a worker thread.</summary>
    public static BundleLoad OpenInBackground(string path) => new(() => Open(path));

    /// <summary>The asset, ready for use; null for an empty bundle. On the game's thread.</summary>
    public Asset? Take()
    {
        while (!TakeSlice(out _)) { }
        return _asset;
    }

    /// <summary>Finishes the asset in small steps over several frames, so that none of them stutters.</summary>
    public AssetLoad TakeInBackground() => new(this);

    /// <summary>Closes the bundle. Its asset stays alive for its users, unless it is to be destroyed too: then they show nothing.</summary>
    public void Unload(bool withAssets)
    {
        lock (_open)
            _open.Remove(Name);
        End();
        if (withAssets)
            _asset?.Destroy();
        _asset = null;
    }

    /// <summary>Takes the next step in finishing the asset; true when it is finished or can't be.</summary>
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
            // The decoders of pictures and sounds throw many kinds of exceptions for damaged data.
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

    /// <summary>A quarter faster than File.ReadAllBytes, which first fills its buffer with zeros.</summary>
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

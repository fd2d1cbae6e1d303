using System.Text;
using Google.Protobuf;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Logging;
using Zvk.Client.Net.Registry;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;
using Zvk.Schema;

namespace Zvk.Client.Content;

// Texts of the content, small local files, which may be scrambled, and the two records that each start begins with.
public sealed partial class ResourceManager
{
    private const string ConstConfigPath = "Data/ConfigProto/GameConstConfig";
    private const string VersionInfoName = "GameVersionInfo";

    /// <summary>The key that scrambles the version record. Other builds read the record too, so the key must never change.</summary>
    private const uint VersionKey = 0x5A564B17;

    /// <summary>After this many failed starts in a row, the release counts as broken. A single one may have been a power cut.</summary>
    private const int MaxFailedStarts = 2;

    /// <summary>
    /// Marks in the file of starts: for one that failed, and for one that the player ended while waiting for the release's script.
    /// </summary>
    private const char FailedMark = '.', QuitMark = ',';

    private static readonly byte[] _marker = "ZVK\0"u8.ToArray();

    private string _versionPath = "";

    /// <summary>The state of the installed content. Changes must be saved with <see cref="SaveVersionInfo"/>.</summary>
    public GameVersionInfo VersionInfo { get; private set; } = new();

    /// <summary>The settings that come with the content, known before any server was asked. The debug record in it is never null.</summary>
    public GameConstConfig ConstConfig { get; private set; } = new() { Debug = new() };

    /// <summary>Whether the bytes begin with the marker of scrambled data.</summary>
    public bool IsBytesEncoded(byte[]? data) => data.AsSpan().StartsWith(_marker);

    /// <summary>Scrambles data. With key 0, or if it begins with the marker already, it is returned unchanged.</summary>
    public byte[] EncodeBytes(byte[] data, uint keyHash)
    {
        if (keyHash == 0 || IsBytesEncoded(data))
            return data;
        byte[] encoded = [.. _marker, .. data];
        ObfuscateBytes(encoded, keyHash, _marker.Length, -1);
        return encoded;
    }

    /// <summary>
    /// The inverse of <see cref="EncodeBytes"/>. Plain data is returned unchanged. A wrong key gives wrong bytes, not an error.
    /// </summary>
    public byte[]? DecodeBytes(byte[]? data, uint keyHash)
    {
        if (keyHash == 0 || !IsBytesEncoded(data))
            return data;
        var decoded = data![_marker.Length..];
        ObfuscateBytes(decoded, keyHash, 0, -1);
        return decoded;
    }

    /// <summary>
    /// Scrambles the bytes from <paramref name="offset"/> to before <paramref name="length"/> (−1: the end) in place. A second call
    /// restores them.
    /// </summary>
    public void ObfuscateBytes(byte[] data, uint keyHash, int offset, int length)
    {
        ReadOnlySpan<byte> key = [(byte)keyHash, (byte)(keyHash >> 8), (byte)(keyHash >> 16), (byte)(keyHash >> 24)];
        var end = length < 0 ? data.Length : length;
        var counter = -1;
        for (var i = offset; i < end; i++)
        {
            if (i % 4 == 0)
                counter++;
            data[i] ^= key[(i + counter) & 3];
        }
    }

    /// <summary>Reads a file; null when there is none. Only below the game's own folders, since scripts choose the path.</summary>
    public byte[]? ReadBytes(string path, uint keyHash) =>
        Folders.Own(path, toRead: true) is var file && File.Exists(file) ? DecodeBytes(WholeFile.Read(file), keyHash) : null;

    /// <summary>Replaces a whole file. The folder must exist. Throws when the disk refuses.</summary>
    public void WriteBytes(string path, byte[] data, uint keyHash) => WriteRecord(Folders.Own(path), data, keyHash);

    /// <summary>Replaces one of the program's own files, which scripts can't name.</summary>
    internal void WriteRecord(string path, byte[] data, uint keyHash) => WholeFile.Write(path, EncodeBytes(data, keyHash));

    /// <summary>Deletes a file. Unlike writing an empty one, this works on a full disk too.</summary>
    public void DeleteFile(string path) => TryChange(() => File.Delete(Folders.Own(path)));

    public TextAsset? GetTextAsset(string textName) => GetResourceByType<TextAsset>(textName);

    /// <summary>The plain bytes, whether they are stored scrambled or not.</summary>
    public byte[]? GetBytes(TextAsset? asset) => asset is null ? null : DecodeBytes(asset.Bytes, StringHash.CalculateHash(asset.Name));

    public byte[]? GetBytes(string textName) => GetBytes(GetTextAsset(textName));

    public string? GetText(string textName) => GetBytes(textName) is { } bytes ? Encoding.UTF8.GetString(bytes) : null;

    /// <summary>Reads which content is installed. What players have set is read by <c>Global/Preferences.lua</c>.</summary>
    public void LoadPreferences()
    {
        VersionInfo = ProtoHelper.FromData<GameVersionInfo>(ReadBytes(_versionPath, VersionKey)) ?? new();
        BeginStart();
        LoadConstConfig();
    }

    public void SaveVersionInfo() => WriteRecord(_versionPath, VersionInfo.ToByteArray(), VersionKey);

    /// <summary>Deletes the downloaded content, and its record.</summary>
    public void CleanPatch()
    {
        Empty(_externalPatchPath);
        VersionInfo.PatchVersion = 0;
        VersionInfo.PatchChecksum = "";
        SaveVersionInfo();
    }

    /// <summary>
    /// Returns to the content that came with the program. A release that the game can't start with would otherwise shut its players out
    /// for good, since no later one could reach them. False when no downloaded content is in use, or the disk refuses.
    /// </summary>
    public bool LeavePatch()
    {
        if (!HasPatch)
            return false;
        GameDebug.LogError(Tag, $"The game can't start with patch {VersionInfo.PatchVersion}, and goes on without it");
        // If the cleaning fails, the folder stays locked, so that nobody reads it.
        TryChange(() => PatchLocked = true);
        if (TryChange(CleanPatch))
            TryChange(() => PatchLocked = false);
        return !HasPatch;
    }

    /// <summary>
    /// Whether the game doesn't ask for updates this time: it has just restarted with the newest content, or gone back to the content that
    /// came with the program.
    /// </summary>
    internal static bool SkipsNextCheck { get; set; }

    /// <summary>True while the start waits for the script of the patch window. If that is broken, nobody gets into the game.</summary>
    internal bool WaitsForScript { get; set; }

    /// <summary>Called when the game has started. Until then, the start counts as failed: the game may have hung or crashed.</summary>
    internal void EndStart() => TryChange(() => File.Delete(_startsPath));

    /// <summary>
    /// Called when the game is closed in order. If it was still waiting for the script of the patch window, that counts as half a failed
    /// start.
    /// </summary>
    private void QuitStart()
    {
        if (!WaitsForScript)
            EndStart();
        else if (File.Exists(_startsPath) && File.ReadAllText(_startsPath) is [.. var before, FailedMark])
            TryChange(() => File.WriteAllText(_startsPath, before + QuitMark));
    }

    /// <summary>
    /// Records that a start has begun. A script that ends or blocks the process can't be caught; only the next start can tell. After two
    /// such starts the game returns to the content that came with the program, and doesn't ask for updates this time, which would bring
    /// the same release again.
    /// </summary>
    private void BeginStart()
    {
        if (!HasPatch)
            return;
        if (File.Exists(_startsPath) && File.ReadAllText(_startsPath).Sum(static start => start == FailedMark ? 1 : 0.5) >= MaxFailedStarts)
        {
            SkipsNextCheck = LeavePatch();
            EndStart();
            return;
        }
        TryChange(() => File.AppendAllText(_startsPath, $"{FailedMark}"));
    }

    /// <summary>Whether the disk has room for that many more bytes. Used after a failure, to find its reason.</summary>
    public bool HasRoomFor(long bytes)
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write, Options = FileOptions.DeleteOnClose, PreallocationSize = bytes };
        try
        {
            using var trial = new FileStream(Path.Combine(_patchCachePath, "Room"), options);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    public void CleanPatchCache() => Empty(_patchCachePath);

    /// <summary>
    /// Called when the program has another version than last time. It comes with newer content than was downloaded before, which is
    /// deleted. Only a small client, which comes with little content, keeps it. The built-in settings say which it is, since the
    /// downloaded ones are old.
    /// </summary>
    private void ChangeAppVersion(string installed)
    {
        ReleaseTemporaryAssetBundle(unloadAsset: true);
        if (GetBytes(ReadBuiltIn<TextAsset>(ConstConfigPath)) is not { } config)
            return;
        ApplyConstConfig(config);
        if (!ConstConfig.TinyClient || ConstConfig.ClearPatch)
        {
            if (VersionInfo.AppVersion != "")
                GameDebug.LogWarning(Tag, "New version detected, clean previous patch");
            TryChange(CleanPatch);
            TryChange(CleanPatchCache);
        }
        VersionInfo.AppVersion = installed;
        TryChange(SaveVersionInfo);
        LoadConstConfig();
    }

    private void LoadConstConfig()
    {
        if ((Read() ?? (LeavePatch() ? Read() : null)) is { } config)
        {
            ApplyConstConfig(config);
            return;
        }
        GameDebug.LogError(Tag, $"The content has no \"{ConstConfigPath}\"; the game can't start without it");
        Application.Quit(exitCode: 1);

        byte[]? Read() => GetBytes(GetResourceByType<TextAsset>(ConstConfigPath, silent: true));
    }

    private void ApplyConstConfig(byte[] constConfig)
    {
        ConstConfig = ProtoHelper.FromData<GameConstConfig>(constConfig)!;
        ConstConfig.Debug ??= new();
        GameDebug.LogTags = [.. ConstConfig.Debug.LogTags];
    }

    /// <summary>Changes something on the disk. If that refuses, logs it and returns false.</summary>
    internal static bool TryChange(Action change)
    {
        try
        {
            change();
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            GameDebug.LogError(Tag, error.Message);
            return false;
        }
    }

    internal static void Empty(string folder)
    {
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
        Directory.CreateDirectory(folder);
    }
}

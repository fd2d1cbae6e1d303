using System.Text;
using Google.Protobuf;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Logging;
using Zvk.Client.Net.Registry;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;
using Zvk.Schema;

namespace Zvk.Client.Content;

// Texts of the content, small local files in the scrambled form, and the two records that a start begins with.
public sealed partial class ResourceManager
{
    private const string ConstConfigPath = "Data/ConfigProto/GameConstConfig";
    private const string VersionInfoName = "GameVersionInfo";

    /// <summary>Scrambles the version record; other builds read it too, so it never changes.</summary>
    private const uint VersionKey = 0x5A564B17;

    /// <summary>After so many lost starts the release is taken for broken. A single one may be a power cut.</summary>
    private const int LostStarts = 2;

    /// <summary>Of a start that was lost, and of one that was ended while the release kept its player waiting.</summary>
    private const char Lost = '.', Left = ',';

    private static readonly byte[] _marker = "ZVK\0"u8.ToArray();

    private string _versionPath = "";

    /// <summary>The state of the installed content. Changes last once <see cref="SaveVersionInfo"/> was called.</summary>
    public GameVersionInfo VersionInfo { get; private set; } = new();

    /// <summary>What the build knows before it has asked anybody. Its debug record is always there.</summary>
    public GameConstConfig ConstConfig { get; private set; } = new() { Debug = new() };

    /// <summary>The bytes begin with the marker of the scrambled form.</summary>
    public bool IsBytesEncoded(byte[]? data) => data.AsSpan().StartsWith(_marker);

    /// <summary>Key 0 stands for plain data, and what bears the marker already stays as it is.</summary>
    public byte[] EncodeBytes(byte[] data, uint keyHash)
    {
        if (keyHash == 0 || IsBytesEncoded(data))
            return data;
        byte[] encoded = [.. _marker, .. data];
        ObfuscateBytes(encoded, keyHash, _marker.Length, -1);
        return encoded;
    }

    /// <summary>Plain data passes through. A wrong key gives wrong bytes, not an error.</summary>
    public byte[]? DecodeBytes(byte[]? data, uint keyHash)
    {
        if (keyHash == 0 || !IsBytesEncoded(data))
            return data;
        var decoded = data![_marker.Length..];
        ObfuscateBytes(decoded, keyHash, 0, -1);
        return decoded;
    }

    /// <summary>Scrambles the bytes from <paramref name="offset"/> to before <paramref name="length"/> (−1: the end) in place; twice gives them back.</summary>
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

    /// <summary>Null when there is no such file. Only below the game's own folders: scripts choose the path.</summary>
    public byte[]? ReadBytes(string path, uint keyHash) =>
        Folders.Own(path, toRead: true) is var file && File.Exists(file) ? DecodeBytes(WholeFile.Read(file), keyHash) : null;

    /// <summary>Replaces the file whole. The folder must exist; failures reach the caller.</summary>
    public void WriteBytes(string path, byte[] data, uint keyHash) => WriteRecord(Folders.Own(path), data, keyHash);

    /// <summary>Replaces one of the program's own files, which scripts can't name.</summary>
    internal void WriteRecord(string path, byte[] data, uint keyHash) => WholeFile.Write(path, EncodeBytes(data, keyHash));

    /// <summary>Unlike an empty file it needs no room: what must be forgotten is forgotten on a full disk as well.</summary>
    public void DeleteFile(string path) => TryChange(() => File.Delete(Folders.Own(path)));

    public TextAsset? GetTextAsset(string textName) => GetResourceByType<TextAsset>(textName);

    /// <summary>The plain bytes, whichever form they are stored in.</summary>
    public byte[]? GetBytes(TextAsset? asset) => asset is null ? null : DecodeBytes(asset.Bytes, StringHash.CalculateHash(asset.Name));

    public byte[]? GetBytes(string textName) => GetBytes(GetTextAsset(textName));

    public string? GetText(string textName) => GetBytes(textName) is { } bytes ? Encoding.UTF8.GetString(bytes) : null;

    public void LoadPreferences()
    {
        VersionInfo = ProtoHelper.FromData<GameVersionInfo>(ReadBytes(_versionPath, VersionKey)) ?? new();
        BeginStart();
        LoadConstConfig();
    }

    public void SaveVersionInfo() => WriteRecord(_versionPath, VersionInfo.ToByteArray(), VersionKey);

    /// <summary>Deletes what was downloaded, and what was known about it.</summary>
    public void CleanPatch()
    {
        Empty(_externalPatchPath);
        VersionInfo.PatchVersion = 0;
        VersionInfo.PatchChecksum = "";
        SaveVersionInfo();
    }

    /// <summary>
    /// A release that the game can't begin with would shut its players out for good, since no later one could come: back to the
    /// content that came with the program. False when that is in use already, or the disk refuses.
    /// </summary>
    public bool LeavePatch()
    {
        if (!HasPatch)
            return false;
        GameDebug.LogError(Tag, $"The game can't begin with patch {VersionInfo.PatchVersion}, and goes on without it");
        // Should the cleaning fail, nobody may look into the folder.
        TryChange(() => PatchLocked = true);
        if (TryChange(CleanPatch))
            TryChange(() => PatchLocked = false);
        return !HasPatch;
    }

    /// <summary>It's the turn of the patch window's script: nobody gets into the game without it.</summary>
    internal bool IsScriptsTurn { get; set; }

    /// <summary>The game has begun. Until then its start counts as one that hung or took the process with it.</summary>
    internal void EndStart() => TryChange(() => File.Delete(_startsPath));

    /// <summary>The game was ended in order. Whoever did so because the release let them wait tells of half a lost start.</summary>
    private void LeaveStart()
    {
        if (!IsScriptsTurn)
            EndStart();
        else if (File.Exists(_startsPath) && File.ReadAllText(_startsPath) is [.. var before, Lost])
            TryChange(() => File.WriteAllText(_startsPath, before + Left));
    }

    /// <summary>
    /// A script that ends the process, or holds it outside of Lua, can't be caught: only the next starts tell. After two of them the
    /// game leaves its downloaded content, and does without it this time: the same would come again.
    /// </summary>
    private void BeginStart()
    {
        if (!HasPatch)
            return;
        if (File.Exists(_startsPath) && File.ReadAllText(_startsPath).Sum(static start => start == Lost ? 1 : 0.5) >= LostStarts)
        {
            ScenePatch.SkipsNextCheck = LeavePatch();
            EndStart();
            return;
        }
        TryChange(() => File.AppendAllText(_startsPath, $"{Lost}"));
    }

    /// <summary>Whether so much more could be written down. For what has failed, to say why.</summary>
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
    /// A new version of the program brings newer content than was downloaded for the old one, so that goes. Only a small client,
    /// which has little content of its own, keeps it. The build itself says which it is: the downloaded settings are the old ones.
    /// </summary>
    private void ChangeAppVersion(string installed)
    {
        ReleaseTemporaryAssetBundle(unloadAsset: true);
        if (GetBytes(ReadBuiltIn<TextAsset>(ConstConfigPath)) is not { } config)
            return;
        Use(config);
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
            Use(config);
            return;
        }
        GameDebug.LogError(Tag, $"The content has no \"{ConstConfigPath}\"; the game can't start without it");
        Application.Quit(exitCode: 1);

        byte[]? Read() => GetBytes(GetResourceByType<TextAsset>(ConstConfigPath, silent: true));
    }

    private void Use(byte[] constConfig)
    {
        ConstConfig = ProtoHelper.FromData<GameConstConfig>(constConfig)!;
        ConstConfig.Debug ??= new();
        GameDebug.LogTags = [.. ConstConfig.Debug.LogTags];
    }

    /// <summary>False, with a line in the log, when the disk refuses.</summary>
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

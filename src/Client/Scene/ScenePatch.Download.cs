using System.Collections;
using System.IO.Hashing;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Schema;

namespace Zvk.Client.Scene;

// An update applies all patches that the update server has offered, the oldest first. From its start until it has succeeded, the patch
// folder is locked: the game only reads what came with the program.
public sealed partial class ScenePatch
{
    /// <summary>Stored instead of a checksum while the patch folder is being changed. No folder has this checksum.</summary>
    private const string BeingChanged = "being changed";

    private static Loom.Await? _unzip;

    private Routine? _run;
    private string _oldVersion = "";
    private PatchVersionInfoEntry _entry = new();
    private bool _succeeded;
    private long _bytesBefore;
    private long _bytesShown;

    public void StartPatchDownload() => Run("patchbegin");

    /// <summary>Begins with the first patch again. Archives that arrived undamaged are not downloaded twice.</summary>
    public void ReStartPatchDownload() => Run("patchrestart");

    private void Run(string record)
    {
        if (_patchInfo is { } patchInfo && _run is not { IsDone: false })
            _run = StartRoutine(DownloadPatches(patchInfo, record));
    }

    private IEnumerator DownloadPatches(PatchVersionInfo patchInfo, string record)
    {
        Resources.WaitsForScript = false;
        _succeeded = ResourceManager.TryChange(() => Resources.PatchLocked = true);
        _patchUpdated = true;
        m_fetcher.OnDownloadProgress -= DownloadSinglePatchProgress;
        m_fetcher.OnDownloadProgress += DownloadSinglePatchProgress;
        TryReport(() => _showProgressBar?.Invoke(true));
        _bytesBefore = 0;
        _oldVersion = FullVersion;
        Record(record, patchInfo);

        for (var i = 0; _succeeded && i < patchInfo.History.Count; i++)
        {
            _entry = patchInfo.History[i];
            _succeeded = false;
            yield return DownloadSinglePatch(_entry);
            _bytesBefore += _entry.Length;
        }
        if (_succeeded)
            yield return Finish(patchInfo);
        if (!_succeeded)
        {
            GameDebug.LogError(Tag, $"The content stays as it was: patch {_entry.Version} could not be applied");
            DownLoadResult.Broadcast(-1);
            yield break;
        }

        m_fetcher.OnDownloadProgress -= DownloadSinglePatchProgress;
        TryReport(() => _showProgressBar?.Invoke(false));
        SetDownLoadText("ScenePatch_DownloadFinish");
        yield return new Seconds(1);
        AllowEntry();
    }

    /// <summary>
    /// Takes the archive from the cache, or else downloads it, and unpacks it. In both cases only the checksum decides whether it is
    /// good.
    /// </summary>
    private IEnumerator DownloadSinglePatch(PatchVersionInfoEntry entry)
    {
        if (CacheFileOf(entry) is not { } path)
            yield break;
        FileStream? archive = null;
        yield return VerifyChecksum(path, entry.Checksum, stream => archive = stream);
        if (archive is null)
        {
            GameDebug.LogInfo(Tag, $"Fetch patch: {path}");
            m_fetcher.RecordPath = path;
            yield return m_fetcher.StartFetch(entry.Urls, null, null, syncInput: false);
            m_fetcher.RecordPath = null;
            yield return VerifyChecksum(path, entry.Checksum, stream => archive = stream);
        }
        if (archive is null)
            yield break;
        DownloadSinglePatchProgress(1);
        GameDebug.LogInfo(Tag, $"Unzip patch: {path}");
        yield return Unzip(archive, Resources.ExternalPatchPath);
    }

    /// <summary>Where an archive is cached: under the file name in its first address. Null when there is none.</summary>
    private static string? CacheFileOf(PatchVersionInfoEntry entry)
    {
        var name = entry.Urls is [var url, ..] && Uri.TryCreate(url, UriKind.Absolute, out var address) ? Path.GetFileName(Uri.UnescapeDataString(address.AbsolutePath)) : "";
        if (name is not ("" or "." or ".."))
            return Path.Combine(Resources.PatchCachePath, name);
        GameDebug.LogError(Tag, $"Patch {entry.Version} has no address that names a file");
        return null;
    }

    /// <summary>On a worker thread: calls back with the opened file if its checksum matches, else deletes it.</summary>
    private static Loom.Await VerifyChecksum(string path, int targetChecksum, Action<FileStream> callback) =>
        Loom.Async(() => CalculateChecksum(path), checksum =>
        {
            if (checksum is null)
                return;
            GameDebug.LogInfo(Tag, $"Checksum of: {path}: {checksum}");
            if (checksum == (uint)targetChecksum)
            {
                GameDebug.LogInfo(Tag, $"Checksum matches: {path}");
                callback(File.OpenRead(path));
                return;
            }
            GameDebug.LogInfo(Tag, $"Checksum doesn't match: {path} {checksum}:{(uint)targetChecksum}");
            File.Delete(path);
        });

    private static uint? CalculateChecksum(string path)
    {
        if (!File.Exists(path))
            return null;
        using var file = File.OpenRead(path);
        var checksum = new Crc32();
        checksum.Append(file);
        return checksum.GetCurrentHashAsUInt32();
    }

    private IEnumerator Unzip(FileStream archive, string folder)
    {
        SetDownLoadText("ScenePatch_Unzip");
        using var _ = archive;
        (int, string)[]? files = null;
        yield return Loom.Async(() => PatchFiles.List(archive.SafeFileHandle), list => files = list, LogError);
        if (files is null || !TrySaveVersion(PatchVersion, BeingChanged))
            yield break;
        var workshop = Resources.PatchWorkshopPath;
        yield return _unzip = Loom.Async(() =>
        {
            ResourceManager.Empty(workshop);
            PatchFiles.Extract(archive.SafeFileHandle, files, folder, workshop);
            return true;
        }, succeeded => _succeeded = succeeded, LogError);

        void LogError(Exception error)
        {
            // When the scene ends, the archive is closed while workers still read it. That is no error.
            if (archive.CanRead)
                GameDebug.LogError(Tag, $"{archive.Name}: {error.Message}");
        }
    }

    private IEnumerator Finish(PatchVersionInfo patchInfo)
    {
        _succeeded = false;
        var folder = Resources.ExternalPatchPath;
        yield return Loom.AsyncAndQueue(() => CalculatePatchChecksum(folder), checksum =>
        {
            if (!TrySaveVersion(_entry.Version, checksum))
                return;
            _succeeded = ResourceManager.TryChange(() => Resources.PatchLocked = false);
            Record("patchend", patchInfo);
            TryReport(() =>
            {
                UILogDataReporter.Instance?.WritePatchLog();
                UILogDataReporter.Instance?.SendRecordPatchInfo();
            }, "LogDataReporter");
        });
    }

    private void DownloadSinglePatchProgress(float progress)
    {
        var done = _bytesBefore + (long)((double)_entry.Length * progress);
        _bytesSinceReport += done - _bytesShown;
        _bytesShown = done;
        TryReport(() =>
        {
            _updateText?.Invoke(LocaleManager.Instance!.GetStringFormat("ScenePatch_DownloadProgress", GameUtility.ToHumanreadable(done), GameUtility.ToHumanreadable(_totalBytes)));
            _updateProgress?.Invoke(_totalBytes == 0 ? 0 : (float)((double)done / _totalBytes), done, _totalBytes);
        });
    }

    private void Record(string record, PatchVersionInfo patchInfo) =>
        TryReport(() => UILogDataReporter.Instance?.RecordPatch(record, _oldVersion, patchInfo.Version), "LogDataReporter");

    /// <summary>
    /// Saves the version and the checksum that the patch folder is compared with at the next start. False when the disk refuses.
    /// </summary>
    private static bool TrySaveVersion(int version, string checksum)
    {
        var info = Resources.VersionInfo;
        var (oldVersion, oldChecksum) = (info.PatchVersion, info.PatchChecksum);
        (info.PatchVersion, info.PatchChecksum) = (version, checksum);
        if (ResourceManager.TryChange(Resources.SaveVersionInfo))
            return true;
        (info.PatchVersion, info.PatchChecksum) = (oldVersion, oldChecksum);
        return false;
    }
}

using System.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Registry;
using Zvk.Engine.Frame;
using Zvk.Schema;

namespace Zvk.Client.Scene;

// What happens before a download: checks that the patch folder is as the last update left it, and asks the update server for patches.
public sealed partial class ScenePatch
{
    private bool _patchValidated;
    private PatchVersionInfo? _patchInfo;
    private long _totalBytes;

    /// <summary>Returns to the content that came with the program.</summary>
    public void CleanPatch()
    {
        Resources.CleanPatch();
        _patchUpdated = true;
    }

    private static string CalculatePatchChecksum(string folder)
    {
        var checksum = PatchFiles.Checksum(folder, out var count);
        GameDebug.LogInfo(Tag, $"Calculate checksum for files: {count}");
        GameDebug.LogInfo(Tag, $"Calculate checksum for files: {checksum}");
        return checksum;
    }

    private IEnumerator ValidatePatch()
    {
        // An earlier patch scene that ended during an update may still be unpacking.
        yield return _unzip;
        var folder = Resources.ExternalPatchPath;
        yield return Loom.AsyncAndQueue(() => CalculatePatchChecksum(folder), RepairFolder);
        while (ConfigDataManager.Instance is { IsReachable: false })
        {
            SetDownLoadText("System_NetworkNotAvailable");
            yield return new Seconds(1);
        }
        _patchValidated = true;
    }

    /// <summary>
    /// Makes the patch folder either complete or empty, and unlocks it. An update replaces the stored checksum before it changes the
    /// first file. So if the checksum matches, the folder is complete, even if it is locked.
    /// </summary>
    private void RepairFolder(string checksum)
    {
        GameDebug.LogInfo(Tag, $"Compare checksum to: {Resources.VersionInfo.PatchChecksum}");
        var wasLocked = Resources.PatchLocked;
        if (checksum != Resources.VersionInfo.PatchChecksum)
        {
            // If the cleaning fails, the folder stays locked, so that nobody reads it.
            Resources.PatchLocked = true;
            _patchUpdated |= !wasLocked;
            CleanPatch();
            GameDebug.LogWarning(Tag, "Pacth has been changed locally. Reset patch version to zero");
        }
        Resources.PatchLocked = false;
        _patchUpdated |= wasLocked;
    }

    private IEnumerator FetchVersionInfo()
    {
        Resources.WaitsForScript = false;
        // Checked in every frame, since players wait here at each start.
        while (!_patchValidated || ConfigDataManager.Instance?.DynamicConfig is null)
            yield return null;
        _hasLooked = true;
        if (ResourceManager.SkipsNextCheck)
            AllowEntry();
        else
            FetchVersionInfoImpl();
    }

    private void FetchVersionInfoImpl()
    {
        SetDownLoadText("ScenePatch_CheckPatchInfo");
        if (ConfigDataManager.Instance?.CurrentDynamicConfig?.UpdateCheckUrls is not [var url, ..])
        {
            GameDebug.LogError(Tag, "The configuration names no update server");
            HandleNoVersionInfo();
            return;
        }
        var config = Resources.ConstConfig;
        var query = new OrderedDictionary<string, object?>
        {
            ["api_version"] = 2,
            ["version"] = FullVersion,
            ["tiny"] = config.TinyClient ? 1 : 0,
            ["channel"] = config.ChannelId,
            ["gid"] = config.GameId,
            ["platform"] = "android",
        };
        m_fetcher.StartFetch($"{url.TrimEnd('/')}/clientupdate/", ProcessPatchInfo, HandleNoVersionInfo, query);
    }

    private void ProcessPatchInfo(RemoteFetcher fetcher)
    {
        if (ProtoHelper.FromJson<PatchVersionInfo>(fetcher.Text ?? "") is not { } patchInfo)
        {
            GameDebug.LogError(Tag, "Parse patch info failed");
            HandleNoVersionInfo();
        }
        else if (patchInfo.History.Count > 0)
        {
            PromptPatchDownload(patchInfo);
        }
        else
        {
            AllowEntry();
        }
    }

    private void PromptPatchDownload(PatchVersionInfo patchInfo)
    {
        _patchInfo = patchInfo;
        _totalBytes = patchInfo.History.Sum(static entry => (long)entry.Length);
        if (patchInfo.History[0] is { Version: 0 } newApp)
            VersionTooLow.Broadcast(newApp.Urls.FirstOrDefault(""));
        else
        {
            Resources.WaitsForScript = true;
            RecvUpdateNotify.Broadcast(_totalBytes);
        }
    }

    private static void AllowEntry()
    {
        Resources.WaitsForScript = true;
        DownLoadResult.Broadcast(0);
    }

    /// <summary>
    /// Continues with the content there is. Only a small client has none before its first patch, so the player is asked to try again.
    /// </summary>
    private void HandleNoVersionInfo()
    {
        if (Resources.ConstConfig.TinyClient && PatchVersion == 0)
            Prompt(LocaleManager.Instance!.GetString("ScenePatch_PatchInfoFailed"), FetchVersionInfoImpl);
        else
            AllowEntry();
    }
}

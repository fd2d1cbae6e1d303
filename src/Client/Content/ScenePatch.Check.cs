using System.Collections;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Registry;
using Zvk.Engine.Frame;
using Zvk.Schema;

namespace Zvk.Client.Content;

// Before anything is downloaded: is the folder what the last run left, and what does the update server have?
public sealed partial class ScenePatch
{
    private bool _patchValidated;
    private PatchVersionInfo? _patchInfo;
    private long _totalBytes;

    /// <summary>Back to the content that came with the program.</summary>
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
        // A scene that ended amid a run may still be unpacking.
        yield return _unzip;
        var folder = Resources.ExternalPatchPath;
        yield return Loom.AsyncAndQueue(() => CalculatePatchChecksum(folder), Settle);
        while (ConfigDataManager.Instance is { IsReachable: false })
        {
            SetDownLoadText("System_NetworkNotAvailable");
            yield return new Seconds(1);
        }
        _patchValidated = true;
    }

    /// <summary>
    /// Leaves a folder that is whole and unlocked, or empty. A run marks the record before it changes the first file, so a
    /// checksum that fits says that the folder is whole, whatever the lock says.
    /// </summary>
    private void Settle(string checksum)
    {
        GameDebug.LogInfo(Tag, $"Compare checksum to: {Resources.VersionInfo.PatchChecksum}");
        var wasLocked = Resources.PatchLocked;
        if (checksum != Resources.VersionInfo.PatchChecksum)
        {
            // Should the cleaning fail, nobody may look into the folder.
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
        Resources.IsScriptsTurn = false;
        // In every frame: a player waits here at each start.
        while (!_patchValidated || ConfigDataManager.Instance?.DynamicConfig is null)
            yield return null;
        if (SkipsNextCheck)
            LetIn();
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
            LetIn();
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
            Resources.IsScriptsTurn = true;
            RecvUpdateNotify.Broadcast(_totalBytes);
        }
    }

    private static void LetIn()
    {
        Resources.IsScriptsTurn = true;
        DownLoadResult.Broadcast(0);
    }

    /// <summary>Goes on with the content there is; only a small client has none before its first patch.</summary>
    private void HandleNoVersionInfo()
    {
        if (Resources.ConstConfig.TinyClient && PatchVersion == 0)
            Prompt(LocaleManager.Instance!.GetString("ScenePatch_PatchInfoFailed"), FetchVersionInfoImpl);
        else
            LetIn();
    }
}

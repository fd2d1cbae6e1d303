/*
 * Gathers player actions and patch progress as text lines in two lists, until WriteLog or
 * WritePatchLog turns them into files in one folder. Click lines go to a current file that is
 * replaced once it is long or old enough; patch lines go to files with their own ending. The two
 * send methods hand finished files to the native uploader, whose result event leads to
 * OnUploadResult, which deletes what has arrived. The set of names handed over links these steps
 * and keeps a file from being sent twice by the same instance.
 */
using System.Globalization;
using System.Text;
using Zvk.Client.Content;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Engine.Platform;
using Zvk.Schema;

namespace Zvk.Client.Core.Logging;

/// <summary>
/// Records what players do in windows and how patching went, in log files that are uploaded when the server wants them. Recording only
/// adds to a list; scripts decide when to write and to upload. Lines are lost when the folder is full. A failed upload is tried again
/// after the next start.
/// </summary>
public sealed class UILogDataReporter : SingletonBehaviour<UILogDataReporter>
{
    /// <summary>
    /// RecordButtonClick writes the member's name into the line, so renaming a member changes the
    /// log format.
    /// </summary>
    public enum RecordType
    {
        None,
        Click,
        Jump,
        Login,
        Drag,
        DragOver,
        DragStart,
        DragEnd,
        Scroll,
        Press,
        Release,
        Key,
    }

    private const string Tag = "LogDataReporter";
    /// <summary>
    /// IsPatchFile looks for the same ending. Files left from an earlier start are recognised by it
    /// too, so after a change those would be uploaded as click logs.
    /// </summary>
    private const string PatchEnding = "-patch.log";
    private const uint NoWindow = uint.MaxValue;
    private const int MaxRecords = 5000;
    private const int MaxFiles = 50;

    private readonly List<UIButtonLogData> _records = [];
    private readonly List<string> _patchLines = [];
    /// <summary>
    /// Names stay here after a result, so a file whose upload failed waits for a new instance,
    /// which starts with an empty set.
    /// </summary>
    private readonly HashSet<string> _uploading = [];
    private readonly string _folder = Path.Combine(Folders.Persistent, "uilog");

    private uint _window = NoWindow;
    /// <summary>
    /// The last window that gained focus. Unlike _window it is kept when focus is lost.
    /// </summary>
    private uint _lastWindow = NoWindow;
    private uint _playerLevel;
    private string _playerId = "0";

    // The current file is named after the time it was begun at; 0 for no file.
    private long _fileTime;
    private long _fileLines;

    private UiDataReport? _settings;

    public bool IsEnabled() => IsOn("AccountSwitch", "UILogReport");

    public bool IsUploadThisPlayerDataEnabled() => IsOn("zvk/player-behavior-switch", "playerBehaviorSwitch");

    public bool IsPatchLogEnable() => ConfigDataManager.Instance?.CurrentDynamicConfig?.UiDataReport is { EnablePatchLog: true };

    /// <summary>An id of this device that can be part of a path.</summary>
    public string DeviceId()
    {
        var id = Device.UniqueId is { Length: > 0 } unique ? unique : Device.Model is { Length: > 0 } model ? model : "Unknown";
        // Escaping turns special characters into percent codes, then dots and percent signs become
        // hyphens: "a.b c" gives "a-b-20c". Different ids can therefore come out alike.
        return Uri.EscapeDataString(id).Replace('.', '-').Replace('%', '-');
    }

    public void RecordButtonClick(RecordType type, uint buttonId) => RecordButtonClick(type, buttonId.ToString(CultureInfo.InvariantCulture));

    /// <summary>
    /// Each record adds its own time at the end. With server time 1000, player 7 and level 3, a
    /// click on 42 reaches the file as "Click|1000|7|3|42,1000".
    /// </summary>
    public void RecordButtonClick(RecordType type, string buttonInfo) =>
        Record($"{type}|{GameTime.serverUtc}|{_playerId}|{_playerLevel}|{buttonInfo}");

    public void RecordWindowInit(uint sceneId)
    {
        if (sceneId != _window)
            Record($"{_window}_{sceneId}");
        _window = sceneId;
    }

    public void RecordWindowFocus(uint sceneId, bool on)
    {
        if (!on)
        {
            // If another window gained focus before this one lost it, _window already names the
            // other and has to stay.
            if (_window == sceneId)
                _window = NoWindow;
            return;
        }
        _window = sceneId;
        // Window 7 gaining, losing and regaining focus gives one line; window 9 after it gives
        // "7_9".
        if (sceneId == _lastWindow)
            return;
        Record($"{_lastWindow}_{sceneId}");
        _lastWindow = sceneId;
    }

    public void RecordPlayerLevel(uint level) => _playerLevel = level;

    public void RecordPlayerId(string id) => _playerId = id;

    public void RecordPatch(string msg, string beginVersion, string endVersion) =>
        _patchLines.Add($"{msg}|{Environment.ProcessId}|1|{beginVersion}|{endVersion}|{GameTime.serverUtcMs}|{ResourceManager.Instance?.ConstConfig.ChannelId}");

    // These do nothing. Scripts may call them.
    public void RecordLogin(string userInfo) { }
    public void RecordLevelup(int level) { }
    public void EnableReport(bool enable) { }
    public void ReleaseInstance() { }
    public void SetLogLevel(int level) { }

    /// <summary>Writes the recorded lines to the current file, if recording is switched on for the player's account.</summary>
    public void WriteLog()
    {
        if (!IsEnabled())
            return;
        GameDebug.LogInfo(Tag, "WriteLog is called");
        // Without settings the records stay in the list, and a later call can still write them.
        if (LoadSettings() is not { } settings)
            return;
        var now = GameTime.serverUtc;
        // The length is tested before the batch is added, so a file can exceed the limit: with a
        // limit of 100, a file of 90 lines still takes a batch of 30, and the next call begins a
        // new file. Age matters only once lines have been counted.
        if (_fileTime == 0 || _fileLines >= settings.MaxLogCountPerFile || (_fileLines > 0 && now - _fileTime >= settings.UploadInterval))
        {
            _fileTime = now;
            _fileLines = 0;
            GameDebug.LogInfo(Tag, $"New fileFistLogTimeStamp is updated: {now}");
        }
        var text = new StringBuilder();
        foreach (var record in _records)
            text.Append(record.ToString());
        _fileLines += _records.Count;
        // Cleared before writing, so lines that Write drops or fails to write get no second
        // attempt.
        _records.Clear();
        Write($"{_fileTime}.log", text.ToString());
    }

    public void WritePatchLog()
    {
        var text = string.Concat(_patchLines.Select(line => line + "\n"));
        _fileLines += _patchLines.Count;
        _patchLines.Clear();
        // Named after the moment of writing, not after _fileTime. Two calls within the same second
        // append to the same file.
        Write($"{GameTime.serverUtc}{PatchEnding}", text);
    }

    /// <summary>Uploads all finished files, if the server wants those of this player.</summary>
    public void SendRecordButtonClickInfo()
    {
        if (!IsEnabled() || LoadSettings() is not { } settings || GetDataAs<string>("playerId") is not { Length: > 0 } player || !IsUploadThisPlayerDataEnabled())
            return;
        // Patch files go out here too; Upload puts them under the device and ignores the player.
        foreach (var name in FinishedFiles())
            Upload(settings, name, player);
    }

    public void SendRecordPatchInfo()
    {
        if (!IsPatchLogEnable() || LoadSettings() is not { } settings)
            return;
        foreach (var name in FinishedFiles().Where(IsPatchFile))
            Upload(settings, name, "");
    }

    protected override void InitSingleton()
    {
        Directory.CreateDirectory(_folder);
        Listen(NativeInterface.UploadResult, OnUploadResult);
    }

    private static bool IsPatchFile(string name) => name.EndsWith(PatchEnding, StringComparison.Ordinal);

    /// <summary>The first settings that arrive apply as long as the manager lives.</summary>
    private UiDataReport? LoadSettings()
    {
        // While the settings are null each call looks again, so settings that come late are still
        // found.
        if (_settings is not null || ConfigDataManager.Instance is not { } manager)
            return _settings;
        if (manager.CurrentDynamicConfig is not { } config)
            GameDebug.LogInfo(Tag, "LoadConfig failed because currentDynamicConfig is null");
        else if (config.UiDataReport is null)
            GameDebug.LogError(Tag, "LoadConfig failed because UiDataReport is not in currentDynamicConfig");
        else
            GameDebug.LogInfo(Tag, "Config is loaded.");
        return _settings = manager.CurrentDynamicConfig?.UiDataReport;
    }

    private void Record(string line)
    {
        GameDebug.LogInfo(Tag, $"LogData:{line}");
        // A full list keeps the older lines and drops new ones until WriteLog empties it.
        if (_records.Count >= MaxRecords)
            GameDebug.LogWarning(Tag, "RecordButtonClick record list is beyond list size");
        else
            _records.Add(new(line, GameTime.serverUtc));
    }

    private void Write(string name, string text)
    {
        if (text == "" || !Directory.Exists(_folder))
            return;
        var count = Directory.GetFiles(_folder).Length;
        // With 50 files present one more can still be made; from 51 on, even appending to an
        // existing file stops.
        if (count > MaxFiles)
        {
            GameDebug.LogWarning(Tag, $"UI Log file count({count})is more than max count");
            return;
        }
        GameDebug.LogInfo(Tag, $"WriteFile is called. Path: {Path.Combine(_folder, name)}, Content: {text}");
        try
        {
            File.AppendAllText(Path.Combine(_folder, name), text);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            GameDebug.LogWarning(Tag, $"{name} can't be written: {error.Message}");
        }
    }

    private IEnumerable<string> FinishedFiles()
    {
        GameDebug.LogInfo(Tag, "GetLogFilePaths is called");
        if (!Directory.Exists(_folder))
            return [];
        var current = _fileTime.ToString(CultureInfo.InvariantCulture);
        // The current file can still grow, but its name would be sent only once, so it is held
        // back. With _fileTime at 0 this instance has begun no such file, and all files in the
        // folder count as finished.
        return Directory.GetFiles(_folder).Select(path => Path.GetFileName(path))
            .Where(name => _fileTime == 0 || !name.Contains(current, StringComparison.Ordinal));
    }

    private void Upload(UiDataReport settings, string name, string player)
    {
        if (!_uploading.Add(name))
            return;
        var day = GameTime.serverNow.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
        var target = IsPatchFile(name) ? $"patch-update/{day}/{DeviceId()}/{name}" : $"client-data/{day}/{player}/{name}";
        GameDebug.LogInfo(Tag, $"Uploading {name} as {target}");
        NativeInterface.External_KetterUpload(settings.Url, target, Path.Combine(_folder, name));
    }

    /// <summary>Deletes a file that was uploaded, but only one of this class: scripts upload files too.</summary>
    private void OnUploadResult(bool result, string path)
    {
        GameDebug.LogInfo(Tag, $"OnUploadResult is called. Result: {result}, FilePath: {path}");
        // The name stays in _uploading after deletion, so a second result for the same file is
        // stopped by the check that it exists.
        if (!result || Path.GetDirectoryName(path) != _folder || !_uploading.Contains(Path.GetFileName(path)) || !File.Exists(path))
            return;
        GameDebug.LogInfo(Tag, $"File is deleted: {path}");
        File.Delete(path);
    }
}

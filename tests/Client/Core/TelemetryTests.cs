/*
 * Checks what the reporter writes into its log files, when it begins a new one, and when files are
 * uploaded and deleted. The constructor gives it a manual clock, a configuration and its switches,
 * and replaces the native upload by a handler that only notes its arguments. Tests record
 * something, call a write method to bring it to disk, and then look at the folder, the noted
 * uploads or the log. No upload reports back by itself: a test broadcasts the result.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Engine.Platform;
using Zvk.Scripting;

namespace Zvk.Tests.Client.Core;

public class TelemetryTests : GameTest
{
    private readonly LuaState _lua = new();
    private readonly ManualTime _time = new();
    private readonly List<string> _uploads = [];
    private readonly UILogDataReporter _reporter;

    public TelemetryTests()
    {
        // The clock is set before the reporter is made, so times in file names and records begin
        // at 1700000000.
        GameTime.Device = _time;
        GameTime.Reset();
        Make<GameEvent>();
        Make<DataBindingManager>();
        Make<ConfigDataManager>().CurrentDynamicConfig = new() { UiDataReport = new() { Url = "bucket", UploadInterval = 60, MaxLogCountPerFile = 3 } };
        _reporter = Make<UILogDataReporter>();
        _reporter.SetData("AccountSwitch", _lua.Run("return { UILogReport = true }")[0]);
        _reporter.SetData("zvk/player-behavior-switch", _lua.Run("return { playerBehaviorSwitch = true }")[0]);
        _reporter.SetData("playerId", "77");
        // Notes the bucket, the target path and the bare file name, since the temporary folder
        // differs in every run.
        HostBridge.Register(NativeInterface.AccountClass, (_, args) =>
        {
            _uploads.Add($"{args[0]} {args[1]} {Path.GetFileName($"{args[2]}")}");
            return null;
        });
    }

    private string Logs => Path.Combine(Folders.Persistent, "uilog");
    /// <summary>
    /// Sorted, because the file system promises no order.
    /// </summary>
    private string[] Files => [.. Directory.GetFiles(Logs).Select(path => Path.GetFileName(path)).Order()];

    public override void Dispose()
    {
        // The managers go first, as the reporter was given tables of this Lua state.
        base.Dispose();
        _lua.Dispose();
    }

    [Fact]
    public void The_records_of_players_say_who_did_what_and_when()
    {
        _reporter.RecordPlayerId("77");
        _reporter.RecordPlayerLevel(5);
        _reporter.RecordButtonClick(UILogDataReporter.RecordType.Click, "City|Mail");
        // A type without a name in the enum is written as its number, and the content needn't be a
        // string.
        _reporter.RecordButtonClick((UILogDataReporter.RecordType)99, 12);
        // These five calls about windows leave just two lines, one for window 3 and one for window
        // 4.
        _reporter.RecordWindowInit(3);
        _reporter.RecordWindowInit(3);
        _reporter.RecordWindowFocus(4, on: true);
        _reporter.RecordWindowFocus(3, on: false);
        _reporter.RecordWindowInit(4);
        // Records stay in memory until WriteLog.
        Assert.Empty(Files);
        _reporter.WriteLog();

        Assert.Equal(["1700000000.log"], Files);
        Assert.Equal(
        [
            "Click|1700000000|77|5|City|Mail,1700000000",
            "99|1700000000|77|5|12,1700000000",
            "4294967295_3,1700000000",
            "4294967295_4,1700000000",
        ], File.ReadAllLines(Path.Combine(Logs, Files[0])));
    }

    [Fact]
    public void A_file_of_records_ends_by_its_length_or_its_age_and_is_uploaded_once()
    {
        void Click(int times, int seconds)
        {
            for (var i = 0; i < times; i++)
                _reporter.RecordButtonClick(UILogDataReporter.RecordType.Click, "x");
            _reporter.WriteLog();
            _time.Advance(seconds * 1000);
        }

        // The length is checked between writes, not within one: five records at second 0 share a
        // file. The next write, at second 1, finds it full and begins 1700000001. At second 60
        // that file is 59 seconds old and goes on; at second 61 it has reached the interval of 60,
        // so 1700000061 begins.
        Click(5, 1);   // all in one file, though it holds 3
        Click(1, 59);
        Click(1, 1);   // 59 seconds later: the same file
        Click(1, 1);   // another minute: a new one
        Assert.Equal(["1700000000.log", "1700000001.log", "1700000061.log"], Files);

        // Only the two finished files are sent, not the one still in use, and the second call
        // doesn't send them again.
        _reporter.SendRecordButtonClickInfo();
        _reporter.SendRecordButtonClickInfo();
        Assert.Equal(
        [
            "bucket client-data/2023-11-14/77/1700000000.log 1700000000.log",
            "bucket client-data/2023-11-14/77/1700000001.log 1700000001.log",
        ], _uploads.Order());
    }

    [Fact]
    public void A_file_of_records_is_deleted_only_after_its_upload()
    {
        _reporter.RecordPatch("patchbegin", "1", "2");
        _reporter.WritePatchLog();
        var file = Path.Combine(Logs, Files[0]);
        _reporter.SendRecordPatchInfo();
        Assert.Empty(_uploads); // Switched off by the configuration.
        // This call also sends the finished patch file, under a path with the device's id in place
        // of the player's.
        _reporter.SendRecordButtonClickInfo();
        Assert.Equal($"bucket patch-update/2023-11-14/{_reporter.DeviceId()}/1700000000-patch.log 1700000000-patch.log", Assert.Single(_uploads));

        // A result deletes a file only if it reports success and names one of the reporter's own
        // logs. A success for a file elsewhere and a failure must both leave everything in place.
        var foreign = Path.Combine(Folders.Persistent, "photo.png");
        File.WriteAllText(foreign, "mine");
        _reporter.BroadcastGameEvent("OnUploadResult", true, foreign);
        _reporter.BroadcastGameEvent("OnUploadResult", false, "");
        Assert.True(File.Exists(foreign));
        Assert.True(File.Exists(file));
        _reporter.BroadcastGameEvent("OnUploadResult", true, file);
        Assert.False(File.Exists(file));
    }

    [Fact]
    public void Records_that_are_never_uploaded_do_not_pile_up_without_end()
    {
        for (var i = 0; i < 51; i++)
            File.WriteAllText(Path.Combine(Logs, $"{i}"), "");
        _reporter.RecordButtonClick(UILogDataReporter.RecordType.Click, "x");
        _reporter.WriteLog();
        // With 51 files present, the write adds no further one and logs a message instead.
        Assert.Equal(51, Files.Length);
        Assert.Contains("UI Log file count(51)is more than max count", Logged[0]);

        _reporter.SetData("AccountSwitch", _lua.Run("return { UILogReport = 0 }")[0]); // Off, though Lua takes 0 for true.
        for (var i = 0; i < 5002; i++)
            _reporter.RecordButtonClick(UILogDataReporter.RecordType.Click, "x");
        _reporter.WriteLog();
        // Thousands of records may leave only a few messages, not one for each.
        Assert.Equal(3, Logged.Count);
    }
}

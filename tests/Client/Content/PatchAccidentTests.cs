/*
 * Runs a small game against a loopback server that offers patches, spoils something on the way and
 * checks which version the later starts find. Publish puts a release on the server, Start runs the
 * game until the login or a failed patch, and AssertWhole compares content, record, checksum and
 * lock. Happen causes one accident, and StartAndKill keeps the data folder as it was in the middle
 * of a patch. The text of Data/Lua/News is the number of the release, with 0 for the content that
 * comes with the program.
 */
using System.Diagnostics;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using Google.Protobuf;
using Zvk.Client.Content;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Http;
using Zvk.Client.Scene;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Client.Content;

/// <summary>
/// A small game has its first patch and is offered the second, while something goes wrong. Whatever it is, the next start, without any
/// server, has to find content that fits together, and the start after that, with the server back, has to get the newest.
/// </summary>
public sealed class PatchAccidentTests : ContentTest
{
    /// <summary>
    /// Set only for the process that the test of the full disk starts, so that the same method
    /// knows there that it has to do the real work.
    /// </summary>
    private const string SmallDisk = "ZVK_SMALL_DISK";

    /// <summary>A release whose files are as long as those of the first. The checksum of the folder can't tell them apart.</summary>
    private const int OfSameSizes = 3;

    private const string Window = """
        Patch
          [UILuaWindow]
          [LuaInjector]
            m_luaScriptPath: Window/Patch
        """;

    /// <summary>
    /// Plays the part of the player and the window: it asks for updates at once, starts a download
    /// when one is announced, says yes to each question and enters the game when the result is 0.
    /// After another result the step stays in the global "enter", where a test can call it.
    /// </summary>
    private const string Script = """
        function UpdateProgress() end
        function UpdateText() end
        function ShowProgressBar() end
        function SetPublisherCallback(check) check() end
        function SetStartDowner(step) start = step end
        function SetReTryDown() end
        function SetEnterGame(step) enter = step end
        function InitWindow()
          this:RegisterGameEvent("RecvUpdateNotify", function() start() end)
          this:RegisterGameEvent("ShowMessageYesNo", function(message) message[1]("YES") end)
          this:RegisterGameEvent("DownLoadResult", function(result) if result[0] == 0 then enter() end end)
        end
        """;

    /// <summary>
    /// Without retries, the first failed request decides the outcome.
    /// </summary>
    private const string Scene = """
        ScenePatch
          [RemoteFetcher]
            m_timeout: 3000
            m_maxRetryCount: 0
          [ScenePatch]
            m_fetcher: .
        """;

    /// <summary>
    /// The archives by version, kept for all tests of the class. Tests spoil only the copy on the
    /// server's disk, and Publish writes the kept bytes over it again.
    /// </summary>
    private static readonly Dictionary<int, byte[]> _releases = [];

    private readonly string _patches = Directory.CreateTempSubdirectory("patches").FullName;
    private readonly LoopbackServer _server;

    public PatchAccidentTests()
    {
        GameLoop.Stepped = true;
        AppVersion = "1.0";
        _server = LoopbackServer.Start(new() { Patches = _patches });
        ConfigDataManager.Addresses = [$"{_server.Address}/config"];

        // Parsed once, but each load of the scene makes a new copy, since a test starts the game
        // several times.
        var scene = new Template(TemplateText.Parse(nameof(ScenePatch), Scene, static _ => null), nameof(ScenePatch), static (_, _) => null);
        Scenes.Add(nameof(ScenePatch), () => scene.Instantiate());
        Scenes.Add(nameof(SceneNoman), static () => new SceneObject(nameof(SceneNoman)).Add<SceneNoman>());
        Scenes.Add("SceneLogin", static () => new SceneObject("SceneLogin"));

        Add("Data/ConfigProto/GameConstConfig", new GameConstConfig { Debug = new() { LogTags = { "Patch" } } }.ToByteArray());
        Add("Data/Lua/Window/Patch", Script);
        // Add enters the script in the manifest, then the real bundle is copied over the empty
        // one. This has to come before the folder is moved, because FileOf still points to the old
        // place.
        Add("Data/Lua/Internal/init_global", "");
        File.Copy(Path.Combine(AppContext.BaseDirectory, "game/Patch/assetbundle/data/lua/internal/init_global"), FileOf("Data/Lua/Internal/init_global"), overwrite: true);
        Add("Window/Patch/Patch", AssetKind.Template, TemplateText.Parse("Patch", Window, static _ => null).Pack());
        Add("Data/Lua/News", "0");
        // The tests move the data folder away when they kill the game. The content that comes with the program has to stay.
        var program = Path.Combine(_patches, "program");
        Directory.Move(Folders.BuiltIn, program);
        Folders.BuiltIn = program;
        Publish(1);
    }

    private static ResourceManager Resources => ResourceManager.Instance!;

    /// <summary>
    /// Start clears the log first, so this tells only of the latest start.
    /// </summary>
    private bool HasFailed => Logged.Any(static line => line.Contains("could not be applied"));

    /// <summary>
    /// The folder goes last, as it holds the program's content and the archives that the server
    /// hands out.
    /// </summary>
    public override void Dispose()
    {
        base.Dispose();
        _server.Dispose();
        Directory.Delete(_patches, recursive: true);
    }

    /// <summary>
    /// The accidents that begin with Killed leave the data folder as a killed game would. Those
    /// from Refused to UnreadableReply spoil what the server sends, and the remaining ones change
    /// files on the disk between two starts.
    /// </summary>
    public enum Accident
    {
        None,
        KilledBeforeDownload,
        KilledWhileDownloading,
        KilledWhileUnpacking,
        KilledBeforeRecord,
        KilledBeforeUnlocking,
        Refused,
        Cut,
        Stalled,
        WrongBytes,
        HostileName,
        UnreadableArchive,
        UnreadableReply,
        FileAdded,
        FileLost,
        FileResized,
        ScriptMeddled,
    }

    /// <summary>
    /// The number is the version that a start without the server finds: 2 if the patch was
    /// complete, 1 if the first one is still whole, 0 if the game has to fall back on the program's
    /// own content. KilledWhileUnpacking gives 0, for example, because the folder then holds files
    /// of both releases.
    /// </summary>
    [Theory]
    [InlineData(Accident.None, 2)]
    [InlineData(Accident.KilledBeforeDownload, 1)]
    [InlineData(Accident.KilledWhileDownloading, 1)]
    [InlineData(Accident.KilledWhileUnpacking, 0)]
    [InlineData(Accident.KilledBeforeRecord, 0)]
    [InlineData(Accident.KilledBeforeUnlocking, 2)]
    [InlineData(Accident.Refused, 1)]
    [InlineData(Accident.Cut, 1)]
    [InlineData(Accident.Stalled, 1)]
    [InlineData(Accident.WrongBytes, 1)]
    [InlineData(Accident.HostileName, 1)]
    [InlineData(Accident.UnreadableArchive, 0)]
    [InlineData(Accident.UnreadableReply, 1)]
    [InlineData(Accident.FileAdded, 0)]
    [InlineData(Accident.FileLost, 0)]
    [InlineData(Accident.FileResized, 0)]
    [InlineData(Accident.ScriptMeddled, 1)]
    [InlineData(Accident.KilledBeforeRecord, 0, OfSameSizes)]
    public void After_any_accident_with_a_patch_the_next_start_finds_content_that_fits_together(Accident accident, int versionLeft, int next = 2)
    {
        Start();
        AssertWhole(1);

        Publish(next);
        Happen(accident);
        // Takes back what the accident did to the server, faults and spoilt archive alike, so that
        // the last starts can get the release.
        _server.Faults.Clear();
        Publish(next);

        _server.Reachable = false;
        Start();
        AssertWhole(versionLeft);

        _server.Reachable = true;
        Start();
        AssertWhole(next);

        // Once the newest version is there, a start asks for the configuration and for updates,
        // but downloads no archive again.
        var asked = _server.Requests.Count;
        Start();
        AssertWhole(next);
        Assert.Equal(["config", "clientupdate"], _server.Requests.Skip(asked).Select(static request => request.Route));
    }

    [Fact]
    public void The_progress_counts_all_patches_together()
    {
        // The script goes into the program's content, so it is already in use while both patches
        // are fetched. Progress counted for each patch alone would fall back when the second
        // begins, and the sorted list would differ from the logged one.
        Patching = false;
        Add("Data/Lua/Window/Patch", Script.Replace("UpdateProgress()", "UpdateProgress(fraction) CS.Log.Info('done ' .. fraction)"));
        Publish(2);
        Start();
        AssertWhole(2);
        var done = Logged.Where(static line => line.StartsWith("done ")).Select(static line => double.Parse(line[5..])).ToArray();
        Assert.Equal(done.Order(), done);
        Assert.Equal(1, done[^1]);
    }

    [Fact]
    public void A_player_who_goes_on_without_a_patch_plays_the_version_before()
    {
        Start();
        Publish(2);
        _server.Faults.Add("patch/2.zip", Fault.Refuse);
        Start();
        Assert.True(HasFailed);
        // Stands for the player who chooses to play on: the script kept the step, as the download
        // didn't end with 0.
        World.Find("Patch")!.Get<LuaInjector>()!.Sandbox!.Get<Action>("enter")!();
        Frames(100, 0.1f);
        AssertWhole(1);
    }

    /// <summary>If such a release were kept, no later one could ever be downloaded.</summary>
    [Theory]
    [InlineData("assetbundle/data/lua/internal/init_global")]
    [InlineData("assetbundle/data/lua/window/patch")]
    [InlineData("assetbundle/data/configproto/gameconstconfig")]
    [InlineData("Patch")]
    public void A_release_that_can_not_start_is_dropped_and_shuts_no_player_out(string damaged)
    {
        Start();
        Publish(2);
        using (var archive = ZipFile.Open(ArchiveOf(2), ZipArchiveMode.Update))
        {
            // Not each of these files is part of the second release, so there may be nothing to
            // delete. The new entry is neither a bundle nor a complete script.
            archive.GetEntry(damaged)?.Delete();
            using var file = archive.CreateEntry(damaged).Open();
            file.Write("return ("u8);
        }
        Start();
        AssertWhole(0);

        // Brings back the good archive of the same version. Dropping a release must not keep that
        // version from being installed later.
        Publish(2);
        Start();
        AssertWhole(2);
    }

    [Fact]
    public void A_release_that_hung_at_two_starts_is_dropped()
    {
        Start();
        GameGlobal.TakeApart();
        var starts = Path.Combine(Folders.Persistent, "Patch.starts");
        Assert.False(File.Exists(starts));
        // One dot stands for one start that didn't get through. The release survives one, but with
        // two it is dropped at the next start, and the start after that downloads it again.
        File.WriteAllText(starts, ".");
        Start();
        AssertWhole(1);

        GameGlobal.TakeApart();
        File.WriteAllText(starts, "..");
        Start();
        AssertWhole(0);
        Start();
        AssertWhole(1);
    }

    [Theory]
    [InlineData("enter = step")] // Nobody gets to the login.
    [InlineData("step()")] // Everybody does, at once.
    public void A_release_that_never_looks_for_the_next_one_is_dropped(string enter)
    {
        // Builds a first release whose script never calls the check, and so never asks for an
        // update. It is not put in _releases, so the other tests keep the usual one.
        Release = Path.Combine(_patches, "release");
        Add("Data/Lua/Window/Patch", Script.Replace("check()", "").Replace("enter = step", enter));
        File.Delete(ArchiveOf(1));
        ZipFile.CreateFromDirectory(Release, ArchiveOf(1));
        Start();
        // With the archive gone, the release can't come back once it has been dropped.
        File.Delete(ArchiveOf(1));
        // Counts the starts after which the release was still there. With 3, the fourth start of
        // this loop dropped it. The limit of 9 ends the loop if that never happens.
        var starts = 0;
        do
            Start();
        while (Resources.VersionInfo.PatchVersion > 0 && ++starts < 9);
        Assert.InRange(starts, 3, 4); // After two starts the player may just not have waited.
    }

    /// <summary>Phones end games without a warning.</summary>
    [Fact]
    public void A_release_stays_however_often_the_game_is_killed_after_the_login()
    {
        for (var start = 0; start < 4; start++)
        {
            Start();
            AssertWhole(1);
            // The folder is moved away while the game still runs, so nothing that the game writes
            // at its end gets into it. That is how a killed game would leave it.
            var left = Path.Combine(_patches, "left");
            Directory.Move(Folders.Persistent, left);
            EndWithout(left);
        }
        Assert.Single(_server.Requests, static request => request.Route == "patch/1.zip");
    }

    [Fact]
    public void If_the_first_script_of_the_game_is_broken_the_screen_says_so()
    {
        Patching = false;
        Add("Data/Lua/Window/Patch", "return (");
        Add("Resources/Global/Stranded", AssetKind.Template, TemplateText.Parse("Stranded", "Stranded", static _ => null).Pack());
        Start();
        Assert.NotNull(World.Find("Stranded" + Template.CopySuffix));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_servers_on_other_machines_need_a_network(bool local)
    {
        // The loopback server works without a network. In the second case an address on another
        // machine comes first, and the login must not be reached although the local address is
        // still in the list.
        NetworkReachability.Kind = NetworkReachability.NotReachable;
        if (!local)
            ConfigDataManager.Addresses = ["https://elsewhere.example/config", .. ConfigDataManager.Addresses!];
        Start();
        Assert.Equal(local, Scenes.Current == "SceneLogin");
    }

    [Fact]
    public void A_damaged_table_is_logged_and_the_game_starts_all_the_same()
    {
        Patching = false;
        Add("Data/Xlsx/ActorCombo", [1, 2, 3]);
        Start();
        Assert.Equal("SceneLogin", Scenes.Current);
        Assert.Single(Logged, static line => line.Contains("-Error|Xlsx"));
    }

    [Fact]
    public void A_client_without_content_asks_until_it_gets_the_first_patch()
    {
        Patching = false;
        Add("Data/ConfigProto/GameConstConfig", new GameConstConfig { TinyClient = true }.ToByteArray());
        // Two replies fail, so the third request is the one that succeeds, which makes the count
        // of 3 below.
        _server.Faults.Add("clientupdate", Fault.Status, 500, times: 2);
        Start();
        AssertWhole(1);
        Assert.Equal(3, _server.Requests.Count(static request => request.Route == "clientupdate"));
    }

    /// <summary>
    /// The last case has a harmless name and is refused for its type alone. The upper 16 bits of
    /// the external attributes hold the Unix file mode, hence the shift.
    /// </summary>
    [Theory]
    [InlineData("/etc/lamp")]
    [InlineData("../lamp")]
    [InlineData("a/../../lamp")]
    [InlineData("a//lamp")]
    [InlineData("a\\..\\lamp")]
    [InlineData("lamp\n")]
    [InlineData("link", 0xA1FF)]
    public void Archives_with_names_that_lead_out_of_their_folder_are_refused(string name, int type = 0x81A4)
    {
        using (var archive = ZipFile.Open(ArchiveOf(3), ZipArchiveMode.Create))
        {
            archive.CreateEntry("a/");
            archive.CreateEntry("a/b").ExternalAttributes = 0x81A4 << 16;
            // An ordinary release is listed without complaint, so the exception below is not
            // simply the answer to every archive.
            using (var file = File.OpenHandle(ArchiveOf(1)))
                Assert.NotEmpty(PatchFiles.List(file));
            archive.CreateEntry(name).ExternalAttributes = type << 16;
        }
        using var handle = File.OpenHandle(ArchiveOf(3));
        Assert.Throws<InvalidDataException>(() => PatchFiles.List(handle));
    }

    [Fact]
    public void A_release_can_split_a_script_into_a_folder_of_scripts_and_join_them_again()
    {
        var folder = Path.Combine(_patches, "content");
        // All three archives are unpacked into the same folder. "town/days" changes from a file to
        // a folder and back, "town/a" from a folder to a file and back, so whatever stands in the
        // way has to be removed first.
        foreach (var files in (string[][])[["town/days", "town/a/b/c"], ["town/days/since", "town/a"], ["town/days", "town/a/b/c"]])
        {
            File.Delete(ArchiveOf(3));
            using (var archive = ZipFile.Open(ArchiveOf(3), ZipArchiveMode.Create))
                Array.ForEach(files, file => archive.CreateEntry(file));
            using var handle = File.OpenHandle(ArchiveOf(3));
            PatchFiles.Extract(handle, PatchFiles.List(handle), folder, Path.Combine(_patches, "workshop"));
            Assert.All(files, file => Assert.True(File.Exists(Path.Combine(folder, file))));
        }
    }

    /// <summary>Whether no small disk can be made. In the process that this test starts, the disk is small already.</summary>
    public static bool HasNoSmallDisk => Environment.GetEnvironmentVariable(SmallDisk) is null && OwnDisk.IsMissing;

    /// <summary>The test starts itself in another process, whose disk has only a few megabytes.</summary>
    [Fact(Skip = "no small disk can be made here", SkipWhen = nameof(HasNoSmallDisk))]
    public void A_full_disk_leaves_content_that_fits_together()
    {
        if (Environment.GetEnvironmentVariable(SmallDisk) is null)
        {
            var disk = Directory.CreateDirectory(Path.Combine(_patches, "disk")).FullName;
            // The child gets its own mounts, puts a file system of 12 MB on its temporary folder
            // and runs this one test there.
            var start = new ProcessStartInfo("unshare", ["-rm", "sh", "-c", "mount -t tmpfs -o size=12m tmpfs \"$TMPDIR\" && exec \"$0\" -method '*A_full_disk*'", Environment.ProcessPath!])
            {
                RedirectStandardOutput = true,
                Environment = { [SmallDisk] = "yes", ["TMPDIR"] = disk },
            };
            using var child = Process.Start(start)!;
            // Read to the end before waiting: a child that fills the pipe would otherwise block,
            // and both would wait for ever.
            var output = child.StandardOutput.ReadToEnd();
            child.WaitForExit();
            Assert.True(child.ExitCode == 0, output);
            return;
        }
        Start();
        Publish(2);
        var filler = Path.Combine(Folders.Persistent, "filler");
        // Leaves about 2 MB. The archive takes a little over 1 MB and fits, but the large file
        // alone needs 2 MB unpacked, so the disk is full during the unpacking.
        File.WriteAllBytes(filler, new byte[new DriveInfo(Folders.Persistent).AvailableFreeSpace - 2_000_000]);
        Start();
        Assert.True(HasFailed);
        Assert.Contains(Logged, static line => line.Contains("No space left on device"));
        Assert.Equal((true, false), (ResourceManager.Instance!.HasRoomFor(100_000), ResourceManager.Instance.HasRoomFor(3_000_000)));
        // A failed patch must not leave its half-written files behind, as they would go on filling
        // the disk.
        Assert.Empty(Directory.GetFiles(Path.Combine(Folders.Secure, "PatchWorkshop"), "*", SearchOption.AllDirectories));
        File.Delete(filler);

        _server.Reachable = false;
        Start();
        AssertWhole(0);
        _server.Reachable = true;
        Start();
        AssertWhole(2);
    }

    /// <summary>
    /// Cases that break out of the switch share the check at the end: the patch fails, the lock
    /// stays, and nothing is written outside the patch folder. The others return, because they
    /// check for themselves or end in another state.
    /// </summary>
    private void Happen(Accident accident)
    {
        var news = Path.Combine(Folders.Secure, "Patch/assetbundle/data/lua/news");
        switch (accident)
        {
            case Accident.KilledBeforeDownload:
                StartAndKill("Fetch patch: ");
                return;
            case Accident.KilledWhileDownloading:
                _server.Faults.Add("patch/2.zip", Fault.Stall, 100);
                StartAndKill("Checksum of: ");
                return;
            case Accident.KilledWhileUnpacking:
                // The folder held only the news before, and the patch brings 100 small scripts, so
                // more than 20 files means that the unpacking has begun but is not done.
                StartAndKill("Unzip patch: ", static () => Directory.GetFiles(Path.Combine(Folders.Secure, "Patch/assetbundle/data/lua")).Length > 20);
                return;
            case Accident.KilledBeforeRecord:
                StartAndKill("Calculate checksum for files: ");
                return;
            case Accident.KilledBeforeUnlocking:
                // The patch is complete and only the lock is put back, as if the game had ended
                // just before deleting it. Version 2 must therefore be kept.
                Start();
                File.WriteAllBytes(Path.Combine(Folders.Persistent, "Patch.lock"), []);
                return;
            case Accident.Refused:
                _server.Faults.Add("patch/2.zip", Fault.Refuse);
                break;
            case Accident.Cut:
                _server.Faults.Add("patch/2.zip", Fault.Cut, 100);
                break;
            case Accident.Stalled:
                _server.Faults.Add("patch/2.zip", Fault.Stall, 100);
                break;
            case Accident.WrongBytes:
                _server.Faults.Add("patch/2.zip", Fault.WrongBytes);
                break;
            case Accident.HostileName:
                using (var archive = ZipFile.Open(ArchiveOf(2), ZipArchiveMode.Update))
                    archive.CreateEntry("../evil");
                break;
            case Accident.UnreadableArchive:
                // The large file makes up nearly all of the archive, so the damage hits its data,
                // while the list of entries at the end stays readable. The failure comes only
                // during unpacking, which is why version 0 is left.
                var bytes = File.ReadAllBytes(ArchiveOf(2));
                bytes.AsSpan(bytes.Length / 3, 100).Fill(0xFF);
                File.WriteAllBytes(ArchiveOf(2), bytes);
                break;
            case Accident.UnreadableReply:
                // A reply that can't be read is no failed patch: the game goes on to the login
                // with the version it has.
                _server.Faults.Add("clientupdate", Fault.WrongBytes);
                Start();
                AssertWhole(1);
                return;
            case Accident.FileAdded:
                File.WriteAllText(news + "2", "");
                return;
            case Accident.FileLost:
                File.Delete(news);
                return;
            case Accident.FileResized:
                File.AppendAllText(news, " ");
                return;
            case Accident.ScriptMeddled:
                // Goes through the functions for deleting and writing that the game offers, and
                // tries to put a folder in place of each file. Version 1 has to be left, and the
                // second patch must still install afterwards.
                foreach (var file in (string[])["Patch.lock", "Patch.starts", "PatchCache/2.zip", "Secure/GameVersionInfo", "Secure/GameVersionInfo.new", "Secure/Patch/assetbundle/data/lua/news", "secure/dynamicconfig"])
                {
                    Resources.DeleteFile(file);
                    FileLoader.WriteAllText($"{file}/a", "a folder stands there");
                }
                return;
            default:
                Start();
                AssertWhole(2);
                return;
        }
        Start();
        Assert.True(HasFailed);
        Assert.True(Resources.PatchLocked);
        Assert.False(File.Exists(Path.Combine(Folders.Secure, "evil")));
    }

    /// <summary>Starts the game, and runs it until the login, restarts included, or until a patch could not be applied.</summary>
    private void Start()
    {
        // The old game has to be gone before its log is cleared and the scene loaded anew. The
        // lock is needed because other threads can log too.
        GameGlobal.TakeApart();
        World.Clear();
        lock (Logged)
            Logged.Clear();
        Scenes.Load(nameof(ScenePatch));
        // Gives up after about 300 frames, or 30 seconds of game time, without an error. The
        // callers find out by checking the scene or the log.
        var frames = 0;
        do
            Frames(1, 0.1f);
        while (Scenes.Current != "SceneLogin" && !HasFailed && frames++ < 300);
    }

    /// <summary>
    /// Starts the game and leaves its data folder as if the game had been killed at some moment: the folder is moved away at that moment, and
    /// moved back when the game has failed without it. The moment comes when the log has the line, or <paramref name="later"/> holds after that.
    /// </summary>
    private void StartAndKill(string line, Func<bool>? later = null)
    {
        var left = Path.Combine(_patches, "left");
        var sink = Log.Sink;
        Task? watch = null;
        Log.Sink = (level, text, context) =>
        {
            sink(level, text, context);
            // Acts once, and only while the patch is locked, since the same line can also be
            // logged outside of a patch.
            if (watch is not null || !text.Contains(line) || !Resources.PatchLocked)
                return;
            // With a condition, another thread watches for the moment while the game works on. The
            // completed task only marks that the moment has come; the move then happens on the
            // thread that logs, so that thread gets no further before the folder is gone.
            watch = later is null ? Task.CompletedTask : Task.Run(() =>
            {
                while (!later())
                    Thread.SpinWait(10);
                Directory.Move(Folders.Persistent, left);
            });
            if (later is null)
                Directory.Move(Folders.Persistent, left);
        };
        Start();
        // Put back before the check, so that a failure here doesn't leave the changed sink to the
        // tests that follow.
        Log.Sink = sink;
        Assert.True(HasFailed);
        EndWithout(left);
    }

    /// <summary>Ends the game while its data folder lies elsewhere, and moves the folder back.</summary>
    private static void EndWithout(string folder)
    {
        GameGlobal.TakeApart();
        // The game may have made a new folder in the meantime, and a folder can't be moved to a
        // place that is taken.
        if (Directory.Exists(Folders.Persistent))
            Directory.Delete(Folders.Persistent, recursive: true);
        Directory.Move(folder, Folders.Persistent);
    }

    /// <summary>Checks that record, checksum, lock and folder agree, and that every bundle of the manifest can be opened.</summary>
    private static void AssertWhole(int version)
    {
        Assert.Equal("SceneLogin", Scenes.Current);
        // The text is what tells releases of the same sizes apart, as their checksums are equal.
        Assert.Equal($"{version}", Resources.GetText("Data/Lua/News"));
        Assert.Equal(version, Resources.VersionInfo.PatchVersion);
        Assert.Equal(Resources.VersionInfo.PatchChecksum, PatchFiles.Checksum(Resources.ExternalPatchPath, out _));
        Assert.False(Resources.PatchLocked);
        // A game that went on after the folder was unlocked would still have the old manifest in memory.
        Assert.Equal(version == 2 ? 100 : 0, Resources.FindAll("Data/Lua/Small").Length);
        Assert.All(Resources.GetResourceFromCache<Manifest>("Patch")!.Names, static name => Assert.NotNull(Resources.GetResource<Asset>(name)));
    }

    /// <summary>Puts a release on the server. The second one brings many small files and a large one.</summary>
    private void Publish(int version)
    {
        // Built only the first time a version is asked for. AddLater leaves the manifest alone,
        // and the Add of the news at the end writes it once for all of them.
        if (!_releases.TryGetValue(version, out var archive))
        {
            Release = Path.Combine(_patches, "release");
            for (var i = 0; version == 2 && i < 100; i++)
                AddLater($"Data/Lua/Small{i}", AssetKind.Text, [(byte)i]);
            // Random digits hardly shrink below half their size, so 2 MB of text still make an
            // archive of about 1 MB. The tests with a full disk and a damaged archive rely on
            // that.
            if (version == 2)
                AddLater("Data/Lua/Large", AssetKind.Text, Encoding.ASCII.GetBytes(Convert.ToHexString(RandomNumberGenerator.GetBytes(1_000_000))));
            Add("Data/Lua/News", $"{version}");
            ZipFile.CreateFromDirectory(Release, ArchiveOf(version));
            _releases[version] = archive = File.ReadAllBytes(ArchiveOf(version));
        }
        // Written each time, so a second call repairs an archive that a test has changed or
        // deleted.
        File.WriteAllBytes(ArchiveOf(version), archive);
    }

    private string ArchiveOf(int version) => Path.Combine(_patches, $"{version}.zip");
}

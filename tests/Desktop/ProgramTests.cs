/*
 * Starts the built program as a process of its own and judges it by its exit code, its output and
 * the pictures it saves. Each test has its own temporary folder, which is the working directory of
 * the program, and its own server on this machine. Run feeds commands through standard input and
 * collects both output streams, and Read decodes a saved picture. The exit codes seen here are 0
 * for success, 1 for a failure or a refused command, and 2 for a wrong option.
 */
using System.Diagnostics;
using System.Text.Json;
using Zvk.Engine.Graphics;
using Zvk.Server;

namespace Zvk.Tests.Desktop;

/// <summary>Starts the program itself, as people and the tests in Journeys do.</summary>
public sealed class ProgramTests : IDisposable
{
    /// <summary>
    /// Relative names such as "data" or "a.png" in the arguments and commands end up in here.
    /// </summary>
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory();

    private readonly LoopbackServer _server = LoopbackServer.Start(new());

    public void Dispose()
    {
        _server.Dispose();
        _folder.Delete(recursive: true);
    }

    [Fact]
    public void The_program_shows_the_game_and_follows_commands()
    {
        // The sixth command fails because "data" is a folder by then, and the two after it must
        // still be carried out.
        var (code, answers, errors) = Run("step 2\nshot a.png\nresize 640x480\nstep\nshot b.png\nshot data\nrun 0.05\nquit\n",
            "--offscreen", "--drive", "--data", "data", "--server", _server.Address);

        Assert.Equal("", errors);
        // Only the first word is compared, as the reason after "no:" may vary.
        Assert.Equal(["ok", "ok", "ok", "ok", "ok", "no:", "ok", "ok"], answers.Where(line => line == "ok" || line.StartsWith("no: ")).Select(line => line.Split(' ')[0]));
        // A single refused command is enough for code 1, even though "quit" was answered with
        // "ok".
        Assert.Equal(1, code);
        Assert.True(Directory.Exists(Path.Combine(_folder.FullName, "data", "Secure")));

        var (first, second) = (Read("a.png"), Read("b.png"));
        // Without "--size" the picture is 1280x720; the second was taken after "resize".
        Assert.Equal((1280, 720, 640, 480), (first.Width, first.Height, second.Width, second.Height));
        // A blank picture would have one colour, so more than 100 show that something was drawn.
        Assert.All([first, second], picture => Assert.True(picture.Pixels.Distinct().Count() > 100));
    }

    [Fact]
    public void The_game_changes_scenes_and_can_start_over()
    {
        // Prints the type name of the current scene. These answers start with "Scene", by which
        // they are picked out below.
        const string Scene = "script return CS.SceneBaseImpl.CurrentScene:GetType().Name";
        var (code, answers, errors) = Run($"""
            step
            script return CS.NativeInterface.deeplinkJson
            {Scene}
            wait SceneLogin
            script CS.GameGlobal.Instance:ChangeLevel("SceneBalance")
            wait SceneBalance
            {Scene}
            script CS.GameGlobal.Instance:ResetGame()
            step 20
            shot over.png
            wait ScenePatch
            {Scene}
            """, "--offscreen", "--drive", "--data", "data", "--server", _server.Address, "--link", "to the quay");

        Assert.Equal((0, ""), (code, errors));
        Assert.Contains("to the quay", answers);
        // The names come from one step after the start, from after ChangeLevel, and from after
        // ResetGame, which leads back to the first scene.
        Assert.Equal(["ScenePatch", "SceneBalance", "ScenePatch"], answers.Where(line => line.StartsWith("Scene")));
        Assert.True(Read("over.png").Pixels.Distinct().Count() > 100, "players see nothing while the game starts over");
    }

    [Fact]
    public void A_single_window_can_be_looked_at_with_an_option()
    {
        var (code, answers, errors) = Run("step 10\nscript return CS.UIWindowManager.Instance:FindWindow(\"Gallery\").InUse",
            "--offscreen", "--drive", "--window", "Gallery", "--data", "data");
        Assert.Equal((0, ""), (code, errors));
        // What a script returns is printed before the "ok" of its command, so two commands give
        // three lines.
        Assert.Equal(["ok", "true", "ok"], answers);
    }

    [Fact]
    public void The_program_can_begin_in_any_scene_and_commands_move_the_mouse()
    {
        var (code, answers, errors) = Run("""
            wait SceneBalance
            mouse 100 620 down
            script return CS.Mouse.Position.X, CS.Mouse.Position.Y, CS.Mouse.IsDown(CS.MouseButton.Left)
            mouse 100 600 up
            mouse 100
            """, "--offscreen", "--drive", "--scene", "SceneBalance", "--data", "data", "--server", _server.Address);
        Assert.Equal((1, ""), (code, errors));
        // The command and the game count y from opposite edges: in a window 720 high, 620 becomes
        // 720 - 620 = 100. The last command lacks its y, which is refused and makes the exit code
        // 1.
        Assert.Equal(["ok", "ok", "100\t100\ttrue", "ok", "ok", "no: \"100\" is no place"], answers);

        (code, _, errors) = Run("", "--offscreen", "--frames", "2", "--scene", "SceneNowhere", "--data", "data", "--server", _server.Address);
        Assert.Equal(1, code);
        Assert.Contains("SceneNowhere", errors);
    }

    [Fact]
    public void The_program_ends_after_the_wanted_frames_and_saves_the_last()
    {
        // The folder "new" doesn't exist yet, so the program has to create it for the picture.
        var (code, _, errors) = Run("", "--offscreen", "--frames", "3", "--size", "320x180", "--shot", "new/last.png", "--data", "data", "--server", _server.Address);
        Assert.Equal((0, ""), (code, errors));
        Assert.Equal(320, Read("new/last.png").Width);
    }

    [Fact]
    public void A_script_runs_in_the_game_without_a_window()
    {
        File.WriteAllText(Path.Combine(_folder.FullName, "good.lua"), "print('lamps', 3) return CS.GameGlobal.Instance.Platform, { 1, 2 }, nil, 7, { print }");
        File.WriteAllText(Path.Combine(_folder.FullName, "bad.lua"), "\nlocal lamps\nreturn lamps.count");

        var (code, answers, errors) = Run("", "--script", "good.lua", "--data", "data");
        Assert.Equal(0, code);
        // Printed values share a line with tabs between them, while returned values get a line
        // each. A list is written as JSON, a nil in the middle is kept, and a table holding a
        // function is only called "table".
        Assert.Equal(["lamps\t3", "Android", "[1,2]", "nil", "7", "table"], answers);

        (code, answers, errors) = Run("", "--script", "bad.lua", "--data", "data");
        Assert.Equal(1, code);
        Assert.Empty(answers);
        Assert.StartsWith("bad.lua:3: attempt to index a nil value (local 'lamps')", errors);
        Assert.Equal(1, Run("", "--script", "missing.lua", "--data", "data").Code);
    }

    /// <summary>Somebody else's folder could otherwise make the game delete the player's own files, and its scripts could write there.</summary>
    [Fact]
    public void A_data_folder_with_a_link_is_refused()
    {
        // The link leads to the parent of the data folder, so whatever is done in Buckets would
        // happen outside the data folder.
        Directory.CreateSymbolicLink(Path.Combine(_folder.CreateSubdirectory("data").FullName, "Buckets"), _folder.FullName);
        var (code, _, errors) = Run("", "--offscreen", "--frames", "1", "--data", "data", "--server", _server.Address);
        Assert.Equal(1, code);
        Assert.Contains("Buckets is a link", errors);
    }

    /// <summary>Two games in one folder would unpack patches over each other.</summary>
    [Fact]
    public void A_data_folder_belongs_to_one_game_at_a_time()
    {
        var data = _folder.CreateSubdirectory("data").FullName;
        // Holds the file open without sharing, which is how the folder counts as taken.
        using (File.Open(Path.Combine(data, "InUse"), FileMode.Create, FileAccess.ReadWrite, FileShare.None))
        {
            var (code, answers, errors) = Run("", "--offscreen", "--frames", "1", "--data", "data", "--server", _server.Address);
            Assert.Equal(1, code);
            Assert.Empty(answers);
            Assert.Contains(data, Assert.Single(errors.Trim().Split('\n')));
        }
        // The file InUse still exists, but nobody holds it open any more. It is the lock that
        // counts, not the file.
        Assert.Equal(0, Run("", "--offscreen", "--frames", "1", "--data", "data", "--server", _server.Address).Code);
    }

    /// <summary>Otherwise nothing would be saved, and players wouldn't know.</summary>
    [Fact(Skip = "no disk can be made read-only here", SkipType = typeof(OwnDisk), SkipWhen = nameof(OwnDisk.IsMissing))]
    public void A_data_folder_that_can_not_be_written_is_refused()
    {
        string[] game = ["--offscreen", "--frames", "1", "--data", "data", "--server", _server.Address];
        // Shows that the folder works while it can be written, and creates it, since the mount
        // below needs it to exist.
        Assert.Equal(0, Run("", game).Code);
        // "unshare" gives the shell its own mounts, so the folder is read-only just for this
        // process. The shell takes the program as $0 and the options as $@, and "exec" replaces
        // the shell, so the exit code is the program's own.
        var (code, _, errors) = RunProgram("unshare", "", ["-rm", "sh", "-c", "mount --bind data data && mount -o remount,bind,ro data && exec \"$0\" \"$@\"", Program, .. game]);
        Assert.Equal(1, code);
        // "unshare" makes its user root. Mesa then first complains that it can't write to root's own folder.
        Assert.Contains("ead-only", errors.Trim().Split('\n')[^1]);
    }

    /// <summary>After a double click, what the program prints may also go to a file on a full disk.</summary>
    [Fact(Skip = "there is no full disk here", SkipType = typeof(OwnDisk), SkipWhen = nameof(OwnDisk.IsMissing))]
    public void The_game_goes_on_when_nothing_more_can_be_logged() =>
        Assert.Equal(0, RunProgram("sh", "", ["-c", "exec \"$0\" \"$@\" >/dev/full 2>&1", Program, "--offscreen", "--frames", "30", "--data", "data", "--server", _server.Address]).Code);

    [Fact]
    public void A_wrong_option_prints_a_single_line()
    {
        var (code, answers, errors) = Run("", "--ofscreen");
        Assert.Equal(2, code);
        Assert.Empty(answers);
        Assert.Single(errors.Trim().Split('\n'));
    }

    [Fact]
    public void Every_library_in_the_program_has_its_licence_beside_it()
    {
        var known = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "licenses", "packages.txt"));
        using var parts = JsonDocument.Parse(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Zvk.Desktop.deps.json")));
        // The keys have the form name/version, and the type keeps out the projects of this
        // solution.
        var packages = parts.RootElement.GetProperty("libraries").EnumerateObject()
            .Where(part => part.Value.GetProperty("type").GetString() == "package")
            .Select(part => part.Name.Split('/')[0]).ToArray();
        // Assert.All passes on an empty list, so without this line a changed file format would go
        // unnoticed.
        Assert.NotEmpty(packages);
        // The line break before and the space after make sure that a whole name matches, not a
        // part of a longer one.
        Assert.All(packages, package => Assert.Contains($"\n{package} ", known));
    }

    private Picture Read(string file) => Picture.Decode(File.ReadAllBytes(Path.Combine(_folder.FullName, file)))!;

    private static string Program => Path.Combine(AppContext.BaseDirectory, OperatingSystem.IsWindows() ? "Zvk.Desktop.exe" : "Zvk.Desktop");

    private (int Code, string[] Answers, string Errors) Run(string input, params string[] args) => RunProgram(Program, input, args);

    /// <summary>
    /// Runs a program to its end and returns its exit code, the lines of its output without the
    /// empty ones, and its errors as one text.
    /// </summary>
    private (int Code, string[] Answers, string Errors) RunProgram(string name, string input, string[] args)
    {
        var start = new ProcessStartInfo(name, args)
        {
            WorkingDirectory = _folder.FullName,
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        using var program = Process.Start(start)!;
        program.StandardInput.Write(input);
        // The end of the input also ends a driven program, so most command lists here need no
        // "quit".
        program.StandardInput.Close();
        // Both streams are read at the same time and before the wait. Otherwise a program that
        // fills one pipe would block, and the wait would last until the limit.
        var errors = program.StandardError.ReadToEndAsync();
        var answers = program.StandardOutput.ReadToEndAsync();
        // A program that hangs is killed together with its children, so that the streams end and
        // the readers finish.
        if (!program.WaitForExit(TimeSpan.FromMinutes(2)))
            program.Kill(entireProcessTree: true);
        return (program.ExitCode, answers.Result.Split(['\r', '\n'], StringSplitOptions.RemoveEmptyEntries), errors.Result);
    }
}

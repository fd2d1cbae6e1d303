using System.Diagnostics;
using System.Text;
using Xunit.Sdk;
using Xunit.v3;
using Zvk.Schema;

// Tests can run side by side: each visit is a process with a data folder of its own.
[assembly: Parallelization(Mode = ParallelMode.All)]

namespace Zvk.Tests.Journeys;

/// <summary>
/// Starts the program with the sample game and its servers, and plays it by commands. Its screenshots go into the folder "pictures" beside the
/// tests.
/// </summary>
public sealed class Visit : IDisposable
{
    private static readonly TimeSpan _longestAnswer = TimeSpan.FromMinutes(3);

    // Each test blocks a thread of the pool while its game plays, and servers in this process answer on the others.
    static Visit()
    {
        ThreadPool.SetMinThreads(64, 64);
        // A server reads the schema for its first client. Beside other visits that took longer than the five seconds that a client waits.
        _ = CsConnect.Descriptor;
    }

    private readonly Process _program;
    private readonly Task<string> _errors;

    /// <param name="data">The program's data folder. The next visit can go on with it.</param>
    /// <param name="server">The address of a server. Without one the program starts its own.</param>
    /// <param name="withCartoon">Whether the cartoon comes before the town, as it does once for each player.</param>
    /// <param name="more">Other options of the program.</param>
    public Visit(string data, string size = "640x360", string? server = null, bool withCartoon = false, params string[] more)
    {
        var preferences = Path.Combine(Directory.CreateDirectory(Path.Combine(data, "Secure")).FullName, "Preferences");
        if (!withCartoon && !File.Exists(preferences))
            File.WriteAllText(preferences, "{\"firstEvening\": true}");
        string[] options = ["--offscreen", "--drive", "--size", size, "--data", data, .. server is null ? [] : (string[])["--server", server], .. more];
        var start = new ProcessStartInfo(Path.Combine(AppContext.BaseDirectory, OperatingSystem.IsWindows() ? "Zvk.Desktop.exe" : "Zvk.Desktop"), options)
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            StandardInputEncoding = new UTF8Encoding(encoderShouldEmitUTF8Identifier: false),
            StandardOutputEncoding = Encoding.UTF8,
        };
        // Where Mesa draws in software, it does so on the game's thread. Its own threads would mostly wait for those of other visits, and can
        // crash the program on a busy machine.
        start.Environment["LP_NUM_THREADS"] = "0";
        _program = Process.Start(start)!;
        _errors = _program.StandardError.ReadToEndAsync();
    }

    /// <summary>Sends commands, one a line. The first that fails ends the test with its reason.</summary>
    public void Do(string commands)
    {
        foreach (var command in commands.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
            Send(command);
    }

    /// <summary>Lets the game run until the condition holds, at most 40 seconds. Messages of a server may take a while on a busy machine.</summary>
    public void Await(Func<bool> condition)
    {
        for (var i = 0; i < 40 && !condition(); i++)
            Do("run 1");
        Assert.True(condition());
    }

    /// <summary>Runs a script in the game.</summary>
    public string Run(string script) => Send($"script {script.ReplaceLineEndings(" ")}");

    /// <summary>Returns the value of a Lua expression in the game.</summary>
    public string Ask(string expression) => Run($"return {expression}");

    /// <summary>Returns the text of a label in a window.</summary>
    public string Read(string window, string label) =>
        Ask($"""CS.UIWindowManager.Instance:FindWindow("{window}").Owner:Child("{label}"):Get(CS.Label).text""");

    /// <summary>Whether the program has loaded a library whose name contains this.</summary>
    public bool HasLoaded(string library)
    {
        _program.Refresh();
        return _program.Modules.Cast<ProcessModule>().Any(module => module.ModuleName.Contains(library, StringComparison.OrdinalIgnoreCase));
    }

    public void Picture(string name) => Send($"shot {Path.Combine(AppContext.BaseDirectory, "pictures", name)}.png");

    /// <summary>Ends the program in order. Fails the test if the program has reported an error.</summary>
    public void Leave()
    {
        _program.StandardInput.Close();
        Assert.True(_program.WaitForExit(_longestAnswer));
        Assert.True(_errors.Result == "", _errors.Result);
        Assert.Equal(0, _program.ExitCode);
    }

    public void Dispose()
    {
        if (!_program.HasExited)
        {
            _program.Kill();
            // The next visit needs the data folder.
            _program.WaitForExit();
        }
        _program.Dispose();
    }

    private string Send(string command)
    {
        _program.StandardInput.WriteLine(command);
        var answer = "";
        while (true)
        {
            var reading = _program.StandardOutput.ReadLineAsync();
            Assert.True(reading.Wait(_longestAnswer), $"{command}: no answer");
            switch (reading.Result)
            {
                case "ok":
                    return answer;
                case null:
                    throw new InvalidOperationException($"{command}: the program has ended. {_errors.Result}");
                case var line when line.StartsWith("no: "):
                    throw new InvalidOperationException($"{command}: {line[4..]}");
                case var line:
                    answer = line;
                    break;
            }
        }
    }
}

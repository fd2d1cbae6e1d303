using System.Diagnostics;
using System.Reflection;

namespace Zvk.Bench;

/// <summary>Runs the program in a process of its own, as players start it, and sends it commands.</summary>
internal sealed class PlayedGame : IDisposable
{
    public static readonly string Program =
        typeof(PlayedGame).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static metadata => metadata.Key == "Desktop").Value!;

    private readonly Process _process;

    /// <param name="data">The program's data folder.</param>
    /// <param name="isDrawn">Whether the driver really draws. Otherwise it takes all calls and does nothing.</param>
    public PlayedGame(string data, bool isDrawn = true)
    {
        var start = new ProcessStartInfo(Program, ["--offscreen", "--drive", "--data", data])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        if (!isDrawn)
            start.Environment["GALLIUM_NOOP"] = "1";
        _process = Process.Start(start)!;
        _process.ErrorDataReceived += static (_, _) => { };
        _process.BeginErrorReadLine();
    }

    /// <summary>Sends a command and returns the last line that it prints, or "no: …" with the reason why it failed.</summary>
    public string Ask(string command)
    {
        _process.StandardInput.WriteLine(command);
        var answer = "";
        while (_process.StandardOutput.ReadLine() is { } line)
        {
            if (line == "ok")
                return answer;
            if (line.StartsWith("no: "))
                return line;
            answer = line;
        }
        throw new InvalidOperationException($"{command}: the program has ended");
    }

    /// <summary>Sends a command that has to succeed, and returns the last line that it prints.</summary>
    public string Do(string command) => Ask(command) is var answer && answer.StartsWith("no: ") ? throw new InvalidOperationException($"{command}: {answer[4..]}") : answer;

    public void Dispose()
    {
        _process.StandardInput.Close();
        _process.WaitForExit();
        _process.Dispose();
    }
}

using System.Diagnostics;
using System.Reflection;

namespace Zvk.Bench;

/// <summary>The program itself in a process of its own, as players start it, and told what to do by commands.</summary>
internal sealed class PlayedGame : IDisposable
{
    public static readonly string Program = typeof(PlayedGame).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(it => it.Key == "Desktop").Value!;

    private readonly Process _process;

    /// <param name="data">Where it keeps what it knows.</param>
    /// <param name="isDrawn">Else the driver takes all calls and draws nothing.</param>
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

    /// <summary>What a command says, or why it can't be obeyed: "no: …".</summary>
    public string Ask(string command)
    {
        _process.StandardInput.WriteLine(command);
        var said = "";
        while (_process.StandardOutput.ReadLine() is { } line)
        {
            if (line == "ok")
                return said;
            if (line.StartsWith("no: "))
                return line;
            said = line;
        }
        throw new InvalidOperationException($"{command}: the program has ended");
    }

    /// <summary>The same for what has to be obeyed.</summary>
    public string Do(string command) => Ask(command) is var said && said.StartsWith("no: ") ? throw new InvalidOperationException($"{command}: {said[4..]}") : said;

    public void Dispose()
    {
        _process.StandardInput.Close();
        _process.WaitForExit();
        _process.Dispose();
    }
}

using System.Net.Sockets;
using System.Runtime.InteropServices;
using Zvk.Server;

var help = $"""
    Zvk.Server [--port N] [--address ADDRESS] [--fixtures FOLDER] [--patches FOLDER] [--keep FOLDER] [--oldest VERSION]

    Game servers for this machine. Sign in as "keeper" with the password "lantern".

      --port N           any free port when left out
      --address ADDRESS  where players reach this server, if through another one: https://play.example.org
      --fixtures FOLDER  what the routes answer, one file for each
      --patches FOLDER   archives 1.zip, 2.zip … that clients are offered
      --keep FOLDER      where accounts and belongings are saved
      --oldest VERSION   players whose program is older are asked to get the new one: 1.1.0

    Commands, one a line:

      fault PATH KIND [NUMBER] [ADDRESS]  switches a fault on: fault /patch/1.zip cut 1000
                                          {string.Join(", ", Enum.GetNames<Fault>()).ToLowerInvariant()}
      clear                               switches all faults off
      kick REASON                         ends every session with that code
      reset | silence | skip | close      cuts or mutes every persistent connection, skips a message number, or sends a close frame
    """;

var options = new ServerOptions();
for (var i = 0; i < args.Length; i += 2)
{
    if (args[i] is "--help" or "-h")
    {
        Console.WriteLine(help);
        return 0;
    }
    var value = args.ElementAtOrDefault(i + 1);
    var known = (args[i], value) switch
    {
        ("--port", not null) when ushort.TryParse(value, out var port) => options with { Port = port },
        ("--address", not null) when value.StartsWith("http", StringComparison.Ordinal) => options with { Address = value.TrimEnd('/') },
        ("--fixtures", not null) when Directory.Exists(value) => options with { Fixtures = value },
        ("--patches", not null) when Directory.Exists(value) => options with { Patches = value },
        ("--keep", not null) => options with { Keep = value },
        ("--oldest", not null) when Version.TryParse(value, out var oldest) => options with { OldestApp = oldest },
        _ => null,
    };
    if (known is null)
    {
        Console.Error.WriteLine($"{args[i]} {value}: not understood, or there is no such folder. --help tells more.");
        return 2;
    }
    options = known;
}

LoopbackServer server;
try
{
    server = LoopbackServer.Start(options);
}
catch (SocketException e)
{
    Console.Error.WriteLine($"Port {options.Port}: {e.Message}");
    return 1;
}

using (server)
// Without these, the process would end before the server can save the rest. Connections stay open until the process has ended: players whose
// purchase was saved without a reply would send it again to the next server, and pay twice.
using (PosixSignalRegistration.Create(PosixSignal.SIGINT, _ => server.SaveRest()))
using (PosixSignalRegistration.Create(PosixSignal.SIGTERM, _ => server.SaveRest()))
{
    server.Logged += Print;
    Print($"Listening at {server.Address}");
    try
    {
        while (Console.ReadLine() is { } line)
            Print(Run(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)) ? "Done" : "Not understood. --help tells more.");
    }
    catch (Exception error) when (error is IOException or UnauthorizedAccessException)
    {
        // With nohup, or after the terminal was closed, nothing can be read.
    }
    Thread.Sleep(Timeout.Infinite); // Without a terminal there are no commands, and the server runs until somebody ends it.
}
return 0;

// On a full disk, or after the terminal was closed, the line is lost. Otherwise the request that it is about would get no reply.
static void Print(string line)
{
    try
    {
        Console.WriteLine(line);
    }
    catch (IOException)
    {
    }
}

bool Run(string[] words)
{
    switch (words)
    {
        case ["clear"]:
            server.Faults.Clear();
            return true;
        case ["fault", var path, var kind, .. var rest] when Enum.TryParse<Fault>(kind, true, out var fault) && int.TryParse(rest.FirstOrDefault("0"), out var number):
            server.Faults.Add(path, fault, number, rest.ElementAtOrDefault(1) ?? "");
            return true;
        case ["kick", var code] when int.TryParse(code, out var reason):
            return ToAll(session => session.Kick(reason));
        case ["reset"]:
            return ToAll(session => session.Reset());
        case ["silence"]:
            return ToAll(session => session.FallSilent());
        case ["skip"]:
            return ToAll(session => session.SkipNumber());
        case ["close"]:
            return ToAll(session => session.Close());
        default:
            return false;
    }
}

bool ToAll(Action<Session> act)
{
    foreach (var session in server.Sessions)
        act(session);
    return true;
}

using System.Globalization;
using Zvk.Client.Content;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Scene;
using Zvk.Client.Start;
using Zvk.Desktop.Host;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Scripting;

namespace Zvk.Desktop;

/// <summary>Runs one script for developers, with all managers but without a window.</summary>
public static class ScriptRun
{
    /// <summary>Prints what the script returns, a line for each value. Returns the program's exit code.</summary>
    public static int Run(string file, string? data)
    {
        var code = File.ReadAllBytes(file);
        DataFolder.Take(data);
        DesktopHost.Register(Settings.Read());
        // The script gets no configuration from a server.
        ConfigDataManager.Addresses = [];
        Startup.PutTogether();
        GameGlobal.InitGlobal();
        try
        {
            foreach (var result in LuaManager.Instance!.Env!.Run(code, file))
                Console.WriteLine(Describe(result));
            return 0;
        }
        catch (LuaException error)
        {
            Console.Error.WriteLine(error.Message);
            return 1;
        }
        finally
        {
            Application.Quit();
            World.Clear();
        }
    }

    internal static string Describe(object? value) => value switch
    {
        null => "nil",
        bool flag => flag ? "true" : "false",
        LuaTable table => Describe(table),
        _ => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "",
    };

    private static string Describe(LuaTable table)
    {
        try
        {
            return LuaManager.Instance?.JsonEncode?.Invoke(table) ?? "table";
        }
        catch (LuaException)
        {
            // The table holds functions or objects of the game, which JSON has no form for.
            return "table";
        }
    }
}

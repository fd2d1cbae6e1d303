using System.Text;
using System.Text.RegularExpressions;
using KeraLua;
using Zvk.Client.Core.Scripts;
using Zvk.Scripting.Classes;

namespace Zvk.Packer;

/// <summary>Checks scripts, which are packed as they were written: they must compile, and the classes that they name must exist.</summary>
public static partial class Script
{
    static Script() => CustomGenConfig.Apply();

    public static byte[] Read(string file)
    {
        var source = Game.ReadText(file);
        using var lua = new Lua(openLibs: false);
        if (lua.LoadBuffer(source, "=") == LuaStatus.OK)
        {
            CheckClasses(file, Encoding.UTF8.GetString(source));
            return source;
        }
        // ":3: unexpected symbol near 'end'"
        var complaint = lua.ToString(-1).Split(':', 3);
        throw new Mistake(file, int.Parse(complaint[1]), complaint[2].Trim());
    }

    /// <summary>
    /// Finds scripts that this one requires and the game doesn't have. Players who have an older release might still have them, so only new
    /// players would notice.
    /// </summary>
    public static IEnumerable<Mistake> FindMissing(string file, Names names)
    {
        var text = File.ReadAllText(file);
        return Name().Matches(text)
            .Where(match => match.Groups["script"] is { Success: true } script && !names.Has($"Data/Lua/{script.Value}"))
            .Select(match => new Mistake(file, LineOf(text, match), $"there is no script \"{match.Groups["script"].Value}\""));
    }

    private static int LineOf(string text, Match match) => text.AsSpan(0, match.Index).Count('\n') + 1;

    private static void CheckClasses(string file, string text)
    {
        foreach (Match match in Name().Matches(text))
        {
            if (match.Groups["class"] is { Success: true } name && !ScriptClasses.Has(name.Value))
                throw new Mistake(file, LineOf(text, match), $"there is no class CS.{name.Value}");
        }
    }

    /// <summary>
    /// Comments and strings match as well, so that a class or a script named in them doesn't count. Names without a folder are modules of
    /// the program, and a name that goes on after ".." is only known when the script runs.
    /// </summary>
    [GeneratedRegex("""--\[(?<a>=*)\[.*?\]\k<a>\]|--[^\n]*|\[(?<b>=*)\[.*?\]\k<b>\]|"(\\.|[^"\\])*"|'(\\.|[^'\\])*'|\brequire\s*\(?\s*"(?<script>[^"\n]+/[^"\n]+)"(?!\s*\.\.)|\bCS\.(?<class>\w+)""", RegexOptions.Singleline | RegexOptions.ExplicitCapture)]
    private static partial Regex Name();
}

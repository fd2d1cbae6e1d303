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
    /// Finds scripts that this one requires, pictures and texts that it shows, and the game doesn't have. Players who have an older release might
    /// still have the scripts, so only new players would notice.
    /// </summary>
    public static IEnumerable<Mistake> FindMissing(string file, Names names, Texts texts)
    {
        var source = File.ReadAllText(file);
        var showsTexts = source.Contains("local text = require \"Common/text\"", StringComparison.Ordinal);
        foreach (Match match in Name().Matches(source))
        {
            if (match.Groups["script"] is { Success: true } script && !names.Has($"Data/Lua/{script.Value}"))
                yield return new(file, LineOf(source, match), $"there is no script \"{script.Value}\"");
            if (match.Groups["atlas"] is { Success: true } atlas && names.HasAtlas(atlas.Value) && names.Complain($"{Names.Atlases}{match.Value.Trim('"')}") is { } complaint)
                yield return new(file, LineOf(source, match), complaint);
            foreach (var key in match.Groups["text"].Captures.Where(key => showsTexts && !texts.Has(key.Value)))
                yield return new(file, LineOf(source, key), $"there is no text \"{key.Value}\"");
        }
    }

    private static int LineOf(string text, Capture place) => text.AsSpan(0, place.Index).Count('\n') + 1;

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
    /// the program, or could be events: "Fight.won". Names that a script puts together ("items_" .. id) are only known when it runs.
    /// </summary>
    [GeneratedRegex("""
        --\[(?<a>=*)\[.*?\]\k<a>\] | --[^\n]* | \[(?<b>=*)\[.*?\]\k<b>\]
        | (?<![.:])\btext\s*("(?<text>\w+)" | \(\s*"(?<text>\w+)"\s*[,)])
        | "(?<atlas>\w+)\.[\w-]+/[\w/-]+"(?!\s*\.\.)
        | "(\\.|[^"\\])*" | '(\\.|[^'\\])*'
        | \brequire\s*\(?\s*"(?<script>[^"\n]+/[^"\n]+)"(?!\s*\.\.)
        | \bCS\.(?<class>\w+)
        """, RegexOptions.Singleline | RegexOptions.ExplicitCapture | RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex Name();
}

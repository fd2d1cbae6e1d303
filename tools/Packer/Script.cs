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
        var source = File.ReadAllBytes(file);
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

    private static void CheckClasses(string file, string text)
    {
        foreach (Match match in ClassName().Matches(text))
        {
            if (match.Groups["class"] is { Success: true } name && !ScriptClasses.Has(name.Value))
                throw new Mistake(file, text.AsSpan(0, match.Index).Count('\n') + 1, $"there is no class CS.{name.Value}");
        }
    }

    /// <summary>Comments and strings match as well, so that a class named in them doesn't count.</summary>
    [GeneratedRegex("""--\[(?<a>=*)\[.*?\]\k<a>\]|--[^\n]*|\[(?<b>=*)\[.*?\]\k<b>\]|"(\\.|[^"\\])*"|'(\\.|[^'\\])*'|\bCS\.(?<class>\w+)""", RegexOptions.Singleline | RegexOptions.ExplicitCapture)]
    private static partial Regex ClassName();
}

using System.Text;
using System.Text.RegularExpressions;
using KeraLua;
using Zvk.Client.Core.Scripts;
using Zvk.Scripting.Classes;

namespace Zvk.Packer;

/// <summary>Scripts lie in the game as they were written, but only those that compile and whose classes exist.</summary>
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
        var number = 0;
        foreach (var line in text.Split('\n'))
        {
            number++;
            var name = ClassName().Matches(line.Split("--")[0]).Select(static match => match.Groups[1].Value).FirstOrDefault(static name => !ScriptClasses.Has(name));
            if (name is not null)
                throw new Mistake(file, number, $"there is no class CS.{name}");
        }
    }

    [GeneratedRegex(@"\bCS\.(\w+)")]
    private static partial Regex ClassName();
}

/*
 * Searches the Lua scripts of the sample game for member names that neither the program nor the
 * scripts themselves know. Comments are cut out first; then the names found by Member are compared
 * with the exported names of several assemblies and with the words found by Own.
 */
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Zvk.Client.Core.Scripts;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Widgets;

namespace Zvk.Tests.Packer;

/// <summary>Scripts use the program by names that the compiler doesn't check.</summary>
public sealed partial class ScriptNameTests
{
    [Fact]
    public void The_sample_game_uses_no_member_that_was_renamed_or_deleted()
    {
        var scripts = Directory.GetFiles(Path.Combine(Folder(), "../../game/Data/Lua"), "*.lua", SearchOption.AllDirectories).Select(static file => Comment().Replace(File.ReadAllText(file), "")).ToArray();
        // Each type stands only for its assembly, from which all exported types and their public
        // members are taken.
        var known = new[] { typeof(SceneObject), typeof(Widget), typeof(LuaManager), typeof(ScMessage), typeof(List<>), typeof(Uri) }
            .SelectMany(static type => type.Assembly.GetExportedTypes()).SelectMany(static type => type.GetMembers().Append(type)).Select(static member => member.Name).ToHashSet();
        known.UnionWith(scripts.SelectMany(static script => Own().Matches(script)).Select(static word => word.Value));
        Assert.Empty(scripts.SelectMany(static script => Member().Matches(script)).Select(static word => word.Value).Distinct().Except(known));
    }

    /// <summary>
    /// The compiler fills in the path of this source file, so the game is found whatever the
    /// working directory is.
    /// </summary>
    private static string Folder([CallerFilePath] string file = "") => Path.GetDirectoryName(file)!;

    [GeneratedRegex("--.*")]
    private static partial Regex Comment();

    /// <summary>Words that a script declares, sets or puts in quotes.</summary>
    [GeneratedRegex("""(?<=function [\w.]+[.:])\w+|(?<![\w.:])\w+|\w+(?= = )""")]
    private static partial Regex Own();

    /// <summary>
    /// Takes capitalised words after a dot or colon: "cat:Run" gives Run, "cat.egg" nothing.
    /// </summary>
    [GeneratedRegex(@"(?<=\w[.:])[A-Z]\w*")]
    private static partial Regex Member();
}

/*
 * Reads the tables in Widgets.md and lets a Lua script try each class and member named there. Rows
 * turns a table line into one test case for each class in its first column, with the members of
 * the second column joined by spaces. The test finds the type by name, obtains something to try
 * the members on and expects an empty list of missing names. The static constructor registers the
 * three assemblies before the first script looks up a class through CS.
 */
using System.Text.RegularExpressions;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Scripting;
using Zvk.Scripting.Classes;
using Zvk.Widgets;

namespace Zvk.Tests.Client.Ui;

/// <summary>Checks with a script that every class and member exists that Widgets.md lists for authors.</summary>
public partial class WidgetNamesTests : GameTest
{
    private static readonly Type[] _types =
        [.. new[] { typeof(Widget), typeof(SceneObject), typeof(UILuaWindow) }.SelectMany(static type => type.Assembly.GetExportedTypes())];

    private readonly LuaState _lua = new();

    static WidgetNamesTests()
    {
        ScriptClasses.Add(typeof(Widget).Assembly);
        ScriptClasses.Add(typeof(SceneObject).Assembly);
        ScriptClasses.Add(typeof(UILuaWindow).Assembly);
    }

    public override void Dispose()
    {
        _lua.Dispose();
        base.Dispose();
    }

    public static TheoryData<string, string> Rows()
    {
        var rows = new TheoryData<string, string>();
        foreach (var line in File.ReadLines(Path.Combine(AppContext.BaseDirectory, "Widgets.md")))
        {
            // Headings and separator lines don't start with a quoted name and are skipped.
            if (!line.StartsWith("| `"))
                continue;
            var cells = line.Split('|');
            // The line starts with a bar, so cells[0] is empty and the first column is cells[1].
            // Brackets go first, which turns `Go(n)` into `Go`. A line with `A`, `B` and the
            // members `x`, `Go(n)` gives the cases (A, "x Go") and (B, "x Go").
            foreach (Match name in Name().Matches(Bracket().Replace(cells[1], "")))
                rows.Add(name.Groups[1].Value, string.Join(' ', Name().Matches(Bracket().Replace(cells[2], "")).Select(member => member.Groups[1].Value)));
        }
        return rows;
    }

    [Theory]
    [MemberData(nameof(Rows))]
    public void Scripts_can_use_every_member_that_authors_read_about(string name, string members)
    {
        // Single fails for a name that no exported type has, and also for one that several have.
        var type = _types.Single(type => type.Name == name);
        // The members of an abstract class are looked up on a class that derives from it.
        if (type.IsAbstract && !type.IsSealed)
            type = _types.First(other => !other.IsAbstract && !other.ContainsGenericParameters && other.IsAssignableTo(type));
        var place = new SceneObject("Place");
        _lua.Globals.Set("place", place);
        _lua.Globals.Set("members", members);
        // A member is tried by writing its own value back. Only the error "no such member" counts
        // as missing, so a member that can't be read or written still passes. Components are added
        // to an object, static classes and enums are used as they are, and other types are
        // constructed.
        var missing = _lua.Run($"""
            local class = CS.{type.Name}
            local thing = {(type.IsSubclassOf(typeof(Component)) ? "place:Add(class)" : type.IsAbstract || type.IsEnum ? "class" : "class()")}
            local function has(owner, name)
              local done, message = pcall(function() owner[name] = owner[name] end)
              return done or not message:find("no such member", 1, true)
            end
            local missing = ""
            for name in members:gmatch("%S+") do
              if not has(thing, name) and not has(class, name) then missing = missing .. " " .. name end
            end
            return missing
            """)[0];
        Assert.Equal("", missing);
    }

    [GeneratedRegex("`([^`]+)`")]
    private static partial Regex Name();

    [GeneratedRegex(@"\([^)]*\)")]
    private static partial Regex Bracket();
}

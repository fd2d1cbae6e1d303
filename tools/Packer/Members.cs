using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Text.RegularExpressions;
using KeraLua;
using Zvk.Client.Core.Scripts;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Scripting.Classes;
using Zvk.Widgets;

namespace Zvk.Packer;

/// <summary>
/// Finds members and variables that scripts use although no class of the program and no script has them, mostly since they were renamed. The
/// game reads nil there, and only reports some of the errors that follow.
/// </summary>
internal static partial class Members
{
    private sealed class Script
    {
        public readonly string File, Text;

        /// <summary>The members that the script uses, each with the variable before it: "Hint" of "window".</summary>
        public readonly List<(string Owner, Group Name)> Uses = [];

        /// <summary>The members that it sets, perhaps in the table of another script.</summary>
        public readonly HashSet<string> Set = [];

        /// <summary>All its other words, and those in quotes, since a script can use them as keys.</summary>
        public readonly HashSet<string> Words = [], Quoted = [];

        /// <summary>The variables, functions and parameters that it declares.</summary>
        public readonly HashSet<string> Declared = [];

        /// <summary>The variables that it uses, with the place of the first use.</summary>
        public readonly Dictionary<string, int> Variables = [];

        /// <summary>The scripts that it requires, by the variables that hold them.</summary>
        public readonly Dictionary<string, string> Modules = [];

        public Script(string file)
        {
            (File, Text) = (file, System.IO.File.ReadAllText(file));
            foreach (Match match in Word().Matches(Text))
            {
                var declared = match.Groups["declared"].Captures.Select(static name => name.Value);
                Declared.UnionWith(declared);
                if (match.Groups["variable"] is { Success: true } variable)
                    Variables.TryAdd(variable.Value, variable.Index);
                if (match.Groups["use"] is { Success: true } use)
                    Uses.Add((match.Groups["variable"].Value, use));
                else if (match.Groups["set"] is { Success: true } set)
                    Set.Add(set.Value);
                else if (match.Groups["module"] is { Success: true } module)
                    Modules.TryAdd(declared.First(), module.Value);
                else
                    Words.UnionWith([.. declared, match.Groups["variable"].Value]);
                Quoted.UnionWith(match.Groups["quoted"].Captures.Select(static word => word.Value));
            }
        }

        /// <summary>Whether the table that the script returns may have this member. If it has a function for missing ones, it may have any.</summary>
        public bool MayHave(string name) =>
            Words.Contains(name) || Set.Contains(name) || Quoted.Contains(name) || Text.Contains("__index = function", StringComparison.Ordinal);
    }

    /// <param name="files">All scripts of the game.</param>
    public static IEnumerable<Mistake> FindMissing(IReadOnlyList<string> files)
    {
        var scripts = files.AsParallel().AsOrdered().Select(static file => new Script(file)).ToArray();
        var byPath = scripts.ToLookup(static script => script.File.Replace('\\', '/').Split("/Data/Lua/")[^1]);
        var set = scripts.SelectMany(static script => script.Set).ToHashSet();
        var known = scripts.SelectMany(static script => script.Words.Concat(script.Quoted)).Concat(OfProgram()).Concat(set).ToHashSet();
        var schema = NamesIn(typeof(ScMessage)).Select(Plain).ToHashSet();
        var declared = scripts.SelectMany(static script => script.Declared).Concat(OfLua()).Concat(set).ToHashSet();
        foreach (var script in scripts)
        {
            // The program may provide variables that begin with an underscore.
            foreach (var (name, place) in script.Variables.Where(variable => char.IsLetter(variable.Key[0]) && !declared.Contains(variable.Key)))
                yield return new(script.File, LineOf(script, place), $"there is no variable \"{name}\"");
            foreach (var (owner, name) in script.Uses)
            {
                // A variable may also stand for something else in a part of the script. Then it occurs there without a member.
                var module = script.Modules.TryGetValue(owner, out var path) && !script.Words.Contains(owner) ? byPath[path + ".lua"].FirstOrDefault() : null;
                if (module is not null)
                {
                    if (!set.Contains(name.Value) && !module.MayHave(name.Value))
                        yield return new(script.File, LineOf(script, name.Index), $"{path} doesn't have a member \"{name}\"");
                }
                else if (IsOfClass(name.Value) && !known.Contains(name.Value) && !schema.Contains(Plain(name.Value)))
                {
                    yield return new(script.File, LineOf(script, name.Index), $"no class and no script has a member \"{name}\". For data from elsewhere, write [\"{name}\"]");
                }
            }
        }
    }

    private static int LineOf(Script script, int place) => script.Text.AsSpan(0, place).Count('\n') + 1;

    /// <summary>The words of the language, its own variables, and those that the program gives to every script.</summary>
    private static string[] OfLua()
    {
        using var lua = new Lua();
        lua.DoString("local names = 'CS this self' for name in pairs(_G) do names = names .. ' ' .. name end return names");
        return [.. lua.ToString(-1).Split(' '), .. "and break do else elseif end false for function goto if in local nil not or repeat return then true until while".Split(' ')];
    }

    /// <summary>Whether a name is spelled like a member of a class: Child, m_input. Others may be fields of what a server has answered.</summary>
    private static bool IsOfClass(string name) => char.IsUpper(name[0]) || name.StartsWith("m_", StringComparison.Ordinal);

    /// <summary>Scripts may write names of the schema as its files spell them: GAME_MODE for GameMode.</summary>
    private static string Plain(string name) => name.Replace("_", "", StringComparison.Ordinal).ToLowerInvariant();

    /// <summary>The names of all classes that scripts can use, and of their members.</summary>
    private static IEnumerable<string> OfProgram() => ScriptClasses.OfOthers.SelectMany(static type => type.GetMembers().Append(type)).Select(static member => member.Name)
        .Concat(new[] { typeof(SceneObject), typeof(Widget), typeof(LuaManager) }.SelectMany(NamesIn));

    /// <summary>The public names in the assembly of a class. They are read from its file, which is much faster than to load all its classes.</summary>
    private static List<string> NamesIn(Type type)
    {
        using var file = new PEReader(File.OpenRead(type.Assembly.Location));
        var reader = file.GetMetadataReader();
        return [
            .. reader.TypeDefinitions.Select(reader.GetTypeDefinition).Select(type => reader.GetString(type.Name)),
            .. reader.FieldDefinitions.Select(reader.GetFieldDefinition).Where(static field => field.Attributes.HasFlag(FieldAttributes.Public)).Select(field => reader.GetString(field.Name)),
            .. reader.MethodDefinitions.Select(reader.GetMethodDefinition).Where(static method => method.Attributes.HasFlag(MethodAttributes.Public)).Select(method => Accessor().Replace(reader.GetString(method.Name), "")),
        ];
    }

    [GeneratedRegex("^(get|set)_")]
    private static partial Regex Accessor();

    [GeneratedRegex("""
        --\[(?<level>=*)\[.*?\]\k<level>\] | --[^\n]* | \bgoto\s+\w+ | ::\s*\w+\s*::
        | \[(?<marks>=*)\[(?>(?<quoted>\w+)|.)*?(\]\k<marks>\]|\z) | "(?>(?<quoted>\w+)|\\.|[^"\\\n])*"? | '(?>(?<quoted>\w+)|\\.|[^'\\\n])*'?
        | \blocal\s+(?<declared>\w+)\s*=\s*require\s*\(?\s*"(?<module>[^"\n]+)"\s*\)?(?=\s*?(--|(?m:$)))
        | \blocal\s+(?!function\b)(?<declared>\w+)(\s*<\s*\w+\s*>)?(\s*,\s*(?<declared>\w+)(\s*<\s*\w+\s*>)?)*
        | \bfunction\b\s*([\w.]*[.:])?(?<declared>\w+)?\s*\((?>(?<declared>\w+)|[\s,.])*\)
        | \bfor\s+(?<declared>\w+)(\s*,\s*(?<declared>\w+))*
        | (?<variable>\w+)?(?<![.:])\.(?<set>\w+)(?=\s*(,\s*[\w.]+\s*)*=[^=])
        | (?<variable>\w+)?(?<![.:])[.:](?<use>[A-Za-z_]\w*)
        | (?<declared>\w+)(?=\s*(,\s*[\w.]+\s*)*=[^=])
        | (?<variable>\w+)
        """, RegexOptions.Singleline | RegexOptions.ExplicitCapture | RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex Word();
}

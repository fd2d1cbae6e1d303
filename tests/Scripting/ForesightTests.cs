/*
 * Checks that Foresight.Read, which is given a script before it runs, leaves the script's result
 * as it would be without it. Each case registers the classes, prepares the script, and only then
 * runs it in a new LuaState.
 */
using System.Numerics;

namespace Zvk.Tests.Scripting;

public sealed class ForesightTests
{
    /// <summary>Scripts may also name members that are closed to them or don't exist: that must not disturb the preparation.</summary>
    [Theory]
    [InlineData("local cat = CS.Creature('cat') cat.Speed, cat.Nickname = 3, 'Tom' return cat:Run(cat.Speed)", 6.0)]
    [InlineData("local cat = CS.Creature('cat') return cat:Find(CS.Creature, 'cat').Name", "cat")]
    [InlineData("return CS.Creature('cat').Position.X + CS.Vector3(1, 2, 3).y", 2.0)]
    [InlineData("return pcall(function() CS.Creature.MostLegs = 9 end)", false)]
    [InlineData("return pcall(function() CS.System.IO.File.ReadAllText('a') end)", false)]
    [InlineData("return pcall(function() return CS.Nobody():Run() end)", false)]
    public void Preparing_a_script_before_it_runs_changes_nothing_that_it_does(string script, object expected)
    {
        // Runs again for each case, so registering a class twice must do no harm.
        ScriptClasses.Add(typeof(Creature).Assembly);
        ScriptClasses.Add("Vector3", typeof(Vector3));
        // This call is outside any pcall: errors that a script expects must not occur here but
        // only when it runs, where pcall turns them into false.
        Foresight.Read([script]);
        using var lua = new LuaState();
        Assert.Equal(expected, lua.Run(script)[0]);
    }
}

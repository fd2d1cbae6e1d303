namespace Zvk.Scripting.Classes;

/// <summary>An operator for host values in scripts, such as +, by the name of its C# method (op_Addition).</summary>
internal sealed class Operator(string name)
{
    private Callback?[] _byClass = [];

    /// <summary>Uses the first operand whose class has the operator. If none has it, only equality gives a result.</summary>
    public unsafe int Run(LuaState state, nint lua)
    {
        for (var i = 1; i <= 2; i++)
        {
            var block = LuaState.BlockAt(lua, i);
            if (block is not null && block->Kind != HostBlock.Class && Find(block->ClassId) is { } operation)
                return operation(state, lua);
        }
        if (name != "op_Equality")
            throw new LuaException($"these values have no {name}");
        Lua.PushBoolean(lua, Equals(state.To<object>(lua, 1), state.To<object>(lua, 2)) ? 1 : 0);
        return 1;
    }

    private Callback? Find(int classId)
    {
        var known = _byClass;
        if (classId < known.Length && known[classId] is { } operation)
            return operation;
        if (HostClass.ById(classId).Find(name, true) is not { IsMethod: true } found)
            return null;
        if (classId >= known.Length)
            Array.Resize(ref known, classId + 1);
        known[classId] = found.Call;
        _byClass = known;
        return found.Call;
    }
}

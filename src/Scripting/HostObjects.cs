using System.Runtime.InteropServices;

namespace Zvk.Scripting;

/// <summary>What a host value's block of script memory starts with.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct HostBlock
{
    /// <summary>Followed by the slot of a C# object.</summary>
    public const int Object = 0x6F626A31;

    /// <summary>Followed by the value itself.</summary>
    public const int Value = 0x76616C31;

    /// <summary>Stands for the class.</summary>
    public const int Class = 0x636C7331;

    public int Kind;
    public int ClassId;
}

/// <summary>
/// The C# objects that scripts hold. An object has one script value for as long as a script keeps it.
/// </summary>
internal sealed class HostObjects
{
    /// <summary>With fewer objects than this the collector is never hurried.</summary>
    private const int FewObjects = 10_000;

    /// <summary>New objects from one step of a hurried collection to the next.</summary>
    private const int ObjectsEachStep = 100;

    private readonly Dictionary<object, int> _slotOf = new(ReferenceEqualityComparer.Instance);
    private readonly Stack<int> _free = [];
    private readonly int _values;
    private object?[] _targets = new object?[256];
    private int _used = 1; // slot 0 stays empty: what scripts still see of a collected value leads there
    private int _checked;
    private int _roundDue = FewObjects;

    public HostObjects(nint lua)
    {
        Lua.NewTable(lua, 0, 0);
        Lua.NewTable(lua, 0, 1);
        LuaState.PushText(lua, "__mode");
        LuaState.PushText(lua, "v");
        Lua.RawSet(lua, -3);
        Lua.SetMetatable(lua, -2);
        _values = Lua.Ref(lua, Lua.Registry);
    }

    public int Count => _slotOf.Count;

    /// <summary>
    /// Scripts hold twice as many as after the last round. To Lua each is a few bytes, whatever hangs on it, so it would let
    /// millions pile up before it looked for unused ones.
    /// </summary>
    public bool IsRoundDue => _slotOf.Count >= _roundDue;

    public object? this[int slot] => _targets[slot];

    /// <summary>Leaves the object's script value on the stack, if it has one.</summary>
    public bool TryPush(nint lua, object target)
    {
        if (!_slotOf.TryGetValue(target, out var slot))
            return false;
        Lua.RawGet(lua, Lua.Registry, _values);
        if (Lua.RawGet(lua, -1, slot) == Lua.Nil)
        {
            // Given up by the scripts, not yet collected.
            Lua.Pop(lua, 2);
            return false;
        }
        Lua.Rotate(lua, -2, 1);
        Lua.Pop(lua, 1);
        return true;
    }

    public int Add(object target)
    {
        if (!_free.TryPop(out var slot))
        {
            slot = _used++;
            if (slot == _targets.Length)
                Array.Resize(ref _targets, slot * 2);
        }
        _targets[slot] = target;
        _slotOf[target] = slot;
        return slot;
    }

    /// <summary>Makes the value on top of the stack the one that stands for the slot's object.</summary>
    public void Remember(nint lua, int slot)
    {
        Lua.RawGet(lua, Lua.Registry, _values);
        Lua.PushValue(lua, -2);
        Lua.RawSet(lua, -2, slot);
        Lua.Pop(lua, 1);
    }

    /// <summary>The script value is collected. Its slot may serve another at once.</summary>
    public void Remove(int slot)
    {
        if (slot == 0)
            return;
        Forget(slot);
        _free.Push(slot);
    }

    /// <summary>A step of the round that is due. Finalisers run in it.</summary>
    public void Collect(nint lua) => _roundDue = Lua.CollectSome(lua) ? Math.Max(Count * 2, FewObjects) : Count + ObjectsEachStep;

    public void DropDestroyed(Func<object, bool> isDestroyed, int count)
    {
        for (count = Math.Min(count, _used); count > 0; count--)
        {
            _checked = _checked + 1 < _used ? _checked + 1 : 0;
            if (_targets[_checked] is { } target && isDestroyed(target))
                Forget(_checked);
        }
    }

    private void Forget(int slot)
    {
        if (_targets[slot] is { } target && _slotOf.TryGetValue(target, out var current) && current == slot)
            _slotOf.Remove(target);
        _targets[slot] = null;
    }
}

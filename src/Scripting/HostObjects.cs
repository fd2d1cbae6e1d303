using System.Runtime.InteropServices;

namespace Zvk.Scripting;

/// <summary>The header of the memory block (userdata) that stands for a host value in Lua.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct HostBlock
{
    /// <summary>The kind of block that stands for a C# object. The number of its slot follows.</summary>
    public const int Object = 0x6F626A31;

    /// <summary>The kind of block that holds a value. The value itself follows.</summary>
    public const int Value = 0x76616C31;

    /// <summary>The kind of block that stands for a class.</summary>
    public const int Class = 0x636C7331;

    public int Kind;
    public int ClassId;
}

/// <summary>The C# objects that scripts hold. Each has one Lua value, as long as a script keeps it.</summary>
internal sealed class HostObjects
{
    /// <summary>With fewer objects than this, no extra garbage collection is run.</summary>
    private const int ObjectsWithoutCollection = 10_000;

    /// <summary>During an extra collection, one step of it is run each time that so many new objects have come.</summary>
    private const int ObjectsEachStep = 100;

    private readonly Dictionary<object, int> _slotOf = new(ReferenceEqualityComparer.Instance);
    private readonly Stack<int> _free = [];
    private readonly int _values;
    private object?[] _targets = new object?[256];
    private int _used = 1; // slot 0 stays empty: Lua values that have been finalised point to it
    private int _lastChecked;
    private int _collectionDue = ObjectsWithoutCollection;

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
    /// True when scripts hold twice as many objects as after the last extra collection. For Lua an object is only a few bytes, however
    /// large it is in C#, so that Lua itself would collect far too late.
    /// </summary>
    public bool IsCollectionDue => _slotOf.Count >= _collectionDue;

    public object? this[int slot] => _targets[slot];

    /// <summary>Pushes the object's Lua value, if it has one.</summary>
    public bool TryPush(nint lua, object target)
    {
        if (!_slotOf.TryGetValue(target, out var slot))
            return false;
        Lua.RawGet(lua, Lua.Registry, _values);
        if (Lua.RawGet(lua, -1, slot) == Lua.Nil)
        {
            // No script uses the value any more, but it is not finalised yet.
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

    /// <summary>Records the value on top of the stack as the Lua value of a slot's object.</summary>
    public void Remember(nint lua, int slot)
    {
        Lua.RawGet(lua, Lua.Registry, _values);
        Lua.PushValue(lua, -2);
        Lua.RawSet(lua, -2, slot);
        Lua.Pop(lua, 1);
    }

    /// <summary>Frees the slot of a Lua value that has been collected.</summary>
    public void Remove(int slot)
    {
        if (slot == 0)
            return;
        Forget(slot);
        _free.Push(slot);
    }

    /// <summary>Runs a step of the extra collection, in which finalisers may run.</summary>
    public void Collect(nint lua) => _collectionDue = Lua.CollectSome(lua) ? Math.Max(Count * 2, ObjectsWithoutCollection) : Count + ObjectsEachStep;

    /// <summary>Looks at the next <paramref name="count"/> slots and lets go of destroyed objects in them.</summary>
    public void DropDestroyed(Func<object, bool> isDestroyed, int count)
    {
        for (count = Math.Min(count, _used); count > 0; count--)
        {
            _lastChecked = _lastChecked + 1 < _used ? _lastChecked + 1 : 0;
            if (_targets[_lastChecked] is { } target && isDestroyed(target))
                Forget(_lastChecked);
        }
    }

    private void Forget(int slot)
    {
        if (_targets[slot] is { } target && _slotOf.TryGetValue(target, out var current) && current == slot)
            _slotOf.Remove(target);
        _targets[slot] = null;
    }
}

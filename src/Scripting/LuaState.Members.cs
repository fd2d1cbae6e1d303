/*
 * Wraps C# objects, values and classes in blocks of Lua memory and finds the members that scripts
 * use on them. A block is a header with kind and class id, followed by an object's slot number, a
 * value's own bytes or, for a class, nothing. Index and NewIndex look in _members first and come
 * to ReadNewMember or WriteNewMember only on a miss. Those find the member through HostClass,
 * store how to reach it and then carry out the access.
 */
using System.Runtime.CompilerServices;
using Zvk.Scripting.Classes;

namespace Zvk.Scripting;

// The host objects, values and classes that scripts hold, and the access to their members.
public sealed unsafe partial class LuaState
{
    private static readonly Callback _readNewMember = (state, lua) => state.ReadNewMember(lua, BlockAt(lua, 1));
    private static readonly Callback _writeNewMember = (state, lua) => state.WriteNewMember(lua, BlockAt(lua, 1));
    /// <summary>
    /// Gives nil as one result. It serves unknown member names and callback numbers out of range.
    /// </summary>
    private static readonly Callback _nothing = (_, lua) =>
    {
        Lua.PushNil(lua);
        return 1;
    };

    private readonly HostObjects _objects;
    private readonly MemberCache _members = new();
    /// <summary>
    /// From class id to the registry reference of that class's block, so that each class gets one
    /// block per state.
    /// </summary>
    private readonly Dictionary<int, int> _classes = [];
    private readonly int _objectMeta;
    private readonly int _valueMeta;

    /// <summary>The memory block of a host value, or null for anything else.</summary>
    internal static HostBlock* BlockAt(nint lua, int index)
    {
        var block = (HostBlock*)Lua.ToUserData(lua, index);
        return block is not null && block->Kind is HostBlock.Object or HostBlock.Value or HostBlock.Class ? block : null;
    }

    /// <summary>The object that a member is called on. Throws if it is destroyed.</summary>
    internal object Target(nint lua, int index)
    {
        var block = BlockAt(lua, index);
        // A value block holds bytes and no object, so it is refused here; ValueAddress serves
        // those.
        if (block is null || block->Kind == HostBlock.Value)
            throw new LuaException("a member is called without its object: write object:Member(…)");
        if (block->Kind == HostBlock.Class)
            return HostClass.ById(block->ClassId).Type;
        return _objects[*(int*)(block + 1)] ?? throw new LuaException($"this {HostClass.ById(block->ClassId).Type.Name} is destroyed");
    }

    /// <summary>The address of the value that a member is called on.</summary>
    internal static nint ValueAddress(nint lua, int index, int classId)
    {
        var block = BlockAt(lua, index);
        // The class must match exactly, because the caller treats the bytes at the address as that
        // type.
        if (block is null || block->Kind != HostBlock.Value || block->ClassId != classId)
            throw new LuaException($"a member is called without its {HostClass.ById(classId).Type.Name}: write value:Member(…)");
        return (nint)(block + 1);
    }

    private void PushHostObject(nint lua, object target)
    {
        if (_objects.TryPush(lua, target))
            return;
        var type = HostClass.Of(target.GetType());
        // The slot comes first, since the block has to store it.
        var slot = _objects.Add(target);
        *(int*)(NewBlock(lua, HostBlock.Object, type.Id, sizeof(int), _objectMeta) + 1) = slot;
        if (target is Delegate)
        {
            // Rotate moves the number below the block, so the closure gets the number as upvalue
            // 1, which Invoke reads, and the block as upvalue 2, which CallbackAt reads.
            Lua.PushInteger(lua, type.Invoker.Value);
            Lua.Rotate(lua, -2, 1);
            Lua.PushCClosure(lua, InvokePointer, 2);
        }
        // Must follow the wrapping, so that for a delegate the closure is on top of the stack and
        // not its block.
        _objects.Remember(lua, slot);
        if (_objects.IsCollectionDue)
            _objects.Collect(lua);
    }

    /// <summary>
    /// Copies the bytes into Lua's memory, where .NET's garbage collector sees no references, so T
    /// must hold none.
    /// </summary>
    private void PushHostValue<T>(nint lua, T value) =>
        Unsafe.WriteUnaligned(NewBlock(lua, HostBlock.Value, HostClass<T>.Instance.Id, Unsafe.SizeOf<T>(), _valueMeta) + 1, value);

    private void PushClass(nint lua, HostClass type)
    {
        if (!_classes.TryGetValue(type.Id, out var known))
        {
            // The complement marks access to static members: id 0 becomes -1 and id 5 becomes -6,
            // so even 0 gets a negative form.
            NewBlock(lua, HostBlock.Class, ~type.Id, 0, _valueMeta);
            _classes[type.Id] = known = Lua.Ref(lua, Lua.Registry);
        }
        Lua.RawGet(lua, Lua.Registry, known);
    }

    /// <summary>
    /// Leaves the block on the stack with its metatable set. The bytes behind the header are
    /// undefined until the caller fills them.
    /// </summary>
    private static HostBlock* NewBlock(nint lua, int kind, int classId, int size, int metatable)
    {
        var block = (HostBlock*)Lua.NewUserData(lua, sizeof(HostBlock) + size, 0);
        block->Kind = kind;
        block->ClassId = classId;
        Lua.RawGet(lua, Lua.Registry, metatable);
        Lua.SetMetatable(lua, -2);
        return block;
    }

    /// <summary>Reads a member that is not in the cache yet, and adds it.</summary>
    private int ReadNewMember(nint lua, HostBlock* block)
    {
        NeedHostValue(block);
        var type = HostClass.ById(block->ClassId);
        // Item keys are not cached, so each such access comes through here again.
        if (NameAt(lua, block, type) is not { } name)
            return type.GetItem(this, lua);
        var member = type.Find(name, block->ClassId < 0);
        ref var entry = ref _members.Add(lua, 2, block->ClassId);
        if (member is { IsMethod: true })
        {
            PushFunction(lua, member.Function);
            // Ref pops one copy for the registry and the other is the result. From then on Index
            // pushes the same closure without a callback.
            Lua.PushValue(lua, -1);
            entry.Function = Lua.Ref(lua, Lua.Registry);
            return 1;
        }
        // Stored before it runs, so a getter that throws is still cached. An unknown name is
        // cached too, as nil.
        entry.Read = member is null ? _nothing : member.Get;
        return entry.Read(this, lua);
    }

    private int WriteNewMember(nint lua, HostBlock* block)
    {
        NeedHostValue(block);
        var type = HostClass.ById(block->ClassId);
        if (NameAt(lua, block, type) is not { } name)
            return type.SetItem(this, lua);
        var member = type.Find(name, block->ClassId < 0);
        ref var entry = ref _members.Add(lua, 2, block->ClassId);
        // An unknown name is written as an item, whereas reading one gives nil.
        entry.Write = member is null ? type.SetItem : member.Set;
        return entry.Write(this, lua);
    }

    /// <summary>The member's name, or null for the key of an item.</summary>
    private string? NameAt(nint lua, HostBlock* block, HostClass type)
    {
        if (Lua.Type(lua, 2) != Lua.String)
            return null;
        var text = To<string>(lua, 2)!;
        // Text may be a key of the collection, which the class decides. On a class block it is
        // always a member name.
        return block->ClassId >= 0 && type.IsKey(text) ? null : text;
    }

    private static void NeedHostValue(HostBlock* block)
    {
        if (block is null)
            throw new LuaException("this value is no C# object, so it has no such members");
    }
}

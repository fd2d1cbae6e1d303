using System.Runtime.CompilerServices;

namespace Zvk.Scripting.Classes;

/// <summary>
/// The members that the scripts of one state have used, by class and by the address of the name: Lua keeps only one copy of each text of up
/// to 40 bytes. A lookup takes about a nanosecond.
/// </summary>
internal sealed class MemberCache
{
    public struct Entry
    {
        public nint Name;
        public int ClassId;

        /// <summary>The registry key of a method's function, or 0.</summary>
        public int Function;
        public Callback? Read;
        public Callback? Write;
    }

    private Entry[] _entries = new Entry[256];
    private Entry _uncached;
    private int _count;

    /// <summary>The entry of a member. It is empty if the member has not been used yet.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public ref Entry Find(nint name, int classId)
    {
        var entries = _entries;
        for (var index = Hash(name, classId); ; index++)
        {
            ref var entry = ref entries[index & (uint)(entries.Length - 1)];
            if ((entry.Name == name && entry.ClassId == classId) || entry.Name == 0)
                return ref entry;
        }
    }

    /// <summary>
    /// The entry to fill for the name on the stack. The name is kept from being collected, so that no other text gets its address.
    /// </summary>
    public ref Entry Add(nint lua, int index, int classId)
    {
        if (Lua.RawLength(lua, index) > Lua.LongestSharedText)
        {
            _uncached = default;
            return ref _uncached;
        }
        var name = Lua.ToPointer(lua, index);
        if (_count * 2 >= _entries.Length)
            Grow();
        ref var entry = ref Find(name, classId);
        if (entry.Name == 0)
        {
            entry.Name = name;
            entry.ClassId = classId;
            _count++;
            Lua.PushValue(lua, index);
            Lua.Ref(lua, Lua.Registry);
        }
        return ref entry;
    }

    private void Grow()
    {
        var old = _entries;
        _entries = new Entry[old.Length * 2];
        foreach (var entry in old)
        {
            if (entry.Name != 0)
                Find(entry.Name, entry.ClassId) = entry;
        }
    }

    private static uint Hash(nint name, int classId) => (uint)(name >> 4) ^ ((uint)classId * 0x9E3779B1);
}

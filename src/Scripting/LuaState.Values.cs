/*
 * Moves values between C# and the Lua stack, by type where that is known at compile time and as
 * objects otherwise. Push and TryTo handle numbers, booleans, characters and plain structs without
 * boxing, guided by HostClass<T>.Passing. The rest goes through PushObject and ToObject, which
 * look at the actual type of the value. To, ToOptional and ToRest build on TryTo, and when it
 * fails, Mismatch words the error from what is still on the stack.
 */
using System.Buffers;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.Unicode;
using Zvk.Scripting.Classes;

namespace Zvk.Scripting;

// Converts values between C# and Lua. Numbers, booleans and plain value types cost no managed memory. Integers stay 64 bits wide, enums
// pass as integers, text as UTF-8, byte arrays as strings of bytes. Where C# takes any object, a number arrives as Int64 or double, and a
// string that is not valid UTF-8 as a byte array.
public sealed unsafe partial class LuaState
{
    /// <summary>
    /// Boxed once, so that reading a boolean as an object allocates nothing.
    /// </summary>
    private static readonly object _true = true;
    private static readonly object _false = false;

    /// <summary>
    /// The JIT resolves the type tests for each value type, so only one branch remains. The casts
    /// hold only because T is exactly the type tested.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void Push<T>(nint lua, T value)
    {
        if (typeof(T) == typeof(bool))
            Lua.PushBoolean(lua, Unsafe.As<T, bool>(ref value) ? 1 : 0);
        else if (typeof(T) == typeof(float))
            Lua.PushNumber(lua, Unsafe.As<T, float>(ref value));
        else if (typeof(T) == typeof(double))
            Lua.PushNumber(lua, Unsafe.As<T, double>(ref value));
        else if (typeof(T).IsValueType)
            PushValue(lua, value);
        else
            PushObject(lua, value);
    }

    /// <summary>Converts the value at a stack index to a T.</summary>
    /// <exception cref="LuaException">The value has another type.</exception>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal T? To<T>(nint lua, int index) => TryTo(lua, index, out T? value) ? value : throw Mismatch(lua, index, typeof(T));

    /// <summary>Reads the value of a parameter that the caller may leave out.</summary>
    internal T? ToOptional<T>(nint lua, int index, object?[] defaults, int parameter) =>
        Lua.Type(lua, index) > Lua.Nil ? To<T>(lua, index) : defaults[parameter] is T value ? value : default;

    /// <summary>Reads all values from a stack index on, for a <c>params</c> parameter.</summary>
    internal T?[] ToRest<T>(nint lua, int index)
    {
        // With 5 values on the stack and index 3, the count is 3. With only 2 it is 0, which gives
        // an empty array.
        var count = Lua.GetTop(lua) - index + 1;
        // A single C# array is passed on whole, as C# does for params. The block test keeps a Lua
        // table out, which counts as one item.
        if (count == 1 && BlockAt(lua, index) is not null && ToObject(lua, index, typeof(T[])) is T?[] whole)
            return whole;
        var rest = count > 0 ? new T?[count] : [];
        for (var i = 0; i < rest.Length; i++)
            rest[i] = To<T>(lua, index + i);
        return rest;
    }

    /// <summary>
    /// The value counts only when this returns true; a failed conversion may leave something in it.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal bool TryTo<T>(nint lua, int index, out T? value)
    {
        value = default;
        switch (HostClass<T>.Passing)
        {
            case Passing.Boolean:
                // Never fails, since Lua gives every value a truth: nil and false are false, and 0
                // is true.
                value = As<bool, T>(Lua.ToBoolean(lua, index) != 0);
                return true;
            case Passing.Integer:
                if (!TryToInteger(lua, index, out var integer))
                    return false;
                value = As<long, T>(integer);
                // Narrowing keeps the low bytes, so widening again shows whether the number
                // fitted: 300 as a byte becomes 44, which differs, and the conversion fails. A
                // ulong keeps all 64 bits, so -1 passes as its largest value.
                return Widen(value) == integer;
            case Passing.Real:
                int ok;
                var real = Lua.ToNumber(lua, index, &ok);
                value = typeof(T) == typeof(float) ? As<float, T>((float)real) : typeof(T) == typeof(double) ? As<double, T>(real) : As<decimal, T>((decimal)real);
                // On failure ToNumber gives 0, which any of the casts accepts, so the check can
                // wait until here.
                return ok != 0;
            case Passing.Character:
                // Takes one UTF-16 unit: an emoji of two units fails, while the number 7 arrives
                // as the text "7" and passes.
                if (ToObject(lua, index, typeof(string)) is not string { Length: 1 } letter)
                    return false;
                value = As<char, T>(letter[0]);
                return true;
            case Passing.Copy:
                var block = BlockAt(lua, index);
                // Only the very same struct type is accepted, because its bytes are read back
                // unchecked.
                if (block is null || block->Kind != HostBlock.Value || block->ClassId != HostClass<T>.Instance.Id)
                    return false;
                value = Unsafe.ReadUnaligned<T>(block + 1);
                return true;
            default:
                return TryToObject(lua, index, out value);
        }
    }

    /// <summary>Converts a value; false when it or something inside a table doesn't fit.</summary>
    private bool TryToObject<T>(nint lua, int index, out T? value)
    {
        value = default;
        var top = Lua.GetTop(lua);
        try
        {
            var found = ToObject(lua, index, typeof(T));
            value = found is T wanted ? wanted : default;
            // Null fits classes and nullable types but no plain struct. A destroyed object also
            // arrives as null, which Describe relies on.
            return found is T || (found is null && default(T) is null);
        }
        catch (Exception error) when (error is LuaException or ArgumentException)
        {
            // A conversion that breaks off inside a table may leave values behind. Mismatch then
            // reads the same index, and a negative one would point elsewhere if the height had
            // changed.
            Lua.SetTop(lua, top);
            return false;
        }
    }

    /// <summary>Converts a value to an object. <paramref name="wanted"/> decides where several types are possible.</summary>
    internal object? ToObject(nint lua, int index, Type wanted)
    {
        // The order of the cases matters: the special wishes for a type stand before its general
        // case, and what none of them takes ends in Hold.
        switch (Lua.Type(lua, index))
        {
            case Lua.None or Lua.Nil:
                return null;
            case Lua.Boolean:
                return Lua.ToBoolean(lua, index) != 0 ? _true : _false;
            case Lua.Number when wanted == typeof(string):
                return NumberText(lua, index);
            case Lua.Number when Nullable.GetUnderlyingType(wanted) is { } plain:
                // A boxed Int64 is no int?, so the underlying type has to read the number itself.
                return HostClass.Of(plain).Read(this, lua, index);
            case Lua.Number:
                // Without the cast to object, C# would turn both branches into double and large
                // integers would lose digits.
                return Lua.IsInteger(lua, index) != 0 ? (object)Lua.ToInteger(lua, index) : Lua.ToNumber(lua, index);
            case Lua.String:
                var bytes = BytesAt(lua, index);
                // When a string is wanted, invalid bytes become replacement characters.
                return wanted == typeof(byte[]) || (wanted == typeof(object) && !Utf8.IsValid(bytes)) ? bytes.ToArray() : Encoding.UTF8.GetString(bytes);
            // A wanted type that accepts LuaTable, such as object, skips this case and gets a
            // reference to the table.
            case Lua.Table when !wanted.IsAssignableFrom(typeof(LuaTable)):
                return Collections.FromTable(this, lua, index, wanted);
            // A C# delegate that went to Lua comes back as itself if its type fits. Otherwise the
            // next case wraps the function in a delegate of the wanted type.
            case Lua.Function when CallbackAt(lua, index) is { } callback && wanted.IsInstanceOfType(callback):
                return callback;
            case Lua.Function when wanted.IsAssignableTo(typeof(Delegate)):
                return ((LuaFunction)Hold(lua, index)).To(wanted);
            case Lua.UserData when BlockAt(lua, index) is var block && block is not null:
                return block->Kind switch
                {
                    HostBlock.Object => _objects[*(int*)(block + 1)],
                    HostBlock.Class => HostClass.ById(block->ClassId).Type,
                    _ => HostClass.ById(block->ClassId).Box((nint)(block + 1)),
                };
            default:
                return Hold(lua, index);
        }
    }

    /// <summary>The C# delegate that a Lua function stands for, or null.</summary>
    private object? CallbackAt(nint lua, int index)
    {
        // All numbered callbacks share InvokePointer, but only delegates have a second upvalue.
        // GetUpvalue pushes nothing when there is none, so nothing needs popping then.
        if (Lua.ToCFunction(lua, index) != InvokePointer || Lua.GetUpvalue(lua, index, 2) == null)
            return null;
        var callback = ToObject(lua, -1, typeof(object));
        Lua.Pop(lua, 1);
        return callback;
    }

    internal void PushObject(nint lua, object? value)
    {
        switch (value)
        {
            case null:
                Lua.PushNil(lua);
                break;
            case string text:
                PushText(lua, text);
                break;
            case byte[] bytes:
                PushBytes(lua, bytes);
                break;
            case LuaReference reference:
                PushReference(lua, reference);
                break;
            // A delegate made from a script function goes back as that function, not as a C#
            // object around it.
            case Delegate callback when ScriptCallback.Origin(callback) is { } function:
                PushReference(lua, function);
                break;
            case Type type:
                PushClass(lua, HostClass.Of(type));
                break;
            case ValueType:
                // Only the runtime type is known here, so its class does the pushing.
                HostClass.Of(value.GetType()).Push(this, lua, value);
                break;
            default:
                PushHostObject(lua, value);
                break;
        }
    }

    internal static void PushText(nint lua, ReadOnlySpan<char> text)
    {
        var maxLength = Encoding.UTF8.GetMaxByteCount(text.Length);
        // The limit is on the worst case, 3 bytes for each of length + 1 chars: 340 chars need at
        // most 1023 and use the stack, 341 may need 1026 and rent.
        var rented = maxLength > 1024 ? ArrayPool<byte>.Shared.Rent(maxLength) : null;
        var bytes = rented ?? stackalloc byte[1024];
        PushBytes(lua, bytes[..Encoding.UTF8.GetBytes(text, bytes)]);
        if (rented is not null)
            ArrayPool<byte>.Shared.Return(rented);
    }

    /// <summary>
    /// Lua copies the bytes, so PushText may return its buffer right after. An empty span gives a
    /// null pointer with length 0.
    /// </summary>
    internal static void PushBytes(nint lua, ReadOnlySpan<byte> bytes)
    {
        fixed (byte* first = bytes)
            Lua.PushBytes(lua, first, bytes.Length);
    }

    /// <summary>The bytes of a string on the stack, valid while it stays there.</summary>
    internal static ReadOnlySpan<byte> BytesAt(nint lua, int index)
    {
        nint length;
        var bytes = Lua.ToBytes(lua, index, &length);
        return new ReadOnlySpan<byte>(bytes, (int)length);
    }

    private void PushValue<T>(nint lua, T value)
    {
        switch (HostClass<T>.Passing)
        {
            case Passing.Integer:
                Lua.PushInteger(lua, Widen(value));
                break;
            case Passing.Real:
                // Push has already dealt with float and double, so this is a decimal, and it loses
                // the digits that a double can't hold.
                Lua.PushNumber(lua, (double)As<T, decimal>(value));
                break;
            case Passing.Character:
                PushText(lua, [As<T, char>(value)]);
                break;
            case Passing.Copy:
                PushHostValue(lua, value);
                break;
            default:
                // A struct that can't be copied as bytes is boxed and kept as a host object. A
                // nullable boxes to null or to its plain value, which PushObject sorts out.
                if (Nullable.GetUnderlyingType(typeof(T)) is null)
                    PushHostObject(lua, value!);
                else
                    PushObject(lua, value);
                break;
        }
    }

    private void PushReference(nint lua, LuaReference reference)
    {
        // A key means something only in the registry of its own state, so a reference from another
        // state becomes nil.
        if (reference.State == this)
            reference.PushTo(lua);
        else
            Lua.PushNil(lua);
    }

    /// <summary>Reads an integer. A fraction is cut off, as a cast does.</summary>
    internal static bool TryToInteger(nint lua, int index, out long value)
    {
        int ok;
        value = Lua.ToInteger(lua, index, &ok);
        // Lua itself converts whole numbers, also from text or a float such as 3.0. Only the rest
        // goes on: 3.7 gives 3 and -3.7 gives -3.
        if (ok != 0)
            return true;
        var real = Lua.ToNumber(lua, index, &ok);
        value = (long)real;
        // As a double, long.MaxValue is 2^63, so anything that large is refused. NaN fails the
        // comparison too.
        return ok != 0 && Math.Abs(real) < long.MaxValue;
    }

    private static string NumberText(nint lua, int index)
    {
        nint length;
        // Lua turns a number into text in place, so a copy is converted and the script's value
        // stays a number.
        Lua.PushValue(lua, index);
        var text = Encoding.UTF8.GetString(Lua.NumberToBytes(lua, -1, &length), (int)length);
        Lua.Pop(lua, 1);
        return text;
    }

    /// <summary>
    /// Each type is read at its own size and sign. An enum has the type code of its underlying
    /// type, and 64-bit types keep their bits.
    /// </summary>
    private static long Widen<T>(T value) => Type.GetTypeCode(typeof(T)) switch
    {
        TypeCode.SByte => As<T, sbyte>(value),
        TypeCode.Byte => As<T, byte>(value),
        TypeCode.Int16 => As<T, short>(value),
        TypeCode.UInt16 => As<T, ushort>(value),
        TypeCode.Int32 => As<T, int>(value),
        TypeCode.UInt32 => As<T, uint>(value),
        _ => As<T, long>(value),
    };

    /// <summary>
    /// Reinterprets the bits and converts nothing. TTo must not be larger than TFrom, or it would
    /// read beyond the value.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static TTo As<TFrom, TTo>(TFrom value) => Unsafe.As<TFrom, TTo>(ref value);

    private static LuaException Mismatch(nint lua, int index, Type wanted)
    {
        var given = Lua.Type(lua, index) switch
        {
            Lua.None => "nothing",
            Lua.Nil => "nil",
            Lua.Boolean => "a boolean",
            Lua.Number => $"the number {NumberText(lua, index)}",
            Lua.String => "a string",
            Lua.Table => Collections.TakesTable(wanted) ? "a table with something else in it" : "a table",
            Lua.Function => "a function",
            _ when BlockAt(lua, index) is var block && block is not null => $"a {HostClass.ById(block->ClassId).Type.Name}",
            _ => "something else",
        };
        // Names the plain type, so int? is reported as Int32.
        wanted = Nullable.GetUnderlyingType(wanted) ?? wanted;
        // Arguments have positive indices and results negative ones. Fail cuts out " at place 3"
        // for writes, so the wording must stay the same in both.
        return new LuaException(index > 0 ? $"{wanted.Name} wanted at place {index}, {given} given" : $"{wanted.Name} wanted as result, {given} given");
    }
}

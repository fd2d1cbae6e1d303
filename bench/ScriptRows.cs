/*
 * Measures calls between C# and Lua, and the decoding of messages by scripts. Open makes a Lua
 * state with a Thing for the generated way and, through Bare.Register, its handwritten
 * counterparts. CompareLoops and Decoder compile small scripts into delegates, which are then
 * timed or checked for allocations. Each row disposes of its own state, so none of its functions
 * may be used after that.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Google.Protobuf;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Registry;
using Zvk.Schema;
using Zvk.Scripting;
using Zvk.Scripting.Classes;

namespace Zvk.Bench;

/// <summary>Scripts against what a C programmer would write with Lua's own interface, and messages against their own parser.</summary>
public static class ScriptRows
{
    private const int Calls = 200_000;

    public static readonly Row[] All =
    [
        new("scripts: a hook called", 1.75, () =>
        {
            using var lua = new LuaState();
            var function = (LuaFunction)lua.Run("return function(delta) return delta end")[0]!;
            var hook = function.To<Func<float, float>>();
            // Declared after the state, so it is disposed of before it. The stack taken from it
            // serves all bare calls.
            using var frame = new LuaFrame(lua);
            var stack = frame.Stack;
            return Result.Compare(() => Result.Repeat(Calls, () => hook(1)), () => Result.Repeat(Calls, () => Bare.Hook(stack, function.Key, 1)));
        }),
        new("scripts: a property read", 2.5, () => CompareLoops("local x = thing.Speed", "local x = speed(bare)")),
        new("scripts: a method called", 2.5, () => CompareLoops("local x = thing:Run(3)", "local x = bare:run(3)")),
        new("scripts: bytes allocated by numbers, booleans and vectors", 0, () =>
        {
            using var lua = Open();
            // Passes a number, a boolean and a vector in, and a boolean out, and also reads and
            // writes properties and calls a method, so that an allocation on any of these ways
            // breaks the limit of 0.
            var step = ((LuaFunction)lua.Run("""
                return function(delta, on, place)
                  thing.Speed = thing:Run(delta)
                  thing.Position = thing.Position + place * delta
                  return on
                end
                """)[0]!).To<Func<float, bool, Vector3, bool>>();
            return Result.Allocates(() => step(0.1f, true, Vector3.One));
        }),
        new("scripts: a message of 1 MB decoded", 4.5, () =>
        {
            using var lua = Open();
            var bytes = Actors();
            var decode = Decoder(lua, bytes);
            return Result.Compare(decode, () => ScTeamDungeonActorChange.Parser.ParseFrom(bytes), 40);
        }),
        new("scripts: bytes allocated by decoding it", 0, () =>
        {
            using var lua = Open();
            return Result.Allocates(Decoder(lua, Actors()));
        }),
    ];

    /// <summary>Public, since scripts reach only public classes.</summary>
    public sealed class Thing
    {
        /// <summary>
        /// Starts at 2 like the number in the bare object, so Run(3) gives 6 on both sides.
        /// </summary>
        public float Speed { get; set; } = 2;
        public Vector3 Position { get; set; }

        /// <summary>
        /// Keeps this a real call; inlined, it would cost less than the C function that it is
        /// compared with.
        /// </summary>
        [MethodImpl(MethodImplOptions.NoInlining)]
        public float Run(float seconds) => Speed * seconds;
    }

    private static LuaState Open()
    {
        CustomGenConfig.Apply();
        ScriptClasses.Add(typeof(Thing).Assembly);
        var lua = new LuaState { FindMessage = ProtoHelper.FindType };
        lua.Globals.Set("thing", new Thing());
        // Sets the globals speed and bare. The loops copy them into locals when they are loaded,
        // so this must happen before any of them.
        Bare.Register(lua);
        return lua;
    }

    private static Result CompareLoops(string ours, string bare)
    {
        using var lua = Open();
        return Result.Compare(Loop(ours), Loop(bare));

        // The loop runs inside Lua, so C# enters it once for 200,000 rounds and the entry hardly
        // counts. Locals spare both sides a lookup in the table of globals in each round.
        Action Loop(string body) => ((LuaFunction)lua.Run($"""
            local thing, bare, speed = thing, bare, speed
            return function() for i = 1, {Calls} do {body} end end
            """)[0]!).To<Action>();
    }

    private static Action Decoder(LuaState lua, byte[] bytes)
    {
        // Handed over once as a global, which the script then keeps in a local, so passing the
        // bytes in is not part of the timing.
        lua.Globals.Set("bytes", bytes);
        return ((LuaFunction)lua.Run("""
            local decode, bytes = require("pb").decode, bytes
            return function() decode("ScTeamDungeonActorChange", bytes) end
            """)[0]!).To<Action>();
    }

    /// <summary>The characters of a very keen player, as a server sends them.</summary>
    private static byte[] Actors()
    {
        var message = new ScTeamDungeonActorChange();
        for (var i = 0u; i < 6400; i++)
        {
            // The varying ids give numbers of different encoded lengths. The largest Uid is 6399 *
            // 77777 = 497,695,023, which still fits an unsigned 32-bit number.
            var actor = new STActor { Id = i, Level = 30, Star = 4, Uid = i * 77777, Quality = 3, IsNew = true, CurExp = 12345, CurPhase = 2, SpecialAttrIds = { 1, 2, 300 }, SkillDiversion = new() { SelectVersion = 1 } };
            for (var k = 0u; k < 6; k++)
            {
                actor.Skills.Add(new STSkill { Id = 1000 + k, Level = k, IsRead = true });
                actor.Attrs.Add(new STAttr { Type = k + 1, Value = (int)k * 1000 });
            }
            actor.BodyEquips["hand"] = 1;
            actor.BodyEquips["head"] = 2;
            message.Actors.Add(actor);
        }
        return message.ToByteArray();
    }

    /// <summary>
    /// The least code that does the same in C. A hook: one protected call, without the handler that collects the stack of an error, which ours
    /// has. A property: a plain function. A method: an object whose metatable holds a table of its methods, as the Lua book has it.
    /// </summary>
    private static unsafe class Bare
    {
        public static void Register(LuaState lua)
        {
            using var frame = new LuaFrame(lua);
            Lua.PushCClosure(frame.Stack, (nint)(delegate* unmanaged[Cdecl]<nint, int>)&Speed, 0);
            lua.Globals.Set("speed", lua.To<LuaFunction>(frame.Stack, -1));
            *(float*)Lua.NewUserData(frame.Stack, 4, 0) = 2;
            // The four bytes made above hold one float, the speed. They stay on the stack until
            // the end, since they still need their metatable.
            var methods = lua.NewTable();
            Lua.PushCClosure(frame.Stack, (nint)(delegate* unmanaged[Cdecl]<nint, int>)&Run, 0);
            methods.Set("run", lua.To<LuaFunction>(frame.Stack, -1));
            // Takes Run off, so the object is on top again. Pushing the metatable then moves the
            // object to -2, where SetMetatable looks for it; that call pops the table and leaves
            // the object at -1 for the last line.
            Lua.Pop(frame.Stack, 1);
            var meta = lua.NewTable();
            meta.Set("__index", methods);
            meta.PushTo(frame.Stack);
            Lua.SetMetatable(frame.Stack, -2);
            lua.Globals.Set("bare", lua.To<LuaReference>(frame.Stack, -1));
        }

        /// <summary>
        /// Fetches the function from the registry by its key, then calls it with one argument and
        /// one result. The result is popped, so the stack ends as high as it began; otherwise
        /// 200,000 calls would fill it.
        /// </summary>
        public static float Hook(nint lua, int function, float delta)
        {
            Lua.RawGet(lua, Lua.Registry, function);
            Lua.PushNumber(lua, delta);
            if (Lua.Call(lua, 1, 1, 0) != 0)
                throw new InvalidOperationException("the hook failed");
            var result = (float)Lua.ToNumber(lua, -1);
            Lua.Pop(lua, 1);
            return result;
        }

        [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
        private static int Speed(nint lua)
        {
            Lua.PushNumber(lua, *(float*)Lua.ToUserData(lua, 1));
            return 1;
        }

        [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
        private static int Run(nint lua)
        {
            // In bare:run(3) the first argument is the object itself and the second is 3, so this
            // pushes 2 * 3 = 6. The returned 1 tells Lua how many results were pushed.
            Lua.PushNumber(lua, *(float*)Lua.ToUserData(lua, 1) * Lua.ToNumber(lua, 2));
            return 1;
        }
    }
}

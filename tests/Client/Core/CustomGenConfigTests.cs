/*
 * Checks what Lua scripts can and can't reach through the table CS once CustomGenConfig.Apply has
 * run. xUnit builds a new instance for each test case, so each case gets its own LuaState, which
 * Dispose releases. The names to check stand in constants, which Words splits, and each name or
 * expression is then pasted into a line of Lua and run. A test passes on the values that come
 * back, on the delegate that a Lua function turns into, or on the text of the LuaException.
 */
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Rest;
using Zvk.Client.Net.Socket;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Scripting;
using Zvk.Scripting.Classes;
using Zvk.Widgets;

namespace Zvk.Tests.Client.Core;

/// <summary>The classes, callbacks and functions that the scripts of the game rely on.</summary>
public sealed class CustomGenConfigTests : IDisposable
{
    /// <summary>
    /// The lists are constants because InlineData takes nothing else. Blanks separate the names.
    /// </summary>
    private const string General = "Object IntList StoryDungeonList ArrayList Hashtable Queue TextCallback TimeSpan DateTime";

    private const string Runtime = "Vector2 Vector3 Vector4 Quaternion Matrix4x4 Math Random";

    /// <summary>
    /// A name with a dot is looked up step by step, so Brannock.BrannockManager needs CS.Brannock
    /// to exist as well. Line ends and indentation count as blanks.
    /// </summary>
    private const string Game = """
        DelegatedBehaviour LuaInjector LuaHookBehaviour GameTime RealTime ExtensionMethods PlatformManager ConfigDataManager LocaleManager
        Brannock.BrannockManager Brannock.BrannockRequest Brannock.BrannockResponse Brannock.BrannockError
        UILuaWindow TutorialIndicator EmoteSequencePlayer UIHtmlLabel UIHtmlLink UIActorCardButtonInfo DanmukuManager SortMate UIPlayerOptions
        UIToggleGroup HUDText UIFollowTarget FightLuaLogic FightBase FightRoundBase FightRoundNormalMode ActorProcess ActorGameInfo
        ActorBuffLogic ActionLogicDataManager ActionNameDef GameLogic ActorInput UIBlur LuaManager UIRoot WebSocketState
        """;

    private const string Engine = """
        Color Ray Ray2D Bounds EngineObject SceneObject Component Transform
        ResourceManager TextAsset AnimationClip KeyFrame AnimationCurve Renderer SkinnedMeshRenderer TrailRenderer ParticleSystem Camera ClearKind Clock Log
        Device Keyboard Mouse Touches Application Request VideoPlayer
        """;

    /// <summary>
    /// Delegates declared inside a class carry the name of that class, as scripts must write it
    /// too. Each name has to lead to a delegate type, since the test casts the result to Type and
    /// converts a function to it.
    /// </summary>
    private const string Callbacks = """
        LuaManager.DelegateInitGlobal LuaManager.DelegateDoChunk LuaManager.DelegateCollectGarbage LuaManager.DelegateCreateSandbox
        LuaManager.DelegateDestroySandbox LuaManager.DelegateJsonDecode LuaManager.DelegateJsonEncode LuaManager.DelegateProtobufEncode
        LuaManager.DelegateProtobufDecode GameEventCallback DataBindingCallback DataBindingManager.TableUpdateByKey
        DataBindingManager.TableRemoveByKey DataBindingManager.DataModulator ResourceManager.GetTextureAsyncCallback
        ResourceManager.AsyncLoadCallback ScenePatch.DelegateUpdateProgress ScenePatch.DelegateUpdateText ScenePatch.DelegateShowProgressBar
        ConfigDataManager.LoadPreferencesDelegate ConfigDataManager.GetPreferencesDelegate ConfigDataManager.SetPreferencesDelegate
        ConfigDataManager.GetSaltDelegate WebSocket.DelegateLua UIWindowManager.AcquireWindowAsyncCallback EditFCode.Handler
        CurveUpdater.CurveEvent ReuseTable.OnGetChildWidget ReuseTable.OnInitializeItem ResourceChangeListener.OnResourceChangedCallback
        VideoPlayer.EventHandler VideoPlayer.PlugInEventHandler
        """;

    /// <summary>
    /// The public types of the three assemblies, each found through one class that lives in it. The
    /// list is static, so the reflection runs once and not for each test case.
    /// </summary>
    private static readonly Type[] _types =
        [.. new[] { typeof(LuaManager), typeof(SceneObject), typeof(Widget) }.SelectMany(type => type.Assembly.GetExportedTypes())];

    /// <summary>
    /// Created before the constructor body runs, so the state already exists when the configuration
    /// is applied. No script runs before that.
    /// </summary>
    private readonly LuaState _lua = new();

    /// <summary>
    /// Runs again for each test case in the same process, so Apply must bear being repeated.
    /// </summary>
    public CustomGenConfigTests() => CustomGenConfig.Apply();

    public void Dispose() => _lua.Dispose();

    /// <summary>
    /// A missing class makes the comparison with nil false, and a missing outer name makes Lua
    /// throw. Assert.All goes through the whole list before it fails, so one run reports each
    /// missing name.
    /// </summary>
    [Theory]
    [InlineData(General)]
    [InlineData(Runtime)]
    [InlineData(Game)]
    [InlineData(Engine)]
    public void Scripts_can_use_all_documented_classes(string names) =>
        Assert.All(Words(names), name => Assert.Equal(true, _lua.Run($"return CS.{name} ~= nil")[0]));

    [Fact]
    public void Script_functions_can_become_any_callback_of_the_game()
    {
        // One empty function serves for each delegate type. The delegates are created but not
        // called, so the test covers the conversion and not the passing of arguments.
        var function = (LuaFunction)_lua.Run("return function() end")[0]!;
        Assert.All(Words(Callbacks), name =>
        {
            // A class that a script returns arrives in C# as its Type.
            var type = (Type)_lua.Run($"return CS.{name}")[0]!;
            // IsType accepts the exact type only, so a delegate of another type with the same
            // parameters would fail.
            Assert.IsType(type, function.To(type));
        });
        // Open generic delegates are left out because no instance of them can exist without type
        // arguments. The closed generic ones that scripts need can't be found by reflection over
        // the assemblies, so they are listed by hand and must be extended by hand.
        Assert.All(
            _types.Where(type => type.IsSubclassOf(typeof(MulticastDelegate)) && !type.ContainsGenericParameters).Concat(
            [
                typeof(Action), typeof(Action<string>), typeof(Action<int, int>), typeof(Action<double>), typeof(Action<float>), typeof(Action<object>),
                typeof(Action<bool>), typeof(Action<LuaTable>), typeof(Action<WebSocket>), typeof(Action<BrannockResponse>),
                typeof(Func<double, double, double>), typeof(Func<BrannockError, bool>), typeof(Func<LuaTable, bool>),
            ]),
            type => Assert.IsType(type, function.To(type)));
    }

    /// <summary>
    /// The second round of 20 throws must repeat the first after State is put back. Since low
    /// starts at 6 and high at 0, the first throw replaces low at once. The check high &gt; low
    /// demands that the throws differ: twenty threes would give 3 and 3 and fail.
    /// </summary>
    [Fact]
    public void A_script_can_restore_the_random_numbers_of_a_moment() => Assert.Equal([true, true], _lua.Run("""
        local kept, throws = CS.Chance.State, {}
        for i = 1, 20 do throws[i] = CS.Chance.Below(6) end
        CS.Chance.State = kept
        local same, low, high = true, 6, 0
        for i = 1, 20 do
          local throw = CS.Chance.Below(6)
          same = same and throw == throws[i]
          low, high = math.min(low, throw), math.max(high, throw)
        end
        return same, low >= 0 and high < 6 and high > low
        """));

    /// <summary>
    /// Integers come back from Lua as long, so the unsigned hash is widened before the comparison;
    /// otherwise equal numbers would differ by type.
    /// </summary>
    [Fact]
    public void Scripts_get_the_same_hash_of_a_text_as_the_game() =>
        Assert.Equal([(long)StringHash.CalculateHash("Town".AsSpan())], _lua.Run("return CS.StringHash.CalculateHash('Town')"));

    /// <summary>
    /// The float 3.5 has an exact binary form, so it survives the way through the message unchanged
    /// and can be compared as a double. The length operator gives an integer, hence 15L.
    /// </summary>
    [Fact]
    public void Scripts_can_use_the_vectors_of_messages() => Assert.Equal([3.5, 15L], _lua.Run("""
        local vector = CS.Vector3Proto()
        vector:FromVector3(CS.Vector3(1, 2, 3.5))
        return vector:ToVector3().Z, #vector:ByteString()
        """));

    /// <summary>
    /// One name may belong to several classes only if at most one of them lies outside the assembly
    /// of ScMessage. A message and a game class may share a name, while two game classes may not.
    /// </summary>
    [Fact]
    public void Every_name_that_scripts_use_stands_for_one_class()
    {
        // Written before the assertion, so the output lists the shared names even when the test
        // passes.
        foreach (var (name, types) in ScriptClasses.Doubles)
            TestContext.Current.TestOutputHelper!.WriteLine($"{name}: {string.Join(", ", types.Select(type => type.FullName))}");
        Assert.DoesNotContain(ScriptClasses.Doubles, name => name.Types.Count(type => type.Assembly != typeof(ScMessage).Assembly) > 1);
    }

    /// <summary>
    /// Each expression is run behind "return", which allows no statements; that is why assignments
    /// are wrapped in a function that is called at once. The expected reason tells the cases apart:
    /// a name that doesn't exist gives "nil value", a class kept from scripts gives the default
    /// text, and a reachable method may still refuse its arguments, such as a path. Checking only
    /// for an exception would let a misspelled name pass.
    /// </summary>
    [Theory]
    [InlineData("CS.UtilityTools.StartProcess('true', '')")]
    [InlineData("CS.Folders.Use('/')")]
    [InlineData("CS.Startup.BeginWithScene('EditScene', print)")]
    [InlineData("(function() CS.Browser.Opener = 'sh' end)()")]
    [InlineData("(function() CS.Browser['Opener*'] = 'sh' end)()")]
    [InlineData("CS.Browser.set_Opener('sh')")]
    [InlineData("CS.PatchFiles.Checksum('/')")]
    [InlineData("CS.Bundle.Open('/etc/hostname')")]
    [InlineData("CS.HostBridge.Register('Device', nil)")]
    [InlineData("CS.FurnitureSource.Read('../../etc/hosts')")]
    [InlineData("CS.Member.Find(CS.GameVersionInfo, 'PatchVersion')")]
    [InlineData("CS.Gui.Button(1, 1, 9, 9, 'between two frames')")]
    [InlineData("CS.Panels.Show(print)")]
    [InlineData("CS.GameLoop.Frame(1)")]
    [InlineData("CS.Clipboard.Text")]
    [InlineData("os.getenv('HOME')", "nil value")]
    [InlineData("CS.GameVersionInfo():MergeFrom(CS.GameVersionInfo())")]
    [InlineData("(function() CS.GameVersionInfo().PatchVersion = 9 end)()", "can't be used this way")]
    [InlineData("CS.LoaderStage.LoadXMLFromFile('/etc/hostname')", "outside the game's folders")]
    [InlineData("CS.LoaderScene.LoadXMLFromFile('/etc/hostname', nil)", "outside the game's folders")]
    [InlineData("CS.Tollan.PooledTcpClient(2)", "can't be called with these arguments")]
    [InlineData("CS.LuaManager.Assembly")]
    [InlineData("CS.DateTime.InvokeMember(CS.Object, 'ReadAllText', 280, nil, nil, { '/etc/hostname' })")]
    [InlineData("CS.GameEventCallback.CreateDelegate(CS.TextCallback, CS.Object, 'Delete')")]
    [InlineData("CS.System.Threading.Thread.Sleep(1)", "nil value")]
    [InlineData("CS.Zvk.Scripting.Classes.ScriptClasses.Add(CS.Object)", "nil value")]
    public void Scripts_can_not_reach_anything_outside_the_game(string expression, string reason = "isn't for scripts") =>
        Assert.Contains(reason, Assert.Throws<LuaException>(() => _lua.Run($"return {expression}")).Message);

    /// <summary>
    /// Runs of blanks would yield empty names, and "CS." followed by nothing is no valid Lua, so
    /// empty entries are dropped.
    /// </summary>
    private static string[] Words(string names) => names.Split([' ', '\n'], StringSplitOptions.RemoveEmptyEntries);
}

/*
 * Checks how the resource manager finds, loads, keeps and lets go of content, and how it reads and
 * writes files of its own. A test typically adds bundles to the built-in content or the patch,
 * gets the manager through Resources, and compares the results and the log. Bundles are named
 * after the path in small letters, as "assetbundle/stage/town" for "Stage/Town", and can name
 * others they need. The order of steps matters, because resolved paths, bundles and assets are
 * remembered between calls.
 */
using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using Google.Protobuf;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Ui;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Schema;
using Zvk.Widgets.Labels;

namespace Zvk.Tests.Client.Content;

public sealed class ResourceTests : ContentTest
{
    /// <summary>
    /// Makes the manager on first use, and again after its owner was destroyed. That is why some
    /// tests read it just for the effect, to fix the moment at which the manager starts.
    /// </summary>
    private static ResourceManager Resources => ResourceManager.Instance ?? Make<ResourceManager>();

    /// <summary>A folder with the name of the file keeps it from being written, like a full disk.</summary>
    [Fact]
    public void The_first_start_goes_on_even_if_nothing_can_be_saved()
    {
        AppVersion = "1.0";
        Add("UI/Logo", "neutral");
        Directory.CreateDirectory(Path.Combine(Folders.Secure, "GameVersionInfo.new"));
        Assert.Equal("neutral", Resources.GetText("UI/Logo"));
        Assert.Equal("1.0", Resources.VersionInfo.AppVersion);
        Assert.NotNull(Resources.GetResourceFromCache<Manifest>("Patch"));
        Assert.NotEmpty(Logged);
    }

    /// <summary>
    /// The one-byte opcode of the instruction "call" in compiled methods. The four bytes after it
    /// are the token of the method called.
    /// </summary>
    private const byte Call = 0x28;

    /// <summary>
    /// On Linux all paths have "/" anyway. So the test looks into the compiled methods: none of them may use <see cref="Path"/>.
    /// </summary>
    [Theory]
    [InlineData(typeof(ResourceManager), nameof(ResourceManager.DeduceStaticResorucePath))]
    [InlineData(typeof(ResourceManager), "NameOf")]
    [InlineData(typeof(ResourceManager), nameof(ResourceManager.DeduceResourceRealPath))]
    [InlineData(typeof(LocaleManager), nameof(LocaleManager.GetSubstitutePath))]
    public void Names_of_resources_are_the_same_on_every_system(Type type, string method)
    {
        var body = type.GetMethod(method, BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static)!.GetMethodBody()!.GetILAsByteArray()!;
        // The last start is Length - 5, so that the four bytes of the token still fit: with 10
        // bytes, i ends at 5 and the token is read from 6 to 9.
        var calls = Enumerable.Range(0, body.Length - 4).Where(i => body[i] == Call).Select(i => BitConverter.ToInt32(body, i + 1));
        // The high byte of a token names its table, and these three hold methods: 0x0A000012 >> 24
        // is 0x0A. The test of the table comes first, so that other tokens are not resolved at
        // all.
        Assert.DoesNotContain(calls, token => token >> 24 is 0x06 or 0x0A or 0x2B && OwnerOf(token) == typeof(Path));

        // The byte of a call may also be a part of another instruction.
        Type? OwnerOf(int token)
        {
            try
            {
                return type.Module.ResolveMethod(token)?.DeclaringType;
            }
            catch (ArgumentException)
            {
                // Null differs from typeof(Path), so a chance match counts as harmless. The
                // exception for a token out of range is derived from ArgumentException and ends
                // here too.
                return null;
            }
        }
    }

    [Fact]
    public void A_resource_in_the_players_language_comes_first()
    {
        Add("UI/Logo", "neutral");
        Add("UI/i18n/en/Logo", "english");
        Add("UI/Tower", "tower");
        _ = Resources;
        Make<LocaleManager>().Language = "en";

        Assert.Equal("english", Resources.GetText("UI/Logo"));
        // The language folder in a path gives way to that of the player: there is no Chinese copy
        // here, yet the English one is found.
        Assert.Equal("english", Resources.GetText("UI/i18n/zh/Logo"));
        Assert.Equal("tower", Resources.GetText("UI/Tower"));
        LocaleManager.Instance!.Language = "zh";
        Assert.Equal("english", Resources.GetText("UI/Logo")); // A path is resolved only once, here while the language was English.
        Assert.Empty(Logged);
    }

    [Fact]
    public void Downloaded_content_comes_first_unless_a_patch_was_interrupted()
    {
        Add("Data/Lua/a", "old");
        Patching = true;
        Add("Data/Lua/a", "new");
        Assert.Equal("new", Resources.GetText("Data/Lua/a"));
        // Lets go of the bundle with "new", so that the read after the lock has to choose between
        // the files again.
        Resources.ReleaseTemporaryAssetBundle(false);
        // Locking twice counts as once, since the single unlocking below is enough to end it.
        Resources.PatchLocked = true;
        Resources.PatchLocked = true;
        Assert.Equal("old", Resources.GetText("Data/Lua/a"));
        Resources.PatchLocked = false;
        Assert.False(Resources.PatchLocked);
    }

    [Theory]
    [InlineData("")]
    [InlineData("UI/None")]
    [InlineData("../../secret")]
    [InlineData("/secret")]
    [InlineData("UI/../../Patch")]
    public void A_missing_resource_or_one_outside_the_content_gives_none_and_one_warning(string path)
    {
        // Puts a real bundle outside the content folder. A path that climbed out would then load
        // something, and could not pass as merely missing.
        File.Copy(FileOf("Data/Xlsx/Sort"), Path.Combine(Folders.BuiltIn, "secret"));
        Assert.Null(Resources.GetResourceByType<Asset>(path));
        Assert.EndsWith($"策划们,缺少资源: {path}", Assert.Single(Logged));
        Assert.Null(Resources.GetResourceByType<Asset>(path, silent: true));
        Resources.GetResourceByTypeAsync<Asset>(path, Assert.Null);
        Frames(3);
        // One warning came from the first call and one from the load in the background, which
        // needs the frames to finish. The silent call added none.
        Assert.Equal(2, Logged.Count);
    }

    [Fact]
    public void A_resource_of_the_wrong_type_or_a_damaged_one_gives_none()
    {
        Add("a", "text");
        Add("empty", AssetKind.Empty, []);
        Add("b", "text");
        // The bundle stays listed and its file exists, so the failure comes from opening it and
        // not from a missing path.
        File.WriteAllText(FileOf("b"), "no bundle");
        Assert.Null(Resources.GetResourceByType<Texture>("a", silent: true));
        Assert.Equal("text", Resources.GetText("a"));
        Assert.Empty(Logged);

        Assert.Null(Resources.GetResourceByType<Asset>("empty", silent: true));
        // Asked a second time to cover what the first failure left in the cache.
        Assert.Null(Resources.GetResourceByType<Asset>("empty", silent: true));
        Assert.Empty(Logged);

        // Silence covers a missing or unfitting resource, but a bundle that can't be opened is
        // logged even so.
        Assert.Null(Resources.GetResourceByType<Asset>("b", silent: true));
        Assert.EndsWith("Bundle load failed: [assetbundle/b]", Assert.Single(Logged));
    }

    [Fact]
    public void Templates_use_the_newest_textures_also_after_a_patch()
    {
        AddTown();
        var town = Resources.InstantiateTemplate("Stage/Town", new(1, 2, 3), Quaternion.Identity)!;
        Assert.Equal(("Town", new Vector3(1, 2, 3)), (town.Name, town.Transform.Position));
        var lamp = town.GetBelow<SpriteRenderer>()!.Sprite!.Texture;
        Assert.Equal(4, lamp.Width);

        // Without unloadAsset the manager lets go of its bundles, but the texture that the town
        // still shows must survive.
        Resources.ReleaseTemporaryAssetBundle(unloadAsset: false);
        Assert.False(lamp.IsDestroyed);
        // Asks while the old content still counts. If an outdated answer were used after the
        // patch, the lamp below would be 4 wide and not 8.
        Resources.GetDependencies("assetbundle/stage/town");
        Patching = true;
        AddLamp(width: 8);
        Assert.Equal(8, Resources.InstantiateTemplate("Stage/Town", default, Quaternion.Identity)!.GetBelow<SpriteRenderer>()!.Sprite!.Texture.Width);

        // The type picks the bundles by what their assets contain: the town has a SpriteRenderer
        // below it and goes, the bare texture of the lamp stays.
        Resources.ReleaseTemporaryAssetBundleByType<SpriteRenderer>(unloadAsset: true);
        Assert.Null(Resources.GetResourceFromCache<Asset>("assetbundle/stage/town"));
        Assert.NotNull(Resources.GetResourceFromCache<Asset>("assetbundle/ui/lamp"));
        Assert.Empty(Logged);
    }

    [Fact]
    public void Built_in_templates_work_after_the_resource_manager_was_replaced()
    {
        AddLamp(width: 4);
        Add("Resources/Lantern", AssetKind.Template, TemplateText.Parse("Lantern", """
            Lantern
              [SpriteRenderer]
                Sprite: UI/Lamp
            """, _ => null).Pack(), "UI/Lamp");
        // Creates a new lantern at each call, so the second check fails if a texture destroyed
        // along with the first manager is handed out again.
        bool Shines() => !ResourceManager.CreateFromResource("Lantern", default, Quaternion.Identity)!.Get<SpriteRenderer>()!.Sprite!.Texture.IsDestroyed;
        _ = Resources;
        Assert.True(Shines());
        Resources.Owner.DestroyNow();
        _ = Resources;
        Assert.True(Shines());
    }

    /// <summary>Windows come and go, and their atlas is loaded again each time.</summary>
    [Fact]
    public void An_atlas_that_was_released_lasts_as_long_as_it_is_shown()
    {
        AddLamp(width: 4);
        Add("Dependencies/Atlas/Quay", AssetKind.Template, TemplateText.Parse("Quay", """
            Quay
              [Atlas]
                texture: UI/Lamp
            """, _ => null).Pack(), "UI/Lamp");
        var shown = Resources.GetUIAtlas("Quay")!;
        Assert.Same(shown, Resources.GetUIAtlas("Quay"));
        Resources.ReleaseTemporaryAssetBundle(unloadAsset: false);
        // After the release the atlas is loaded anew, so this texture is another one than that of
        // "shown". Otherwise "shown" would keep it alive and the check below would fail.
        var past = GetUnseen();
        Resources.ReleaseTemporaryAssetBundle(unloadAsset: false);
        GC.Collect();
        Assert.False(past.IsAlive);
        Assert.False(shown.texture!.IsDestroyed);

        // Must stay a method of its own. If it were inlined, a leftover reference in the caller's
        // frame could keep the texture alive through the collection.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference GetUnseen() => new(Resources.GetUIAtlas("Quay")!.texture);
    }

    [Fact]
    public void A_template_that_names_a_resource_of_the_wrong_kind_is_reported()
    {
        AddLamp(width: 4);
        Add("Stage/Sky", AssetKind.Template, TemplateText.Parse("Sky", """
            Sky
              [SpriteRenderer]
                SharedMaterial: UI/Lamp
            """, _ => null).Pack(), "UI/Lamp");
        // The wrong reference costs just the material: the object is still made, and the mistake
        // goes to the log.
        Assert.NotNull(Resources.InstantiateTemplate("Stage/Sky", default, Quaternion.Identity));
        Assert.Contains("\"UI/Lamp\" is a Texture, but a Material is wanted", Assert.Single(Logged));
    }

    [Fact]
    public void A_font_of_pictures_loads_its_atlas()
    {
        AddLamp(width: 4);
        Add("Dependencies/Atlas/Quay", AssetKind.Template, TemplateText.Parse("Quay", """
            Quay
              [Atlas]
                texture: UI/Lamp
            """, _ => null).Pack(), "UI/Lamp");
        // The font lists no bundle it depends on. It gives the bare name of its atlas, which
        // therefore has to be looked up when the font is loaded.
        Add("Dependencies/BMFont/Score", AssetKind.Template, TemplateText.Parse("Score", """
            Score
              [WidgetFont]
                atlasPath: Quay
                size: 20
                characters:
                  - text: 1
                    sprite: one
                    advance: 15
            """, _ => null).Pack());
        _ = Resources;
        var label = new SceneObject("Label").Add<Label>();
        (label.bitmapFontPath, label.fontSize, label.overflow, label.text) = ("Score", 40, Overflow.ResizeFreely, "11");
        Assert.Same(Resources.GetUIFont("Score"), label.bitmapFont);
        Assert.Same(Resources.GetUIAtlas("Quay"), label.bitmapFont!.atlas);
        // The label is twice as large as the font, 40 to 20, so the advance of 15 becomes 30, and
        // two characters make 60.
        Assert.Equal(60, label.width);
    }

    /// <summary>Of those that were asked for equally often it is the last one.</summary>
    [Theory]
    [InlineData("A A B", "B")]
    [InlineData("A B", "B")]
    [InlineData("A B B", "A")]
    public void Of_too_many_loaded_animations_the_one_asked_for_least_is_dropped(string asked, string dropped)
    {
        foreach (var name in (string[])["A", "B", "C"])
            Add($"Animation/Role/{name}", AssetKind.Template, TemplateText.Parse(name, name, _ => null).Pack());
        // Room for two sets, so loading C as the third pushes one out. In "A A B" the counts are 2
        // and 1, and B goes. C was also asked for just once, but the newcomer is not the one
        // chosen.
        GameDefine.g_HoldRoleCount = 2;
        SceneObject Get(string name) => Resources.GetRuntimeAnimTable($"Animation/Role/{name}")!;
        _ = Resources;
        var sets = asked.Split(' ').Select(name => Get(name)).Distinct().ToArray();
        Get("C");
        Assert.Equal(dropped, Assert.Single(sets, set => set.IsDestroyed).Name);
        Resources.ClearRuntimeAnimTable();
        Assert.False(Get("C").IsDestroyed);
        // With room for none, clearing destroys even the set used last, while with room for two C
        // was still usable afterwards.
        GameDefine.g_HoldRoleCount = 0;
        Resources.ClearRuntimeAnimTable();
        Assert.Null(World.Find("C"));
    }

    [Fact]
    public void Recycled_objects_are_used_again_the_oldest_first()
    {
        AddTown();
        // The slash at the end is on purpose: both spellings of the path must lead to the same
        // store of recycled objects.
        SceneObject Take() => Resources.InstantiateTemplate("Stage/Town/", default, Quaternion.Identity)!;
        _ = Resources;
        var first = Resources.InstantiateTemplate("Stage/Town", default, Quaternion.Identity)!;
        var second = Resources.InstantiateTemplate("Stage/Town", default, Quaternion.Identity)!;
        Resources.RecycleCacheObject(first);
        Resources.RecycleCacheObject(second);
        Assert.Same(first, Take());
        // A recycled object comes back switched off, so whoever takes it has to activate it.
        Assert.False(first.ActiveInHierarchy);
        Resources.ResetInstanceCache();
        // The second object was still waiting in the store, and emptying the store destroys it.
        Assert.True(second.IsDestroyed);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_dynamic_template_shows_a_single_instance_while_it_is_enabled(bool destroys)
    {
        AddTown();
        // The template is set inside the callback of Add, early enough for the instance to exist
        // on the next line.
        var holder = new SceneObject("holder").Add<DynamicTemplate>(dynamic =>
            (dynamic.m_template, dynamic.DestroyWhenDisabled) = (Resources.GetResourceByType<Template>("Stage/Town"), destroys));
        var town = Assert.Single(holder.Owner.Children);
        holder.Enabled = false;
        Assert.Equal(destroys, town.IsDestroyed);
        holder.Enabled = true;
        // If the instance was destroyed, a new one is made. If it was kept, it is used again, as a
        // further one would make two children.
        Assert.Single(holder.Owner.Children);
    }

    [Fact]
    public void Loads_in_the_background_share_bundles_and_lock_the_input_until_all_are_done()
    {
        AddTown();
        _ = Resources;
        Make<DataBindingManager>();
        Make<UIBaseProcess>();
        // Drops what the making of the managers may have logged, so that the last check covers the
        // loads alone.
        Logged.Clear();
        int Locks() => DataBindingManager.Instance!.GetDataAs<int>("LockInputFlags");
        var (got, locks) = (new List<Asset?>(), new List<int>());
        void Take(Asset? asset)
        {
            got.Add(asset);
            // Notes the lock as it is during the callback. It still holds at the first of the two
            // locking loads and is already gone at the second, so that callback may open the input
            // to the player.
            locks.Add(Locks());
        }
        Resources.GetResourceByTypeAsync<Template>("Stage/Town", Take, lockInput: true);
        Resources.GetResourceByTypeAsync<Texture>("UI/Lamp", Take, lockInput: true);
        // This load doesn't lock, and its callback records no lock state. So there are three
        // results but two entries in "locks".
        Resources.GetResourceByTypeAsync<Template>("Stage/Town", got.Add);
        Assert.True(Resources.IsBusy);
        Assert.Equal((int)LockInputFlag.AsyncLoad, Locks());
        Assert.Empty(got);

        // In between somebody needs the texture at once.
        var lamp = Resources.GetResourceByType<Texture>("UI/Lamp");
        Assert.NotNull(lamp);
        GameLoop.Stepped = true;
        Frames(6);
        GameLoop.Stepped = false;
        Assert.False(Resources.IsBusy);
        Assert.Equal([(int)LockInputFlag.AsyncLoad, 0], locks);
        Assert.Equal(3, got.Count);
        Assert.Contains(lamp, got);
        // Both loads of the town must give the same template, not one copy each.
        Assert.Single(got.OfType<Template>().Distinct());
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_resource_whose_bundle_was_opened_ahead_can_still_be_loaded()
    {
        Add("UI/Logo", "logo");
        Resources.OpenTogether(["UI/Logo"]);
        var loaded = "";
        // "nothing" tells a callback without bytes from one that was not called, which would leave
        // the text empty.
        Resources.GetResourceByTypeAsync<TextAsset>("UI/Logo", logo => loaded = Resources.GetBytes(logo) is { } bytes ? Encoding.UTF8.GetString(bytes) : "nothing");
        Frames(5);
        Assert.Equal(("logo", false), (loaded, Resources.IsBusy));
    }

    [Fact]
    public void A_new_resource_manager_can_load_what_the_last_one_was_loading()
    {
        AddTown();
        var manager = Resources;
        manager.GetResourceByTypeAsync<Template>("Stage/Town", null);
        // Destroyed before any frame has run, so the load is still open. Its bundle must not stay
        // blocked for the next manager.
        manager.Owner.DestroyNow();
        Assert.NotNull(Resources.GetResourceByType<Template>("Stage/Town"));
        Assert.Empty(Logged);
    }

    [Fact]
    public void References_in_a_circle_or_a_long_chain_are_cut_off_with_an_error()
    {
        Add("x", "x", "y");
        Add("y", "y", "x");
        for (var i = 0; i < 20; i++)
            Add($"chain{i}", "", i < 19 ? [$"chain{i + 1}"] : []);
        Assert.NotNull(Resources.GetTextAsset("chain0"));
        // The chain is followed from chain0 and cut with an error at chain16, so chain17 is not
        // loaded. What was asked for, chain0, is still delivered.
        Assert.Contains("[assetbundle/chain16]", Assert.Single(Logged));
        Assert.Null(Resources.GetResourceFromCache<Asset>("assetbundle/chain17"));

        Asset? loaded = null;
        Resources.GetResourceByTypeAsync<Asset>("x", asset => loaded = asset);
        // The number of rounds is limited, so that a circle whose bundles wait for each other
        // fails the test and doesn't hang it.
        for (var i = 0; i < 500 && loaded is null; i++)
        {
            BackgroundWork.Wait(TimeSpan.FromSeconds(5));
            Frames(1);
        }
        Assert.Equal("x", loaded?.Name);
    }

    [Fact]
    public void A_new_version_of_the_program_deletes_old_patches_if_its_settings_say_so()
    {
        // Acts like a restart of the program. The version has to be set before the new manager is
        // made, which compares it with the saved one.
        void Start(string version)
        {
            ResourceManager.Instance?.Owner.DestroyNow();
            AppVersion = version;
            _ = Resources;
        }

        void Configure(bool patching, GameConstConfig config)
        {
            Patching = patching;
            Add("Data/ConfigProto/GameConstConfig", config.ToByteArray());
        }

        Start("1");
        Configure(patching: true, new() { TinyClient = true, ChannelId = "old" });
        Configure(patching: false, new() { TinyClient = true, ChannelId = "new" });
        Resources.VersionInfo.PatchVersion = 3;
        Resources.SaveVersionInfo();
        Start("2");
        Assert.Equal((3, "old"), (Resources.VersionInfo.PatchVersion, Resources.ConstConfig.ChannelId)); // a small client keeps it

        // The copy of the settings in the patch doesn't ask for ClearPatch, so this shows that the
        // built-in ones decide about deleting.
        Configure(patching: false, new() { TinyClient = true, ClearPatch = true, ChannelId = "new" });
        Start("3");
        Assert.Equal((0, "new"), (Resources.VersionInfo.PatchVersion, Resources.ConstConfig.ChannelId));
        Assert.Empty(Directory.GetFileSystemEntries(Resources.ExternalPatchPath));
        Start("3");
        Assert.Equal("3", Resources.VersionInfo.AppVersion);
    }

    [Fact]
    public void A_program_without_its_own_settings_deletes_no_patches()
    {
        // Removes the built-in settings. Those added next lie in the patch, and they alone must
        // not cause its deletion, though the version is new.
        File.Delete(FileOf("Data/ConfigProto/GameConstConfig"));
        Patching = true;
        Add("Data/ConfigProto/GameConstConfig", new GameConstConfig().ToByteArray());
        AppVersion = "2";
        _ = Resources;
        Assert.True(File.Exists(FileOf("Data/ConfigProto/GameConstConfig")));
    }

    [Fact]
    public void Encoded_bytes_can_be_read_only_with_their_key()
    {
        var plain = Enumerable.Range(0, 40).Select(i => (byte)i).ToArray();
        var encoded = Resources.EncodeBytes(plain, 0x04030201);
        // Four bytes of header come first, then the bytes mixed by XOR with those of the key,
        // lowest first: 1, 2, 3, 4. After every four bytes the start moves on by one, which fits
        // the key index (i + i / 4) % 4: byte 4 takes index 1, the 2, and byte 8 takes index 2,
        // the 3.
        Assert.Equal([.. "ZVK\0"u8, 0 ^ 1, 1 ^ 2, 2 ^ 3, 3 ^ 4, 4 ^ 2, 5 ^ 3, 6 ^ 4, 7 ^ 1, 8 ^ 3], encoded[..13]);
        Assert.Equal(plain, Resources.DecodeBytes(encoded, 0x04030201));
        Assert.NotEqual(plain, Resources.DecodeBytes(encoded, 0x04030202));
        // Where there is nothing to do, the same array comes back and no copy: for a key of 0, for
        // bytes that already have the header, and when decoding bytes without it. Changing such a
        // result changes the input.
        Assert.Same(plain, Resources.EncodeBytes(plain, 0));
        Assert.Same(encoded, Resources.EncodeBytes(encoded, 5));
        Assert.Same(encoded, Resources.DecodeBytes(encoded, 0));
        Assert.Same(plain, Resources.DecodeBytes(plain, 7));
        Assert.Empty(Resources.DecodeBytes(Resources.EncodeBytes([], 7), 7)!);

        // The key is the hash of the last part of the path, "Secret". GetText works it out itself,
        // so the file can't be read under another name.
        Add("Data/Lua/Secret", Resources.EncodeBytes("return 1"u8.ToArray(), StringHash.CalculateHash("Secret")));
        Assert.Equal("return 1", Resources.GetText("Data/Lua/Secret"));
    }

    [Fact]
    public void A_write_that_fails_leaves_the_old_file()
    {
        var path = Resources.GetWritablePath("save")!;
        Resources.WriteBytes(path, [1, 2], 9);
        // New bytes go to a file with ".new" at the end first, and a folder of that name blocks
        // it. The error for that differs between systems, hence the broad SystemException below.
        Directory.CreateDirectory(path + ".new");
        Assert.ThrowsAny<SystemException>(() => Resources.WriteBytes(path, [3], 9));
        Assert.Equal([1, 2], Resources.ReadBytes(path, 9));
        // A file that doesn't exist gives null, while a failed write throws.
        Assert.Null(Resources.ReadBytes(path + "2", 9));
    }

    /// <summary>Virus scanners do so. If the game took the file for an empty one, it would write over it.</summary>
    [Fact]
    public void A_file_that_another_program_locks_for_a_moment_is_read_all_the_same()
    {
        var path = Resources.GetWritablePath("save")!;
        Resources.WriteBytes(path, [1, 2], 9);
        var holder = new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        // Lets go of the file once, after 50 milliseconds. Until then opening it fails, so
        // ReadBytes has to wait or try again for longer than that.
        using var end = new Timer(_ => holder.Dispose(), null, 50, Timeout.Infinite);
        Assert.Equal([1, 2], Resources.ReadBytes(path, 9));
    }

    /// <summary>The texts of other players can name any path, and any number of them.</summary>
    [Fact]
    public void Paths_that_lead_to_nothing_take_up_no_memory()
    {
        Add("UI/Logo", "neutral");
        _ = Resources;
        Make<LocaleManager>().Language = "en";
        var before = GC.GetTotalMemory(forceFullCollection: true);
        for (var i = 0; i < 1000; i++)
        {
            Assert.Null(Resources.GetTextAsset($"UI/{new string('x', 5000)}{i}"));
            Assert.Null(Resources.GetResourceByType<Texture>($"UI/i18n/{new string('x', 5000)}{i}/Logo"));
            // The warnings contain the paths, and would be counted as used memory if they were
            // kept.
            Logged.Clear();
        }
        // Two paths of about 5000 characters, two bytes each, make 20 KB a round and 20 MB in 1000
        // rounds. Keeping even one of them per round would exceed the limit. Memory may also
        // shrink, so there is no lower bound.
        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - before, long.MinValue, 5_000_000);
    }

    private void AddTown()
    {
        AddLamp(width: 4);
        var town = TemplateText.Parse("Town", """
            Town
              Lamp
                [SpriteRenderer]
                  Sprite: UI/Lamp
            """, _ => null);
        // The town needs the lamp, and the lamp needs "Shade", so loading it goes through three
        // bundles.
        Add("Stage/Town", AssetKind.Template, town.Pack(), "UI/Lamp");
    }

    private void AddLamp(int width)
    {
        Add("Shade", "shared by all lamps");
        Add("UI/Lamp", AssetKind.Texture, TextureFile.Write(new Picture(width, 4)), "Shade");
    }
}

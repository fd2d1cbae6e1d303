using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using Google.Protobuf;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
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
    private static ResourceManager Resources => ResourceManager.Instance ?? Make<ResourceManager>();

    /// <summary>A folder of that name stands in for a disk that takes nothing more.</summary>
    [Fact]
    public void A_first_start_that_can_keep_nothing_goes_on()
    {
        AppVersion = "1.0";
        Add("UI/Logo", "neutral");
        Directory.CreateDirectory(Path.Combine(Folders.Secure, "GameVersionInfo.new"));
        Assert.Equal("neutral", Resources.GetText("UI/Logo"));
        Assert.Equal("1.0", Resources.VersionInfo.AppVersion);
        Assert.NotNull(Resources.GetResourceFromCache<Manifest>("Patch"));
        Assert.NotEmpty(Logged);
    }

    private const byte Call = 0x28;

    /// <summary>Here a path has "/" in any case, so what counts is that none of these makes one.</summary>
    [Theory]
    [InlineData(typeof(ResourceManager), nameof(ResourceManager.DeduceStaticResorucePath))]
    [InlineData(typeof(ResourceManager), "NameOf")]
    [InlineData(typeof(ResourceManager), nameof(ResourceManager.DeduceResourceRealPath))]
    [InlineData(typeof(LocaleManager), nameof(LocaleManager.GetSubstitutePath))]
    public void Names_never_depend_on_the_machines_separator(Type type, string method)
    {
        var body = type.GetMethod(method, BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static)!.GetMethodBody()!.GetILAsByteArray()!;
        var calls = Enumerable.Range(0, body.Length - 4).Where(i => body[i] == Call).Select(i => BitConverter.ToInt32(body, i + 1));
        Assert.DoesNotContain(calls, token => token >> 24 is 0x06 or 0x0A or 0x2B && OwnerOf(token) == typeof(Path));

        // Within another instruction the same byte means something else.
        Type? OwnerOf(int token)
        {
            try
            {
                return type.Module.ResolveMethod(token)?.DeclaringType;
            }
            catch (ArgumentException)
            {
                return null;
            }
        }
    }

    [Fact]
    public void The_players_language_wins_if_the_manifest_lists_it()
    {
        Add("UI/Logo", "neutral");
        Add("UI/i18n/en/Logo", "english");
        Add("UI/Tower", "tower");
        _ = Resources;
        Make<LocaleManager>().Language = "en";

        Assert.Equal("english", Resources.GetText("UI/Logo"));
        Assert.Equal("english", Resources.GetText("UI/i18n/zh/Logo"));
        Assert.Equal("tower", Resources.GetText("UI/Tower"));
        LocaleManager.Instance!.Language = "zh";
        Assert.Equal("english", Resources.GetText("UI/Logo")); // as first resolved
        Assert.Empty(Logged);
    }

    [Fact]
    public void Downloaded_bundles_win_unless_their_folder_is_locked()
    {
        Add("Data/Lua/a", "old");
        Patching = true;
        Add("Data/Lua/a", "new");
        Assert.Equal("new", Resources.GetText("Data/Lua/a"));
        Resources.ReleaseTemporaryAssetBundle(false);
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
    public void What_is_missing_or_outside_gives_none_and_one_warning(string path)
    {
        File.Copy(FileOf("Data/Xlsx/Sort"), Path.Combine(Folders.BuiltIn, "secret"));
        Assert.Null(Resources.GetResourceByType<Asset>(path));
        Assert.EndsWith($"策划们,缺少资源: {path}", Assert.Single(Logged));
        Assert.Null(Resources.GetResourceByType<Asset>(path, silent: true));
        Resources.GetResourceByTypeAsync<Asset>(path, Assert.Null);
        Frames(3);
        Assert.Equal(2, Logged.Count);
    }

    [Fact]
    public void A_wrong_kind_and_a_damaged_bundle_give_none_and_others_go_on()
    {
        Add("a", "text");
        Add("empty", AssetKind.Empty, []);
        Add("b", "text");
        File.WriteAllText(FileOf("b"), "no bundle");
        Assert.Null(Resources.GetResourceByType<Texture>("a", silent: true));
        Assert.Equal("text", Resources.GetText("a"));
        Assert.Empty(Logged);

        Assert.Null(Resources.GetResourceByType<Asset>("empty", silent: true));
        Assert.Null(Resources.GetResourceByType<Asset>("empty", silent: true));
        Assert.Empty(Logged);

        Assert.Null(Resources.GetResourceByType<Asset>("b", silent: true));
        Assert.EndsWith("Bundle load failed: [assetbundle/b]", Assert.Single(Logged));
    }

    [Fact]
    public void Templates_get_the_newest_of_what_they_need_also_after_a_release_in_between()
    {
        AddTown();
        var town = Resources.InstantiateTemplate("Stage/Town", new(1, 2, 3), Quaternion.Identity)!;
        Assert.Equal(("Town", new Vector3(1, 2, 3)), (town.Name, town.Transform.Position));
        var lamp = town.GetBelow<SpriteRenderer>()!.Sprite!.Texture;
        Assert.Equal(4, lamp.Width);

        Resources.ReleaseTemporaryAssetBundle(unloadAsset: false);
        Assert.False(lamp.IsDestroyed);
        Resources.GetDependencies("assetbundle/stage/town");
        Patching = true;
        AddLamp(width: 8);
        Assert.Equal(8, Resources.InstantiateTemplate("Stage/Town", default, Quaternion.Identity)!.GetBelow<SpriteRenderer>()!.Sprite!.Texture.Width);

        Resources.ReleaseTemporaryAssetBundleByType<SpriteRenderer>(unloadAsset: true);
        Assert.Null(Resources.GetResourceFromCache<Asset>("assetbundle/stage/town"));
        Assert.NotNull(Resources.GetResourceFromCache<Asset>("assetbundle/ui/lamp"));
        Assert.Empty(Logged);
    }

    [Fact]
    public void Built_in_templates_show_what_the_present_manager_loads()
    {
        AddLamp(width: 4);
        Add("Resources/Lantern", AssetKind.Template, TemplateText.Parse("Lantern", """
            Lantern
              [SpriteRenderer]
                Sprite: UI/Lamp
            """, _ => null).Pack(), "UI/Lamp");
        bool Shines() => !ResourceManager.CreateFromResource("Lantern", default, Quaternion.Identity)!.Get<SpriteRenderer>()!.Sprite!.Texture.IsDestroyed;
        _ = Resources;
        Assert.True(Shines());
        Resources.Owner.DestroyNow();
        _ = Resources;
        Assert.True(Shines());
    }

    /// <summary>Windows come and go, and each time their atlas is loaded anew.</summary>
    [Fact]
    public void A_released_atlas_lasts_as_long_as_it_is_shown()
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
        var past = GetUnseen();
        Resources.ReleaseTemporaryAssetBundle(unloadAsset: false);
        GC.Collect();
        Assert.False(past.IsAlive);
        Assert.False(shown.texture!.IsDestroyed);

        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference GetUnseen() => new(Resources.GetUIAtlas("Quay")!.texture);
    }

    [Fact]
    public void A_picture_font_brings_its_atlas_along()
    {
        AddLamp(width: 4);
        Add("Dependencies/Atlas/Quay", AssetKind.Template, TemplateText.Parse("Quay", """
            Quay
              [Atlas]
                texture: UI/Lamp
            """, _ => null).Pack(), "UI/Lamp");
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
        Assert.Equal(60, label.width);
    }

    /// <summary>Among those asked for equally seldom it is the last one.</summary>
    [Theory]
    [InlineData("A A B", "B")]
    [InlineData("A B", "B")]
    [InlineData("A B B", "A")]
    public void Of_limited_animation_sets_the_least_wanted_goes(string asked, string gone)
    {
        foreach (var name in (string[])["A", "B", "C"])
            Add($"Animation/Role/{name}", AssetKind.Template, TemplateText.Parse(name, name, _ => null).Pack());
        GameDefine.g_HoldRoleCount = 2;
        SceneObject Get(string name) => Resources.GetRuntimeAnimTable($"Animation/Role/{name}")!;
        _ = Resources;
        var sets = asked.Split(' ').Select(name => Get(name)).Distinct().ToArray();
        Get("C");
        Assert.Equal(gone, Assert.Single(sets, set => set.IsDestroyed).Name);
        Resources.ClearRuntimeAnimTable();
        Assert.False(Get("C").IsDestroyed);
        GameDefine.g_HoldRoleCount = 0;
        Resources.ClearRuntimeAnimTable();
        Assert.Null(World.Find("C"));
    }

    [Fact]
    public void Parked_objects_come_back_oldest_first()
    {
        AddTown();
        SceneObject Take() => Resources.InstantiateTemplate("Stage/Town/", default, Quaternion.Identity)!;
        _ = Resources;
        var first = Resources.InstantiateTemplate("Stage/Town", default, Quaternion.Identity)!;
        var second = Resources.InstantiateTemplate("Stage/Town", default, Quaternion.Identity)!;
        Resources.RecycleCacheObject(first);
        Resources.RecycleCacheObject(second);
        Assert.Same(first, Take());
        Assert.False(first.ActiveInHierarchy);
        Resources.ResetInstanceCache();
        Assert.True(second.IsDestroyed);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_dynamic_template_shows_once_while_enabled(bool destroys)
    {
        AddTown();
        var holder = new SceneObject("holder").Add<DynamicTemplate>(it =>
            (it.m_template, it.DestroyWhenDisabled) = (Resources.GetResourceByType<Template>("Stage/Town"), destroys));
        var town = Assert.Single(holder.Owner.Children);
        holder.Enabled = false;
        Assert.Equal(destroys, town.IsDestroyed);
        holder.Enabled = true;
        Assert.Single(holder.Owner.Children);
    }

    [Fact]
    public void Background_loads_share_bundles_and_lock_input_once()
    {
        AddTown();
        _ = Resources;
        Make<DataBindingManager>();
        Make<UIBaseProcess>();
        Logged.Clear();
        int Locks() => DataBindingManager.Instance!.GetDataAs<int>("LockInputFlags");
        var got = new List<Asset?>();
        Resources.GetResourceByTypeAsync<Template>("Stage/Town", got.Add, lockInput: true);
        Resources.GetResourceByTypeAsync<Texture>("UI/Lamp", got.Add, lockInput: true);
        Resources.GetResourceByTypeAsync<Template>("Stage/Town", got.Add);
        Assert.True(Resources.IsBusy);
        Assert.Equal((int)LockInputFlag.AsyncLoad, Locks());
        Assert.Empty(got);

        // Somebody can't wait.
        var lamp = Resources.GetResourceByType<Texture>("UI/Lamp");
        Assert.NotNull(lamp);
        GameLoop.Stepped = true;
        Frames(6);
        GameLoop.Stepped = false;
        Assert.False(Resources.IsBusy);
        Assert.Equal(0, Locks());
        Assert.Equal(3, got.Count);
        Assert.Contains(lamp, got);
        Assert.Single(got.OfType<Template>().Distinct());
        Assert.Empty(Logged);
    }

    [Fact]
    public void What_was_opened_for_somebody_who_never_came_still_loads()
    {
        Add("UI/Logo", "logo");
        Resources.OpenTogether(["UI/Logo"]);
        var loaded = "";
        Resources.GetResourceByTypeAsync<TextAsset>("UI/Logo", logo => loaded = Resources.GetBytes(logo) is { } bytes ? Encoding.UTF8.GetString(bytes) : "nothing");
        Frames(5);
        Assert.Equal(("logo", false), (loaded, Resources.IsBusy));
    }

    [Fact]
    public void The_next_manager_opens_what_the_last_one_was_loading()
    {
        AddTown();
        var manager = Resources;
        manager.GetResourceByTypeAsync<Template>("Stage/Town", null);
        manager.Owner.DestroyNow();
        Assert.NotNull(Resources.GetResourceByType<Template>("Stage/Town"));
        Assert.Empty(Logged);
    }

    [Fact]
    public void Circles_and_long_chains_are_cut_with_an_error()
    {
        Add("x", "x", "y");
        Add("y", "y", "x");
        for (var i = 0; i < 20; i++)
            Add($"chain{i}", "", i < 19 ? [$"chain{i + 1}"] : []);
        Assert.NotNull(Resources.GetTextAsset("chain0"));
        Assert.Contains("[assetbundle/chain16]", Assert.Single(Logged));
        Assert.Null(Resources.GetResourceFromCache<Asset>("assetbundle/chain17"));

        Asset? loaded = null;
        Resources.GetResourceByTypeAsync<Asset>("x", asset => loaded = asset);
        for (var i = 0; i < 500 && loaded is null; i++)
        {
            BackgroundWork.Wait(TimeSpan.FromSeconds(5));
            Frames(1);
        }
        Assert.Equal("x", loaded?.Name);
    }

    [Fact]
    public void A_new_program_version_cleans_the_patch_as_its_own_settings_say()
    {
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

        Configure(patching: false, new() { TinyClient = true, ClearPatch = true, ChannelId = "new" });
        Start("3");
        Assert.Equal((0, "new"), (Resources.VersionInfo.PatchVersion, Resources.ConstConfig.ChannelId));
        Assert.Empty(Directory.GetFileSystemEntries(Resources.ExternalPatchPath));
        Start("3");
        Assert.Equal("3", Resources.VersionInfo.AppVersion);
    }

    [Fact]
    public void A_program_that_lacks_its_own_settings_deletes_no_downloads()
    {
        File.Delete(FileOf("Data/ConfigProto/GameConstConfig"));
        Patching = true;
        Add("Data/ConfigProto/GameConstConfig", new GameConstConfig().ToByteArray());
        AppVersion = "2";
        _ = Resources;
        Assert.True(File.Exists(FileOf("Data/ConfigProto/GameConstConfig")));
    }

    [Fact]
    public void Scrambled_bytes_come_back_with_their_key_only()
    {
        var plain = Enumerable.Range(0, 40).Select(i => (byte)i).ToArray();
        var encoded = Resources.EncodeBytes(plain, 0x04030201);
        Assert.Equal([.. "ZVK\0"u8, 0 ^ 1, 1 ^ 2, 2 ^ 3, 3 ^ 4, 4 ^ 2, 5 ^ 3, 6 ^ 4, 7 ^ 1, 8 ^ 3], encoded[..13]);
        Assert.Equal(plain, Resources.DecodeBytes(encoded, 0x04030201));
        Assert.NotEqual(plain, Resources.DecodeBytes(encoded, 0x04030202));
        Assert.Same(plain, Resources.EncodeBytes(plain, 0));
        Assert.Same(encoded, Resources.EncodeBytes(encoded, 5));
        Assert.Same(encoded, Resources.DecodeBytes(encoded, 0));
        Assert.Same(plain, Resources.DecodeBytes(plain, 7));
        Assert.Empty(Resources.DecodeBytes(Resources.EncodeBytes([], 7), 7)!);

        Add("Data/Lua/Secret", Resources.EncodeBytes("return 1"u8.ToArray(), StringHash.CalculateHash("Secret")));
        Assert.Equal("return 1", Resources.GetText("Data/Lua/Secret"));
    }

    [Fact]
    public void A_write_that_fails_leaves_the_old_file()
    {
        var path = Resources.GetWritablePath("save")!;
        Resources.WriteBytes(path, [1, 2], 9);
        Directory.CreateDirectory(path + ".new");
        Assert.ThrowsAny<SystemException>(() => Resources.WriteBytes(path, [3], 9));
        Assert.Equal([1, 2], Resources.ReadBytes(path, 9));
        Assert.Null(Resources.ReadBytes(path + "2", 9));
    }

    /// <summary>As virus scanners do. Whoever took it for empty would write over it.</summary>
    [Fact]
    public void A_file_that_somebody_holds_for_a_moment_is_waited_for()
    {
        var path = Resources.GetWritablePath("save")!;
        Resources.WriteBytes(path, [1, 2], 9);
        var holder = new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        using var end = new Timer(_ => holder.Dispose(), null, 50, Timeout.Infinite);
        Assert.Equal([1, 2], Resources.ReadBytes(path, 9));
    }

    /// <summary>Texts of other players name any path.</summary>
    [Fact]
    public void Paths_without_anything_are_forgotten()
    {
        Add("UI/Logo", "neutral");
        _ = Resources;
        Make<LocaleManager>().Language = "en";
        var before = GC.GetTotalMemory(forceFullCollection: true);
        for (var i = 0; i < 1000; i++)
        {
            Assert.Null(Resources.GetTextAsset($"UI/{new string('x', 5000)}{i}"));
            Assert.Null(Resources.GetResourceByType<Texture>($"UI/i18n/{new string('x', 5000)}{i}/Logo"));
            Logged.Clear();
        }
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
        Add("Stage/Town", AssetKind.Template, town.Pack(), "UI/Lamp");
    }

    private void AddLamp(int width)
    {
        Add("Shade", "shared by all lamps");
        Add("UI/Lamp", AssetKind.Texture, TextureFile.Write(new Picture(width, 4)), "Shade");
    }
}

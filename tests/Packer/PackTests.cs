/*
 * Packs a few source files written on the spot, then reads the bundles as the game would or checks
 * which mistakes are reported. Write puts a file among the sources, Pack builds them into Output
 * and returns the mistakes, and PathOf and Read lead to the packed bundles, whose names are in
 * lower case. Some tests pack several times, because a build has to deal with what an earlier one
 * left behind; others call Bundles, Patch or Releases directly. Where assets refer to others, the
 * static Bundle.Resolve has to be set before they are loaded.
 */
using System.IO.Compression;
using System.IO.Hashing;
using System.Text;
using Zvk.Client.Core.Data;
using Zvk.Engine.Assets;
using Zvk.Engine.Films;
using Zvk.Engine.Graphics;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;
using Zvk.Packer;
using Zvk.Schema;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Packer;

public sealed class PackTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of this class for each test, so no test sees the sources or the
    /// output of another.
    /// </summary>
    private readonly SmallGame _game = new();

    private string Output => _game.Output;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Tables_texts_and_pictures_can_be_read_by_the_game_once_packed()
    {
        Write("Data/Xlsx/SceneConfig.json", """
            [ // the quay comes first
              {"sceneName": "SceneCity", "fixedFrameRate": 60},
              {"sceneName": "SceneLogin"}]
            """);
        Write("Data/Localization/things.json", """
            {"items": [{"id": 7, "name": {"en": "Loaf", "zh": "面包"}}], "Title_Shop": {"en": "Shop", "zh": "商店"},
             "lines": [{"id": "11_mira", "en": "It’s out.", "zh": "灭了。"}]}
            """);
        Write("UI/i18n/zh/Dot.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="3" height="2"><rect y="1" width="3" height="1" fill="#F00" fill-opacity="0.5"/></svg>""");
        Assert.Empty(Pack());

        // Each row comes after its length in four bytes, lowest first. Looking at rows[0] alone is
        // enough while the row is shorter than 256 bytes.
        var rows = Read("assetbundle/data/xlsx/sceneconfig").Payload.Span;
        Assert.Equal("SceneCity", SceneConfig.Parser.ParseFrom(rows[4..(4 + rows[0])]).SceneName);

        var chinese = Read("assetbundle/data/localization/localization_zh");
        Assert.Equal("localization_zh", chinese.AssetName);
        Assert.Contains("面包", Encoding.UTF8.GetString(chinese.Payload.Span), StringComparison.Ordinal);
        // The id is packed as a hash, so the search is for the bytes of the hash and not for the
        // text.
        Assert.True(chinese.Payload.Span.IndexOf(BitConverter.GetBytes(StringHash.CalculateHash("11_mira"))) > 0);

        var dot = (Texture)Bundle.Open(PathOf("assetbundle/ui/i18n/zh/dot"))!.Take()!;
        Assert.Equal((3, 2), (dot.Width, dot.Height));
        // The rectangle covers the lower row, which is y = 0 in Picture. Colours are multiplied by
        // their opacity: 255 at 0.5 gives 128 for red as well as for alpha.
        Assert.Equal([new(128, 0, 0, 128), new(0, 0, 0, 0)], [dot.Picture![0, 0], dot.Picture[0, 1]]);

        var manifest = Bundle.Open(Path.Combine(Output, "Patch/Patch"))!;
        // One table, the texts in two languages and one picture make four; the manifest doesn't
        // count itself.
        Assert.Equal(4, ((Manifest)manifest.Take()!).Names.Count());
        manifest.Unload(withAssets: true);
    }

    [Fact]
    public void Long_numbers_in_a_table_are_not_rounded()
    {
        // This is 2^53 + 1, the first whole number a double can't hold. Read through a double it
        // would become 9007199254740992.
        Write("Data/Xlsx/ApplePriceMatrix.json", """[{"tier": 9007199254740993}]""");
        Assert.Empty(Pack());
        Assert.Equal(9007199254740993UL, ApplePriceMatrix.Parser.ParseFrom(Read("assetbundle/data/xlsx/applepricematrix").Payload.Span[4..]).Tier);
    }

    [Fact]
    public void A_folder_may_take_the_name_of_an_old_file_and_a_file_that_of_an_old_folder()
    {
        Write("Window/Shop.lua", "");
        Write("Window/Bag/Row/Left.lua", "");
        Assert.Empty(Pack());
        // The next build finds a file where it needs the folder window/shop, and a folder where it
        // needs the file window/bag. It has to remove the old bundles before it can write the new
        // ones.
        Directory.Delete(_game.Sources, recursive: true);
        Write("Window/Shop/Row/Left.lua", "");
        Write("Window/Bag.lua", "");
        Assert.Empty(Pack());
        // In ordinal order the capital P of Patch comes before the small a of assetbundle.
        Assert.Equal(["Patch", "assetbundle/window/bag", "assetbundle/window/shop/row/left"],
            Directory.GetFiles(Path.Combine(Output, "Patch"), "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(Path.Combine(Output, "Patch"), file).Replace('\\', '/')).Order(StringComparer.Ordinal));
    }

    [Fact]
    public void Small_pictures_of_a_folder_become_one_atlas()
    {
        Write("Dependencies/Atlas/Quay/icons/Boat.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"><rect width="4" height="4" fill="#F00"/></svg>""");
        // The borders are read from the comment inside the picture; the boat has none, and so gets
        // no borders in the list below.
        Write("Dependencies/Atlas/Quay/Card.svg", """
            <svg xmlns="http://www.w3.org/2000/svg" width="9" height="8">
            <!-- nine-slice: left 3, top 2, right 4, bottom 0; only what lies between them stretches -->
            <rect width="9" height="8" fill="#00F"/></svg>
            """);
        // The same atlas for players who read Chinese.
        Write("Dependencies/Atlas/i18n/zh/Quay/icons/Boat.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"><rect width="4" height="4" fill="#0F0"/></svg>""");
        Assert.Empty(Pack());
        // Each picture has a margin of 4 on all sides. Card takes up 4 + 9 + 4 = 17 columns, 0 to
        // 16, so the boat's margin begins at 17 and the boat itself at 21.
        string[] sprites = ["name=Card x=4 y=4 width=9 height=8 borderLeft=3 borderTop=2 borderRight=4 borderBottom=0", "name=icons/Boat x=21 y=4 width=4 height=4"];
        Assert.Equal(sprites, Describe("quay"));
        // Pictures without a Chinese version are taken from the other atlas.
        Assert.Equal(sprites, Describe("i18n/zh/quay"));

        // Moving the file changes its name but not its content. A build that compared only
        // contents would leave icons/Boat in the atlas.
        File.Move(Path.Combine(_game.Sources, "Dependencies/Atlas/Quay/icons/Boat.svg"), Path.Combine(_game.Sources, "Dependencies/Atlas/Quay/icons/Ship.svg"));
        Assert.Empty(Pack());
        Assert.Equal("name=icons/Ship x=21 y=4 width=4 height=4", Describe("quay")[1]);

        // Around each picture its edge is repeated, up to the next picture.
        var picture = ((Texture)Bundle.Open(PathOf("assetbundle/dependencies/atlas/quaypicture"))!.Take()!).Picture!;
        var (red, blue) = (new Color32(255, 0, 0, 255), new Color32(0, 0, 255, 255));
        // These are corners of the margins: Card's ends at (16, 15), and the ship's reaches from
        // (17, 0) to (28, 11).
        Assert.Equal([blue, blue, red, red], [picture[4, 4], picture[16, 15], picture[17, 0], picture[28, 11]]);
        // The Chinese folder still has its own green boat, since only the common picture was
        // renamed.
        Assert.Equal(new Color32(0, 255, 0, 255), ((Texture)Bundle.Open(PathOf("assetbundle/dependencies/atlas/i18n/zh/quaypicture"))!.Take()!).Picture![21, 4]);

        string[] Describe(string atlas)
        {
            // An atlas is packed like a template, with the sprites as a list in its first
            // component. Members are joined in the order they were packed, so the expected texts
            // depend on that order too.
            var sprites = TemplateNode.Unpack(Read($"assetbundle/dependencies/atlas/{atlas}").Payload).Components[0].Members.Single(member => member.Name == "sprites");
            return [.. sprites.Value.Items!.Select(sprite => string.Join(' ', sprite.Members!.Select(member => $"{member.Name}={member.Value.Text}")))];
        }
    }

    [Fact]
    public void A_model_becomes_a_mesh_that_faces_the_same_way()
    {
        // Three vertices as modelling programs write them: z points out of the picture, and textures begin at the top.
        float[] values = [0, 0, 1, 1, 0, 1, 0, 1, 1, 0, 0, 1, 0, 0, 0.25f, 0.5f, 0, 1, 0, 0, 0, 0, 0, 0];
        // The 24 numbers are three places, three texture points and three colours: 36, 24 and 36
        // bytes, as the buffer views divide them.
        WriteModel("Scene/Crate.glb", values, """
            {"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0, "translation": [5, 0, 0]}],
             "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "TEXCOORD_0": 1, "COLOR_0": 2}}]}], "buffers": [{"byteLength": 96}],
             "bufferViews": [{"buffer": 0, "byteLength": 36}, {"buffer": 0, "byteOffset": 36, "byteLength": 24}, {"buffer": 0, "byteOffset": 60, "byteLength": 36}],
             "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3", "min": [0, 0, 1], "max": [1, 1, 1]},
                           {"bufferView": 1, "componentType": 5126, "count": 3, "type": "VEC2"},
                           {"bufferView": 2, "componentType": 5126, "count": 3, "type": "VEC3"}]}
            """);
        Assert.Empty(Pack());

        var mesh = (Mesh)Bundle.Open(PathOf("assetbundle/scene/crate"))!.Take()!;
        // The node's translation of 5 is worked into the vertices, and z changes its sign.
        Assert.Equal([new(5, 0, -1), new(6, 0, -1), new(5, 1, -1)], mesh.Vertices);
        // Textures begin at the bottom here, so v becomes 1 - v: 0.25 turns into 0.75.
        Assert.Equal([new(0, 1), new(1, 1), new(0, 0.75f)], mesh.Uvs);
        // Without indices the triangle is 0, 1, 2. Mirroring z turns its winding round, so two
        // corners change places; otherwise it would face the other way.
        Assert.Equal([0, 2, 1], mesh.Triangles);
        // Colours in glTF are linear. 0.5 is about 0.735 in sRGB, and 255 times that rounds to
        // 188; 0 and 1 stay as they are.
        Assert.Equal(new(188, 0, 255), mesh.Colors[0]);

        Write("Scene/Crate.glb", "a crate");
        Assert.StartsWith("this can't be read as a model", Assert.Single(Pack()).Message, StringComparison.Ordinal);
    }

    /// <summary>Otherwise a model from somebody else could bring any file of the author's disk into the game.</summary>
    [Fact]
    public void A_model_takes_its_shape_from_no_other_file()
    {
        // Three places need just 36 bytes, and four x read as a float give about 2e34, which lies
        // within the bounds stated below. If the file were read, its numbers would pass, so the
        // mistake must come from the reference itself.
        Write("Data/private.txt", new string('x', 36));
        WriteModel("Scene/Gift.glb", [0], """
            {"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}], "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}],
             "buffers": [{"byteLength": 4}, {"byteLength": 36, "uri": "../Data/private.txt"}], "bufferViews": [{"buffer": 1, "byteLength": 36}],
             "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3", "min": [0, 0, 0], "max": [9e37, 9e37, 9e37]}]}
            """);
        Assert.StartsWith("this can't be read as a model", Assert.Single(Pack()).Message, StringComparison.Ordinal);
    }

    /// <summary>Otherwise a folder from somebody else could bring any file of the author's disk into the game.</summary>
    [Fact]
    public void Links_are_refused_but_for_the_marks_of_editors()
    {
        Write("Data/notes.txt", "ours");
        // The target of this link is no file, only a mark, so there is nothing it could bring into
        // the game.
        File.CreateSymbolicLink(Path.Combine(_game.Sources, "Data/.#notes.txt"), "somebody@computer.123");
        Assert.Null(new Game(_game.Sources).FindLink());

        // This one leads to a real file. It is reported although its name ends in ~, as do the
        // backups that a build otherwise passes over.
        File.CreateSymbolicLink(Path.Combine(_game.Sources, "Data/gift.txt~"), "notes.txt");
        Assert.EndsWith("gift.txt~", new Game(_game.Sources).FindLink()?.File, StringComparison.Ordinal);
    }

    [Fact]
    public void A_template_is_packed_with_its_base_and_finds_its_pictures()
    {
        Write("Widgets/Card.template", "Card\n  [TextureWidget]\n    width: 200\n    mainTexture: UI/Paper");
        Write("Window/Note/Note.template", "Note\n  Front < Widgets/Card\n    [TextureWidget]\n      width: 300\n  Back < Widgets/Card");
        Write("UI/Paper.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="3" height="2"/>""");
        Assert.Empty(Pack());

        var paper = Bundle.Open(PathOf("assetbundle/ui/paper"))!.Take();
        // Only the picture can be found; any other name gives null. So the template can't fetch
        // Widgets/Card when it is loaded and must have been packed with it.
        Bundle.Resolve = name => name == "assetbundle/ui/paper" ? paper : null;
        var note = ((Template)Bundle.Open(PathOf("assetbundle/window/note/note"))!.Take()!).Instantiate();
        var cards = note.GetAllBelow<TextureWidget>();
        // Front replaces the width and keeps the picture of its base, while Back takes both from
        // there.
        Assert.Equal([("Front", 300, paper), ("Back", 200, paper)], cards.Select(card => (card.Name, card.width, (Asset?)card.mainTexture)));
        // Dispose doesn't clear the World in this class, so the test destroys what it has
        // instantiated.
        note.DestroyNow();
    }

    [Fact]
    public void An_effect_its_material_and_its_shader_can_be_written_as_text()
    {
        Write("Effect/Ember.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="8" height="4"/>""");
        Write("Shader/Ink.glsl", "#pragma value _Wet 0 0\n#pragma texture _Paper\nvec4 paint() { return pixel(_Paper, uv + _Wet); }");
        Write("Effect/Ink.material", "# dries slowly\nshader: Shader/Ink\nqueue: 3100\n_Color: #FF0000\n_Wet: 0.5 1\n_Paper: Effect/Ember");
        Write("Effect/Show/Hit.template", """
            Hit
              Embers
                [ParticleSystem]
                  Sprite: Effect/Ember
                  Frames: 2
                  Count: 9
                  StartLifetime: 0.5 0.8
                  Direction: 0 180
                  StartSpeed: 3.2 6.4
                  Area: 1 0.5 0
                  SizeOverLife: 1, 0.8, 0
                  ColorOverLife: #FFF6DF, #FFB868, #F2913D00
                [ParticleRenderer]
                  SortingOrder: 3
                  SharedMaterial: Effect/Ink
            """);
        Assert.Empty(Pack());

        var open = new Dictionary<string, Asset>();
        // Opened bundles are kept by name. Otherwise the sprite and the material would each load a
        // texture of their own, and Assert.Same below would fail.
        Bundle.Resolve = name => open.TryGetValue(name, out var known) ? known : open[name] = Bundle.Open(PathOf(name))!.Take()!;
        var effect = ((Template)Bundle.Resolve("assetbundle/effect/show/hit")!).Instantiate();
        var embers = effect.GetBelow<ParticleSystem>()!;
        var material = embers.Get<ParticleRenderer>()!.SharedMaterial!;

        // The three sizes are spread evenly over the life, at 0, 0.5 and 1, so 0.25 lies midway
        // between 1 and 0.8.
        Assert.Equal((9, 0.5f, 0.9f), (embers.ParticleCount, embers.StartLifetime.Min, embers.SizeOverLife.Evaluate(0.25f)));
        // The last colour ends in 00, so alpha falls from 1 at 0.5 to 0 at 1 and is 0.5 at 0.75.
        Assert.Equal((8, 0.5f), (embers.Sprite!.Texture.Width, embers.ColorOverLife.Evaluate(0.75f).A));
        // The material's 0.5 1 replaces the 0 0 that the shader gives _Wet.
        Assert.Equal(("Ink", 3100, 1f), (material.Shader.Name, material.RenderQueue, material.GetVector("_Wet").Y));
        Assert.Same(embers.Sprite.Texture, material.GetTexture("_Paper"));
        effect.DestroyNow();
    }

    [Fact]
    public void Packing_again_gives_the_same_bytes_and_writes_only_what_changed()
    {
        Write("a.lua", "return 1");
        Write("b.lua", "return 2");
        Pack();
        // These are noted before the second build, which writes to the same paths.
        var (a, b, manifest) = (WriteTimeOf("a"), WriteTimeOf("b"), File.ReadAllBytes(PathOf(Bundles.ManifestName)));
        Write("b.lua", "return 3");
        Pack();
        Assert.Equal(a, WriteTimeOf("a"));
        Assert.NotEqual(b, WriteTimeOf("b"));
        // By this the game knows that its downloaded patches belong to an earlier build.
        Assert.NotEqual(manifest, File.ReadAllBytes(PathOf(Bundles.ManifestName)));

        File.Delete(Path.Combine(_game.Sources, "b.lua"));
        Pack();
        Assert.False(File.Exists(PathOf("assetbundle/b")));

        var first = File.ReadAllBytes(PathOf("assetbundle/a"));
        // With the output gone there is nothing to keep, so the bundle is made afresh. Equal bytes
        // show that neither the time nor the earlier builds leave a trace in it.
        Directory.Delete(Output, recursive: true);
        Pack();
        Assert.Equal(first, File.ReadAllBytes(PathOf("assetbundle/a")));
    }

    [Fact]
    public void A_file_that_is_saved_while_the_game_is_packed_is_packed_by_the_next_build()
    {
        Write("a.txt", "old");
        var bundles = new Bundles(Output);
        // The old text is taken here, but by the time Write runs the file already holds the new
        // one. If Write noted the state of the file at that moment, the next build would see no
        // change and keep the old text. Both texts are three letters long, so the length gives
        // nothing away.
        var read = Read();
        Write("a.txt", "new");
        bundles.Write([read]);
        var next = new Bundles(Output);
        next.Write([Read()]);
        Assert.Contains("assetbundle/a", next.Changed);

        Item Read()
        {
            var file = Path.Combine(_game.Sources, "a.txt");
            var content = File.ReadAllBytes(file);
            return new("a", AssetKind.Text, [file], () => content);
        }
    }

    [Fact]
    public void What_editors_file_managers_and_merges_leave_behind_is_no_mistake()
    {
        Write("Data/Lua/a.lua", "\uFEFFreturn 1");
        // A lone question mark isn't JSON, so the copies in the Localization folder would be
        // reported if the packer read them.
        foreach (var name in new[] { "Data/Lua/a.lua~", "Data/Lua/#a.lua#", "Data/Lua/.a.lua.swp", "Data/Localization/a.json~", "Data/Localization/a.json.orig", "Dependencies/Atlas/desktop.ini", "UI/Thumbs.db" })
            Write(name, "?");
        Assert.Empty(Pack());
        // The byte order mark at the start of the script isn't passed on to the game.
        Assert.Equal("return 1"u8, Read("assetbundle/data/lua/a").Payload.Span);
    }

    [Fact]
    public void A_text_in_another_encoding_is_a_mistake()
    {
        foreach (var name in new[] { "Data/Localization/a.json", "Data/Lua/b.lua", "Window/c.template", "Server/notice.html" })
        {
            Write(name, "");
            File.WriteAllBytes(Path.Combine(_game.Sources, name), [.. "\n\""u8, 0xB4, 0xAC, .. "\""u8]);
        }
        Assert.All(Pack(), mistake => Assert.Equal((2, true), (mistake.Line, mistake.Message.Contains("UTF-8", StringComparison.Ordinal))));
        // Assert.All is content with an empty list, so the number is checked too. It comes from
        // another build, which shows that files with mistakes are reported again even when nothing
        // has changed.
        Assert.Equal(4, Pack().Count);
    }

    [Fact]
    public void A_damaged_sound_is_a_mistake()
    {
        Write("Audio/Bell.ogg", "");
        // Write has made the folder and an empty file, so the copy has to overwrite.
        File.Copy(Path.Combine(AppContext.BaseDirectory, "damaged.ogg"), Path.Combine(_game.Sources, "Audio/Bell.ogg"), overwrite: true);
        Assert.Contains("damaged", Assert.Single(Pack()).Message, StringComparison.Ordinal);
    }

    [Fact]
    public void A_film_is_packed_with_the_sound_beside_it()
    {
        Write("Film/Sea.webp", "");
        Write("Film/Sea.ogg", "no sound");
        var (pictures, sound) = (Path.Combine(_game.Sources, "Film", "Sea.webp"), Path.Combine(_game.Sources, "Film", "Sea.ogg"));
        var film = SmallFilm.Make(12);
        File.WriteAllBytes(pictures, film);
        // The pictures are in order at this point, so the only mistake has to name the sound.
        Assert.Equal(sound, Assert.Single(Pack()).File);

        File.Copy(Path.Combine(AppContext.BaseDirectory, "bell.ogg"), sound, overwrite: true);
        Assert.Empty(Pack());
        var packed = Read("assetbundle/film/sea");
        Assert.Equal(AssetKind.Film, packed.Kind);
        Assert.Equal(Film.Write(film, File.ReadAllBytes(sound)), packed.Payload.ToArray());

        // From here on the sound is a proper one, so each mistake has to name the pictures. The
        // first case lacks only the last 20 bytes of a film that was packed without complaint
        // above.
        foreach (var (bytes, complaint) in new[] { (film[..^20], "cut short"), (SmallFilm.Make(1), "animated"), ([1, 2, 3], "animated") })
        {
            File.WriteAllBytes(pictures, bytes);
            var mistake = Assert.Single(Pack());
            Assert.Equal(pictures, mistake.File);
            Assert.Contains(complaint, mistake.Message, StringComparison.Ordinal);
        }
    }

    [Fact]
    public void A_patch_holds_what_changed()
    {
        Write("a.lua", "return 1");
        Write("b.lua", "return 2");
        Pack();
        var old = Output + ".old";
        // The next build finds no output and writes each bundle anew. That of a.lua must get the
        // same bytes as before, or the patch would hold it as well.
        Directory.Move(Output, old);
        Write("b.lua", "return 3");
        Write("UI/Town.template", "Town\n  [SpriteRenderer]\n    Sprite: UI/Dot\n");
        Write("UI/Dot.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>""");
        Assert.Empty(Pack());

        var patches = Path.Combine(_game.Folder, "patches");
        var entry = Patch.Write(old, Output, 7, patches)!;
        var bytes = File.ReadAllBytes(Path.Combine(patches, "7.zip"));
        Assert.Equal((7, bytes.Length, (int)Crc32.HashToUInt32(bytes)), (entry.Version, entry.Length, entry.Checksum));
        using (var zip = ZipFile.OpenRead(Path.Combine(patches, "7.zip")))
            Assert.Equal(["Patch", "assetbundle/b", "assetbundle/ui/dot", "assetbundle/ui/town"], zip.Entries.Select(file => file.FullName));
        // Two equal builds need no patch, so there is no entry.
        Assert.Null(Patch.Write(Output, Output, 8, patches));
        // The entry holds the length and the checksum of the archive, so it is equal only if
        // writing the same patch again gives the same archive, without the time of writing in it.
        Assert.Equal(entry, Patch.Write(old, Output, 7, patches));

        // A folder lies where the archive would be written, so writing fails. Players still get the whole archive from before.
        Directory.CreateDirectory(Path.Combine(patches, "7.zip.new"));
        // A folder in the way may raise an IOException or an UnauthorizedAccessException;
        // SystemException is the base of both.
        Assert.ThrowsAny<SystemException>(() => Patch.Write(old, Output, 7, patches));
        Assert.Equal(bytes, File.ReadAllBytes(Path.Combine(patches, "7.zip")));
    }

    [Fact]
    public void Each_patch_holds_only_what_its_own_release_changes()
    {
        foreach (var name in (ReadOnlySpan<string>)["a", "b", "c"])
            Write($"{name}.lua", "return 0");
        Pack();
        var changes = Path.Combine(_game.Folder, "changes");
        // Each release has a folder named by its number, with files under the same paths as in the
        // sources. c.lua is in neither, so no patch may hold it.
        foreach (var (release, name) in new[] { (1, "a"), (2, "b") })
            File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(changes, $"{release}")).FullName, $"{name}.lua"), "return 1");
        var patches = Path.Combine(_game.Folder, "patches");
        Assert.Empty(Releases.Write(_game.Sources, Output, changes, patches));
        foreach (var (release, name) in new[] { (1, "a"), (2, "b") })
        {
            using var zip = ZipFile.OpenRead(Path.Combine(patches, $"{release}.zip"));
            // The second patch doesn't repeat what the first release changed, but both bring a
            // manifest.
            Assert.Equal(["Patch", $"assetbundle/{name}"], zip.Entries.Select(static file => file.FullName));
        }
    }

    [Fact]
    public void Names_that_differ_only_in_case_and_circular_references_are_mistakes()
    {
        Write("source", "");
        // Items are made by hand here, since some disks can't hold two files whose names differ
        // only in case.
        Item Make(string path, params string[] references) =>
            new(path, AssetKind.Text, [Path.Combine(_game.Sources, "source")], () => []) { References = references };

        // Bundle names are in lower case, so x and X would be written to the same place.
        Assert.Contains("already", Assert.Single(new Bundles(Output).Write([Make("x"), Make("X")])).Message, StringComparison.Ordinal);
        Assert.Contains("circle", new Bundles(Output).Write([Make("b", "c"), Make("c", "b")])[0].Message, StringComparison.Ordinal);
    }

    private IReadOnlyList<Mistake> Pack() => _game.Pack();

    private void Write(string path, string content) => _game.Write(path, content);

    /// <summary>Writes a model file: a header, then a JSON part and a binary part, each after its length and its name.</summary>
    private void WriteModel(string path, float[] values, string description)
    {
        Write(path, "");
        // Each part of the file must be a multiple of 4 bytes long, so spaces are added: 5 letters
        // become 8. This counts characters and not bytes, so a description has to be plain ASCII.
        var text = Encoding.UTF8.GetBytes(description.PadRight((description.Length + 3) / 4 * 4));
        using var writer = new BinaryWriter(File.Create(Path.Combine(_game.Sources, path)));
        writer.Write("glTF"u8);
        writer.Write(2);
        // The header takes 12 bytes, and the length and name before each of the two parts take 8,
        // which makes 28. BinaryWriter puts the lowest byte first, as the format wants.
        writer.Write(28 + text.Length + values.Length * 4);
        writer.Write(text.Length);
        writer.Write("JSON"u8);
        writer.Write(text);
        writer.Write(values.Length * 4);
        writer.Write("BIN\0"u8);
        foreach (var value in values)
            writer.Write(value);
    }

    private string PathOf(string name) => Path.Combine(Output, "Patch", name);
    /// <summary>
    /// Takes the name without "assetbundle/", while PathOf and Read need it in full.
    /// </summary>
    private DateTime WriteTimeOf(string name) => File.GetLastWriteTimeUtc(PathOf("assetbundle/" + name));
    private BundleFile Read(string name) => BundleFile.Read(File.ReadAllBytes(PathOf(name)))!;
}

/*
 * Packs small games with something wrong in their sources and checks that the packer names the
 * right file, line and reason. Most of the cases are rows of one theory, which lays out a correct
 * game and then writes the faulty file over it. The other tests cover what a row can't express:
 * several mistakes at once, repeated builds, warnings, later releases, and sources that look wrong
 * but have to pass. They work on the sources and output folders of a SmallGame, and the private
 * Pack shortens mistakes to a path and a line.
 */
using Zvk.Engine.Graphics;
using Zvk.Packer;

namespace Zvk.Tests.Packer;

/// <summary>Mistakes that authors make in the sources of a game, and the messages that they get.</summary>
public sealed class MistakeTests : IDisposable
{
    /// <summary>
    /// The test framework creates a new object for each case, so a case starts with a game of its
    /// own and sees no files of another.
    /// </summary>
    private readonly SmallGame _game = new();

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData("Puppets/a.moves.json", "{\"figure\":\n\"gone.svg\"}", 2, "no drawing \"gone.svg\"")]
    [InlineData("Animation/Role/a.moves.json", "{\"figure\":\n\"gone.svg\", \"moves\": {\"stand\": {}}}", 2, "no drawing \"gone.svg\"")]
    [InlineData("Data/Xlsx/ActorConfig.json", "[{\"id\": 1001, \"animRes\": \"newt\"},\n{\"id\": 1002, \"animRes\": \"gone\"}]", 2, "no \"Animation/Role/gone\"")]
    [InlineData("Data/Xlsx/ActorLink.json", "[{\"linkID\": 1, \"link\": [{\"actorID\": 1001},\n{\"actorID\": 1002}]}]", 2, "no ActorConfig with the id 1002")]
    [InlineData("Data/Xlsx/ActorSkill.json", "[{\"skill_id\": 1, \"actor_id\": 1001, \"cmdStr\": \"10001,10002\"},\n{\"skill_id\": 2, \"actor_id\": 1001, \"cmdStr\": \"10001,10003\"}]", 2, "10003 is never struck: \"hit\"")]
    [InlineData("Data/Xlsx/ActorSkill.json", "[{\"actor_id\": 1001, \"cmdStr\": \"10002\"}]", 1, "no action has the inputKey 10002")]
    [InlineData("Data/Xlsx/DungeonMonster.json", "[{\"dungeonID\": 1,\n\"stageID\": \"Gone\"}]", 2, "no \"Data/StageFile/Gone_XML\"")]
    [InlineData("Data/Xlsx/DungeonMonster.json", "[{\"monsterId\": [1001], \"level\": [1]},\n{\"dungeonID\": 2, \"monsterId\": [1001, 1001], \"level\": [1]}]", 2, "same number of values")]
    [InlineData("Data/Xlsx/DungeonMonster.json", "[{\"monsterId\": [1001,\n1002], \"level\": [1, 1]}]", 2, "no MonsterInfo with the monsterID 1002")]
    [InlineData("Data/Xlsx/DungeonMonster.json", "[{\"dungeonID\": 2,\n\"nextDungeonId\": 2}]", 2, "follow itself")]
    [InlineData("Data/Xlsx/DungeonReward.json", "[{\"dropDisplay\": [{\"type\": 7, \"id\": 102}, {\"type\": 11, \"id\": 101},\n{\"type\": 11, \"id\": 102}]}]", 2, "no ItemInfo with the id 102")]
    [InlineData("Data/Xlsx/ItemInfo.json", "[{\"type\": 7,\n\"icon\": \"Interface.icons/bread\"}]", 2, "no \"Furniture/icons/bread\"")]
    [InlineData("Data/Xlsx/ItemInfo.json", "[{\"icon\": \"Interface.icons/bread\"},\n{\"id\": 101, \"icon\": \"Interface.icons/gone\"}]", 2, "no picture \"icons/gone\" in Interface")]
    [InlineData("Data/Xlsx/ItemInfo.json", "[{\"id\": 101, \"icon\": \"icons/bread\"}]", 1, "should read atlas.picture")]
    [InlineData("Data/Xlsx/ItemInfo.json", "[{\"id\": 101, \"icon\": \"Interface.icons/bread\"},\n{\"id\": 102}]", 2, "no text \"items_102_name\"")]
    [InlineData("Data/Xlsx/MonsterInfo.json", "[{\"monsterID\": 1, \"actorID\": 1001},\n{\"monsterID\": 2, \"actorID\": 0},\n{\"monsterID\": 3, \"actorID\": 1002}]", 3, "no ActorConfig with the id 1002")]
    [InlineData("Data/Xlsx/NoTable.json", "[]", 1, "declares no NoTable")]
    [InlineData("Data/Xlsx/RefreshPrice.json", "[{\"type\": 1, \"cost\":\n{\"id\": 1,\n\"idd\": 2}}]", 3, "no field \"idd\"")]
    [InlineData("Data/Xlsx/SceneConfig.json", "[\n{\"sceneName\": \"A\"},\n{\"sceneNam\": \"B\"}]", 3, "no field \"sceneNam\"")]
    [InlineData("Data/Xlsx/SceneConfig.json", "[\n{\"sceneName\": \"A\",\n\"fixedFrameRate\": \"fast\"}]", 3, "fixedFrameRate")]
    [InlineData("Data/Xlsx/SceneConfig.json", "[{\"sceneName\": \"A\"},\n{\"sceneName\": \"A\"}]", 2, "two rows")]
    [InlineData("Data/Xlsx/SceneConfig.json", "[\n{\"sceneName\": }]", 2, "")]
    [InlineData("Data/Xlsx/SceneConfig.json", "{\"sceneName\": \"A\"}", 1, "list of rows")]
    [InlineData("Data/Xlsx/UIWindowConfig.json", "[\n{\"name\": \"Gone\"}]", 2, "no \"Window/Gone/Gone\"")]
    [InlineData("Data/Xlsx/UIWindowConfig.json", "[{\"music\": \"null\",\n\"openSE\": \"Sound/gone\"}]", 2, "no \"Audio/Sound/gone\"")]
    [InlineData("Data/LogicProto/mira.json", "{\"action\": [\n{\"name\": \"stand\"},\n{\"name\": \"walk\", \"sped\": 1}]}", 3, "no field \"sped\"")]
    [InlineData("Data/LogicProto/mira.json", "{\"action\": [\n{\"name\": \"a\", \"combo\": [{\"key\": 1, \"action\": \"b\"}]}]}", 2, "\"a\" leads to \"b\"")]
    [InlineData("Data/LogicProto/mira.json", "{\"action\": [{\"name\": \"a\",\n\"hitEffects\": [{\"name\": \"gone\"}]}]}", 2, "no \"Effect/Show/gone\"")]
    [InlineData("Data/LogicProto/additional/kite.json", "{\"action\": [{\"name\": \"a\"},\n{\"name\": \"a\"}]}", 2, "two actions")]
    [InlineData("Data/Localization/a.json", "{\"-\": {\"en\": \"a\"},\n\"中\": {\"en\": \"b\"}}", 2, "same hash")]
    [InlineData("Data/Localization/a.json", "{\"A\": {\"en\": \"a\", \"zh\": \"a\"},\n\"B\": {\"zh\": \"b\"}}", 2, "no text in \"en\"")]
    [InlineData("Data/Localization/a.json", "{\"A\": {\"en\": \"a\"},\n\"B\": {\"en\": \"{0} of {1}\", \"fr\": \"{0} sur {1\"}}", 2, "B has other placeholders in \"fr\" than in \"en\"")]
    [InlineData("Data/Localization/a.json", "{\"A\": {\"en\": \"a\",\n\"pt-BR\": \"b\"}}", 2, "\"pt-BR\" would be ignored")]
    [InlineData("Data/Localization/a.json", "{\"A\": {\"en\": \"a\"},\n\"B\": {\"eng\": \"b\", \"zh\": \"b\"}}", 2, "this text would be ignored")]
    [InlineData("UI/Glow.material", "# a remark\nshader: UI/None\n", 2, "no \"UI/None\"")]
    [InlineData("UI/Glow.material", "# a remark\nqueue: many\n", 2, "queue: many")]
    [InlineData("UI/Glow.glsl", "/* #pragma blend\n*/\n#pragma queue 3000 // late\n#pragma valeu _Glow 1\nvec4 paint() { return color; }", 4, "#pragma valeu _Glow 1\" isn't a valid line of a shader. There are: value, texture")]
    [InlineData("UI/Glow.glsl", "#pragma value _Glow much\nvec4 paint() { return color; }", 1, "like this: #pragma value _Glow 0.5")]
    [InlineData("UI/Glow.glsl", "#pragma pass Under\nvec4 paint() { return color; }\n#pragma pass Light\n// vec4 paint()", 3, "Light has no function")]
    [InlineData("UI/Town.template", "Town\n  [SpriteRenderer]\n    Sprite: UI/None\n", 3, "no \"UI/None\"")]
    [InlineData("Data/Lua/a.lua", "local a = 1\nreturn (", 2, "unexpected symbol")]
    [InlineData("Data/Lua/a.lua", "local a =\n \"a long sentence whose second quotation mark somebody has forgotten to write\nreturn a", 2, "unfinished string")]
    [InlineData("Data/Lua/a.lua", "--[[ CS.Gone\n]] local a = \"CS.Gone\" -- CS.Gone\nreturn CS.Gone", 3, "no class CS.Gone")]
    [InlineData("Data/Lua/a.lua", "local json = require \"quibbet\" -- require \"a/b\"\nlocal a = require(\"Fight/Hud/\" .. json), require(\"Town/gone\")", 2, "no script \"Town/gone\"")]
    [InlineData("Data/Lua/a.lua", "local a, b = \"Interface.icons/bread\", \"Interface.icons/\" .. 1\nreturn \"Interface.icons/gone\"", 2, "no picture \"icons/gone\" in Interface")]
    [InlineData("Data/Lua/a.lua", "local text = require \"Common/text\"\nreturn text \"Yes\" .. text(\"Gone_\" .. 1) .. text(text == \"Gone\" and 1),\ntext(\"Gone\", 1)", 3, "no text \"Gone\"")]
    [InlineData("UI/Broken.png", "no picture", 1, "no picture")]
    [InlineData("UI/Broken.svg", "<svg>\n<g</svg>", 2, "name")]
    [InlineData("UI/Sign.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"9\" height=\"9\">\n<text>Bread</text></svg>", 2, "words in a drawing")]
    [InlineData("UI/Photo.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"9\" height=\"9\">\n<image href=\"photo.png\"/></svg>", 2, "embed")]
    [InlineData("UI/Page.svg", "<html/>", 1, "no drawing")]
    [InlineData("UI/Photo.jpg", "", 1, ".png")]
    [InlineData("UI/Emoji.ttf", "CBDT", 1, "several colours")]
    [InlineData("Audio/Broken.ogg", "no sound", 1, "no sound")]
    [InlineData("Audio/volumes.txt", "# a remark\nBell 0.5", 2, "no sound Bell")]
    [InlineData("Audio/volumes.txt", "Bell 5", 1, "from 0 to 1")]
    [InlineData("Server/config.json", "{\n<<<<<<< HEAD\n}", 2, "'<' is an invalid start")]
    [InlineData("Server/mail.json", "{\"list\": [{\"id\": 7},\n{\"id\": 7}]}", 2, "another with the id 7")]
    [InlineData("Server/notifynew/gamegetnotice.json", "[{\"id\": 7},\n{\"id\": 7}]", 2, "another with the id 7")]
    [InlineData("Server/Shop/1/Goods.json", "{\"get\": [{\"position\": 1},\n{\"position\": 1}]}", 2, "another with the position 1")]
    [InlineData("Dependencies/Atlas/Loose.svg", "", 1, "folder")]
    [InlineData("Window/Bakery/Bakery.template", "Bakery", 1, "UIWindowConfig has no row")]
    [InlineData("Window/A.template", "A\n  [Panel]\n    deepth: 3", 3, "no \"deepth\"")]
    [InlineData("Window/A.template", "A\n  [TextureWidget]\n    width: 8\n    mainTexture: UI/Gone", 4, "no \"UI/Gone\"")]
    [InlineData("Window/A.template", "A\n  B < Window/A", 1, "begins as itself")]
    [InlineData("Window/A.template", "A\n  [Pannel]", 2, "Pannel")]
    [InlineData("Window/A.template", "A\n  [Panel]\n    depth: 3\n    depth: 4", 4, "\"depth\" is set twice")]
    [InlineData("Window/A.template", "A\n  [LuaInjector]\n    m_luaScriptPath: Window/Gone", 3, "no \"Data/Lua/Window/Gone\"")]
    [InlineData("Window/A.template", "A\n  [Localize]\n    key: Gone", 3, "no text \"Gone\"")]
    [InlineData("Window/A.template", "A\n  [SpriteWidget]\n    atlasPath: Quay\n    spriteName: icons/bread", 3, "no atlas \"Quay\"")]
    [InlineData("Window/A.template", "A\n  [SpriteWidget]\n    atlasPath: Interface\n    spriteName: icons/gone", 4, "no picture \"icons/gone\" in Interface")]
    [InlineData("Window/A.template", "A\n  [Label]\n    bitmapFontPath: Gone", 3, "no \"Dependencies/BMFont/Gone\"")]
    [InlineData("Window/A.template", "A\n  [Button]\n    soundName: gone", 3, "no \"Audio/Sound/gone\"")]
    [InlineData("UI/Logo.psd", "", 1, "*.psd")]
    [InlineData("Effect/A.template", "A\n  [CartoonClip]\n    m_BGM: gone", 3, "no \"Audio/Music/gone\"")]
    [InlineData("Data/Lua/Shop/Row/Left.lua", "", 1, "\"Data/Lua/Shop\" has the name of Shop.lua")]
    public void A_mistake_is_reported_with_its_file_and_line(string path, string content, int line, string message)
    {
        // The folder below Atlas names the atlas and the rest of the path the picture: this one is
        // "Interface.icons/bread". Cases use "gone" for a picture that the atlas lacks.
        _game.Write("Dependencies/Atlas/Interface/icons/bread.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"/>""");
        // Actor 1001 exists and 1002 does not, which the cases about links, skills and monsters
        // rely on. Its logicRes leads to wren.json below.
        _game.Write("Data/Xlsx/ActorConfig.json", """[{"id": 1001, "logicRes": "wren"}]""");
        // Makes the animRes "newt" valid although it has nothing in Animation/Role: a monster's
        // model is accepted too.
        _game.Write("Animation/Monster/newt/Model/newt_base.template", "newt_base");
        // Key 10001 starts "hit" and 10002 continues it. So the skill "10001,10002" passes,
        // "10001,10003" fails at its second key, and "10002" alone fails because a key of a combo
        // can't start an action.
        _game.Write("Data/LogicProto/wren.json", """{"action": [{"name": "hit", "inputKey": [10001], "combo": [{"key": 10002, "action": "hit"}]}]}""");
        // Item 101 has its name and description in texts.json. An item 102 added by a case has
        // neither row nor texts here.
        _game.Write("Data/Xlsx/ItemInfo.json", """[{"id": 101}]""");
        // The table is there but has no rows, so the window Bakery is one without a row.
        _game.Write("Data/Xlsx/UIWindowConfig.json", "[]");
        // Clashes with the folder Shop that the last case creates beside it.
        _game.Write("Data/Lua/Shop.lua", "");
        // Scripts in the cases require this one and call what it returns with the key of a text.
        // The packer looks such keys up, so "Yes" passes and "Gone" is reported.
        _game.Write("Data/Lua/Common/text.lua", "");
        _game.Write("Data/Localization/texts.json", """{"Yes": {"en": "Yes"}, "items_101_name": {"en": "Loaf"}, "items_101_about": {"en": "Fresh"}}""");
        _game.Write("Dependencies/Material/SpritePalette.material", "shader: Sprite");
        // Has to come last: a case for ActorConfig.json or ItemInfo.json replaces the correct
        // table written above.
        _game.Write(path, content);
        // Exactly one mistake also proves that the files around the faulty one are correct. If a
        // new file above had a mistake of its own, the cases would fail here.
        var mistake = Assert.Single(_game.Pack());
        // Both paths are made full, so that the slashes of the cases also match the separators of
        // Windows.
        Assert.Equal(Path.GetFullPath(path, _game.Sources), Path.GetFullPath(mistake.File));
        Assert.Equal(line, mistake.Line);
        Assert.Contains(message, mistake.Message, StringComparison.Ordinal);
    }

    [Fact]
    public void A_painting_beside_the_drawing_that_it_replaces_is_a_mistake()
    {
        _game.Write("Dependencies/Atlas/Interface/icons/bread.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"/>""");
        // Without their extensions both files are the picture icons/bread of Interface. The
        // painting itself is a valid PNG, so the clash is the one thing to report. It is written
        // as bytes, into a folder that has to exist by now: File.WriteAllBytes creates none.
        File.WriteAllBytes(Path.Combine(_game.Sources, "Dependencies/Atlas/Interface/icons/bread.png"), new Picture(4, 4).EncodePng());
        Assert.Contains("already", Assert.Single(_game.Pack()).Message, StringComparison.Ordinal);
    }

    [Fact]
    public void A_template_that_is_nested_too_deeply_is_a_mistake()
    {
        // Each line is indented by two spaces more than the one before, which hangs Link2 below
        // Link1 and so on. Link64 has 63 objects above it and is the last that is allowed.
        _game.Write("UI/Chain.template", string.Concat(Enumerable.Range(1, 99).Select(static line => $"{new string(' ', 2 * line - 2)}Link{line}\n")));
        // Links 66 to 99 lie deeper still, but one message for the chain is enough. The comparison
        // starts at the file name, as the folder before it differs from run to run.
        Assert.EndsWith("Chain.template(65): error : \"Link65\" lies below 64 other objects, 63 are allowed", Assert.Single(_game.Pack()).ToString(), StringComparison.Ordinal);
    }

    [Fact]
    public void All_mistakes_are_reported_at_once_each_in_the_file_that_has_it()
    {
        _game.Write("Widgets/Card.template", "Card\n  [TextureWidget]\n    mainTexture: UI/Gone\n  Title\n    [Localize]\n      key: Gone");
        // Bag and Shop take over the contents of Card, mistakes included. The list below names
        // those under Card alone, and for these two just the lines they add.
        _game.Write("Window/Bag.template", "Bag < Widgets/Card\n  Hint\n    [Localize]\n      key: Lost");
        _game.Write("Window/Shop.template", "Shop < Widgets/Card\n  [Pannel]");
        // Without the keys "Gone" and "Lost", which the templates ask for. This file is broken on
        // purpose further down.
        _game.Write("Data/Localization/a.json", """{"A": {"en": "a"}}""");
        _game.Write("Data/Lua/a.lua", "return (");
        _game.Write("UI/Logo.psd", "");
        _game.Write("UI/Glow.material", "queue: many");
        _game.Write("Audio/volumes.txt", "Bell 0.5\nDrum 0.5");
        // The order counts here: by path, then by line.
        Assert.Equal([
            "Audio/volumes.txt 1", "Audio/volumes.txt 2", "Data/Lua/a.lua 1", "UI/Glow.material 1", "UI/Logo.psd 1",
            "Widgets/Card.template 3", "Widgets/Card.template 6", "Window/Bag.template 4", "Window/Shop.template 2",
        ], Pack());

        // While a file with texts can't be read, no text is reported as missing: it may stand there.
        _game.Write("Data/Localization/a.json", "{");
        // The other faulty files are still in the folder, so the list isn't expected to be empty.
        // What matters is that this entry has left it.
        Assert.DoesNotContain("Window/Bag.template 4", Pack());
    }

    [Fact]
    public void Events_and_names_that_a_script_puts_together_are_no_mistakes()
    {
        // With an atlas called Fight, the event "Fight.won" below reads like a picture of it that
        // doesn't exist. As the argument of Broadcast it has to pass.
        _game.Write("Dependencies/Atlas/Fight/icons/bread.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"/>""");
        _game.Write("Data/Lua/Common/text.lua", "");
        _game.Write("Data/Lua/Event.lua", "CS.GameEvent.Instance:Broadcast \"Fight.won\"");
        // Neither "_title" nor "few" is the key of a text: one is joined to a variable, the other
        // picks an entry of a table. The packer can't know the final key and must not report the
        // pieces.
        _game.Write("Data/Lua/Titles.lua", "local text = require \"Common/text\"\nreturn function(key, names) return text(key .. \"_title\"), text(names[\"few\"]) end");
        Assert.Empty(_game.Pack());
    }

    [Fact]
    public void A_name_that_windows_can_not_store_is_a_mistake()
    {
        // Windows refuses to create these files, so there is nothing to test on it.
        if (OperatingSystem.IsWindows())
            return;
        // Forbidden names stand beside similar ones that are allowed: aux and auxiliary, Con and
        // Icon. Windows reserves aux and con for devices in upper and lower case and with an
        // extension too. A line break and a question mark are not allowed in its file names.
        foreach (var path in (string[])["Data/aux/a.txt", "Data/auxiliary/a.txt", "UI/Con.txt", "UI/Icon.txt", "UI/Two\nlines.txt", "UI/Why?.txt"])
            _game.Write(path, "");
        // The next build reads what this one has noted.
        Pack();
        // The second build has to find the same four again, including the name with a line break,
        // and still leave out Data/auxiliary and UI/Icon.txt.
        Assert.Equal(["Data/aux/a.txt 1", "UI/Con.txt 1", "UI/Two\nlines.txt 1", "UI/Why?.txt 1"], Pack());
    }

    [Fact]
    public void The_last_row_may_end_with_a_comma_like_all_others()
    {
        // Commas stand before a brace and before the closing bracket, the latter with a remark in
        // between.
        _game.Write("Data/Xlsx/ActorConfig.json", "[\n{\"id\": 1001, \"hookObject\": [],},\n{\"id\": 1002}, // the last\n]");
        // The text itself contains a comma before a bracket, right beside two commas that really
        // are the last of their lists.
        _game.Write("Data/Localization/a.json", "{\"A\": {\"en\": \"a,]\"},}");
        Assert.Empty(_game.Pack());
    }

    [Fact]
    public void English_stands_in_for_what_is_not_translated_yet()
    {
        _game.Write("Data/Localization/a.json", "{\"A\": {\"en\": \"a\", \"fr\": \"à\"},\n\"B\": {\"en\": \"b\"}}");
        // The test packs with a Game of its own because it needs the Warnings, while the Pack of
        // the small game hands back mistakes.
        var game = new Game(_game.Sources);
        // A missing translation is no mistake, so the game is packed all the same.
        Assert.Empty(game.Pack(_game.Output));
        var gap = Assert.Single(game.Warnings);
        Assert.Equal((2, "1 of 2 texts have no \"fr\" yet, first B: English stands in"), (gap.Line, gap.Message));
        // B is the last text, so the French file has to end with its English "b".
        Assert.EndsWith("b", File.ReadAllText(Path.Combine(_game.Output, "Patch/assetbundle/data/localization/localization_fr")), StringComparison.Ordinal);
    }

    /// <summary>Releases are packed from copies that their author never sees.</summary>
    [Fact]
    public void A_mistake_in_a_later_release_is_reported_in_the_authors_own_file()
    {
        _game.Write("a.lua", "");
        // The first release has to be packed before Releases.Write, which is given its output
        // folder.
        _game.Pack();
        var changes = Path.Combine(_game.Folder, "changes");
        Directory.CreateDirectory(Path.Combine(changes, "1"));
        // The folder 1 holds what release 1 changes. This file has the path of a.lua in the
        // sources and takes its place in that release.
        File.WriteAllText(Path.Combine(changes, "1/a.lua"), "return (");
        // The path has to be the one in the folder of changes, where the author can correct the
        // script.
        Assert.Equal(Path.Combine(changes, "1", "a.lua"), Assert.Single(Releases.Write(_game.Sources, _game.Output, changes, Path.Combine(_game.Folder, "patches"))).File);
    }

    /// <summary>
    /// The game is packed as soon as this is called, even if the result is ignored; just the
    /// shortening to text waits until somebody reads it. Paths are relative to the sources and use
    /// forward slashes, so the expected lists hold on each system.
    /// </summary>
    private IEnumerable<string> Pack() => _game.Pack().Select(mistake => $"{Path.GetRelativePath(_game.Sources, mistake.File).Replace('\\', '/')} {mistake.Line}");
}

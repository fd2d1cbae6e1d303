/*
 * Builds stage and scene files as text in memory, runs them through LoaderStage and LoaderScene,
 * and checks the objects, settings and warnings that come out. Part and Piece write single
 * elements, and Load and LoadScene wrap these into whole documents; two tests load a stage by its
 * name instead. The results are read from static members of LoaderStage and from the world, so the
 * loader has to be set up before a test and the settings that would last have to be put back after
 * it.
 */
using System.Numerics;
using System.Text;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Tests.Client.Stage;

/// <summary>Loads small stages and scenes that are made of pieces of the sample game.</summary>
public sealed class PlaceTests : GameTest
{
    /// <summary>
    /// A stage without ShadowR does not load, so tests that expect a stage pass these. The alpha of
    /// 89 is read back as 89 / 255.
    /// </summary>
    private const string Colors = """ShadowR="0" ShadowG="0" ShadowB="0" ShadowA="89" """;

    public PlaceTests()
    {
        Make<ResourceManager>();
        LoaderStage.InitLoader();
    }

    public override void Dispose()
    {
        base.Dispose();
        // The settings of shadows outlast every stage, so the next test would find these.
        (LoaderStage.g_StageInfo.mShadowColor, LoaderStage.g_StageInfo.mShadowAmbient) = (GameDefine.SHADOW_COLOR, true);
        // StageInfo.ClearInfo leaves the shadow type as it is, so clearing the stage would not
        // bring this value back.
        LoaderStage.g_StageInfo.mShadowType = Zvk.Client.Stage.Figures.ActorShadowType.AST_Shadow;
    }

    [Fact]
    public void A_stage_has_a_floor_walls_and_its_parts()
    {
        Load($"""StageRectX="-25" StageRectY="25" StageRectZ="-10" StageRectW="10" CameraOffPosY="2.8" {Colors}""",
            Part("Door", "StageDoor", """ID="1" LogicID="3" Type="1" """),
            Part("Door", "StageDoor", """ID="2" LogicID="4" Wave="2" """),
            Part("MonsterWave", "MonsterWave", """LogicID="2" MonsterID="7" Range="2.5" BornAnim="True" """),
            Part("Chest", "StageDoor", ""),
            Part("Static", "Barrel", ""),
            Part("Static", "StaticModel", """Path="Assets/AssetBundle/Scene/Main/Quay/Quay_Crate.object" Group="1" """));
        Frames(1);

        var info = LoaderStage.g_StageInfo;
        // Numbers that the file leaves out are read as 0: the camera offset has only its Y, and
        // the angle becomes 0 instead of the 56 that ClearInfo sets.
        Assert.Equal((1, new(0, 2.8f, 0), 0, 89 / 255f), (info.mStageID, info.mCameraOffPos, info.mCameraFov, info.mShadowColor.A));
        // StageRectX and StageRectY are the range of x, StageRectZ and StageRectW that of z. So
        // the floor is centred at 0, the left wall stands at x = −25 and the back wall at z = 10.
        AssertPose("Collider_Plane_Main", new(0, 0, 0), new(15, 1, 3));
        AssertPose("Collider_Wall_Left", new(-25, 7.5f, 0), new(1.5f, 1, 3));
        AssertPose("Collider_Wall_Back", new(0, 7.5f, 10), new(1.5f, 1, 7.5f));
        // There are walls at the edges, and there is a floor also where fallen actors wait.
        Assert.Equal(-25, Hit(new(-20, 3, 0), -Vector3.UnitX, LoaderScene.g_SceneWallMask)!.Value.X, 1e-3f);
        Assert.Equal(10, Hit(new(-20, 3, 0), Vector3.UnitZ, LoaderScene.g_SceneWallMask)!.Value.Z, 1e-3f);
        Assert.Equal(0, Hit(new(-105, 3, 0), -Vector3.UnitY, LoaderScene.g_SceneBaseMask)!.Value.Y, 1e-3f);

        var doors = LoaderStage.g_StagePartTable[STAGE_PART.Door].PartList.ConvertAll(static part => part.Get<StageDoor>()!);
        // LogicID becomes doorID. The first door, with Type 1, starts open and hides its sprite,
        // while the second is closed and shows it.
        Assert.Equal([(3, 1, true, false), (4, 2, false, true)], doors.Select(static door => (door.doorID, door.id, door.IsDoorOpen(), door.Owner.GetBelow<SpriteRenderer>()!.Enabled)));
        // The closed door has its collider switched off as well, so a closed door does not block
        // by itself at this point.
        Assert.All(doors, static door => Assert.False(door.Get<Collider>()!.Enabled));
        // Stage files give positions in hundredths: X 123 and Z −250 become 1.23 and −2.5.
        Assert.Equal((new Vector3(1.23f, 0, -2.5f), "StageDoor"), (doors[0].Transform.Position, doors[0].Name));
        var wave = LoaderStage.g_StagePartTable[STAGE_PART.MonsterWave].PartList[0].Get<StageMonsterWave>()!;
        Assert.Equal((2, 7, 0, 2.5f, true), (wave.waveNum, wave.monsterID, wave.count, wave.range, wave.bornAnim));
        // Single also proves that the barrel, whose asset is missing, has not been added to the
        // table.
        var crate = LoaderStage.g_StagePartTable[STAGE_PART.Static].PartList.Single().Get<StageStatic>()!;
        Assert.Equal(2, crate.mBaseModel!.GetAllBelow<MeshRenderer>().Count);
        // The order is that of loading: first the scene, then the parts as they stand in the file.
        // An unknown kind of part or a missing asset costs a warning, and the parts after it still
        // load.
        Assert.Equal(["No Scene: Nowhere", "StageChest", "Assets/AssetBundle/Logic/Scene/Barrel.object"], Warnings);
    }

    [Theory]
    [InlineData("""ShadowR="0" ShadowG="0" ShadowB="blue" ShadowA="0" """, "", "line 2: Stage ShadowB is \"blue\"")]
    [InlineData("", "", "line 2: Stage has no ShadowR")]
    [InlineData(Colors, """<StageDoor Name="a" Asset="b"/>""", "line 3: StageDoor has no Component")]
    [InlineData(Colors, "<StageDoor>", "line 4: ")]
    public void A_mistake_in_a_stage_file_is_reported_with_its_line(string attributes, string parts, string expected)
    {
        var mistake = Assert.Throws<PlaceFileException>(() => Load(attributes, parts));
        Assert.StartsWith(expected, mistake.Message, StringComparison.Ordinal);
        // A document type with an entity that points to a file is refused with the same exception,
        // and the entity is not filled in.
        Assert.Throws<PlaceFileException>(() => LoaderStage.LoadXMLFromData("""<!DOCTYPE Root [<!ENTITY a SYSTEM "file:///etc/hostname">]><Root>&a;</Root>"""u8.ToArray()));
    }

    [Fact]
    public void Loading_an_unknown_stage_changes_nothing()
    {
        LoaderStage.g_StageInfo.mStageID = 9;
        LoaderStage.LoadGameStage("");
        LoaderStage.LoadGameStage("Moon_1");
        // No stage has been loaded at this point, so this call must get by without one; an
        // exception here would fail the test.
        LoaderStage.SetColliderTransform(-1, 1, -1, 1);
        Assert.Equal(9, LoaderStage.g_StageInfo.mStageID);
        Assert.Equal("No Stage : Moon_1", Warnings.Last());
    }

    [Fact]
    public void A_scene_turns_as_a_whole_and_has_light_maps_only_for_the_meshes_it_lists()
    {
        var scene = LoadScene(90,
            Piece("Quay_Ground", "", "Floor", "Stools", "Pots"),
            Piece("Quay_Town", ""),
            Piece("Quay_Moon", ""));

        var ground = scene.Child("Quay_Ground")!;
        // The piece lies at x = 1, and a quarter turn of the scene about the upright axis takes it
        // to z = −1. Unlike stage parts, scene pieces have positions in whole units.
        AssertNear(new(0, 0, -1), ground.Transform.Position);
        // Each Render element asks for light map 0, so −1 marks a mesh that has been given none.
        Assert.Equal([0, -1, 0], ground.GetAllBelow<MeshRenderer>().Select(static mesh => mesh.LightMapIndex));
        Assert.Equal(new(2, 3, 0.5f, 0.25f), ground.Child("Floor")!.Get<MeshRenderer>()!.LightMapArea);
        // Quay_Town has one mesh but lists no Render, and both counts are logged. Quay_Moon has no
        // asset, so its path is logged.
        Assert.Equal(["renderList.Length = 1", "rendXMLList.Length = 0", "Assets/AssetBundle/Scene/Main/Quay/Quay_Moon.object"], Warnings.Skip(2));
        var lamp = scene.Child("Test_Light")!.Get<Light>()!;
        Assert.Equal((50, false, 0.5f), (lamp.Transform.Position.Y, lamp.Enabled, lamp.Intensity));
        var surroundings = Surroundings.Current!;
        // The fog mode is read even though the fog is disabled, and a green of 204 gives 204 / 255
        // = 0.8.
        Assert.Equal((FogMode.ExponentialSquared, 0.8f, 1, true), (surroundings.FogMode, surroundings.AmbientLight.G, surroundings.LightMaps.Length, surroundings.Sky is not null));

        World.Clear();
        Assert.Null(Surroundings.Current);
    }

    [Fact]
    public void Scenes_in_low_quality_have_fewer_objects()
    {
        LoaderStage.LoadGameStage("Quay_1");
        Frames(1);
        var full = Count();
        World.Clear();
        // Clearing the world takes its objects away, so the second load needs a new resource
        // manager.
        Make<ResourceManager>();
        LoaderScene.g_SceneLoadType = "Low";
        LoaderStage.LoadGameStage("Quay_1");
        Frames(1);

        // The lower bound matters: without it, a scene that failed to load would pass as one with
        // few objects.
        Assert.InRange(Count(), 1, full / 3);
        Assert.Equal("Pots", LoaderStage.g_RootFront!.Children.Single().Name);
        Assert.Empty(Logged);

        static int Count() => LoaderStage.g_RootScene!.GetAllBelow<Renderer>().Count;
    }

    [Fact]
    public void Edit_mode_shows_the_number_of_a_part_and_what_it_belongs_to()
    {
        GameGlobal.g_EditMode = true;
        Load(Colors,
            Part("Door", "StageDoor", """LogicID="5" Wave="2" """),
            Part("BlockTrigger", "BlockTrigger", """LogicID="5" """),
            Part("MonsterWave", "MonsterWave", """LogicID="2" Range="4" """));
        var door = LoaderStage.g_StagePartTable[STAGE_PART.Door].PartList[0];
        door.Transform.LocalPosition = new(2, 3, 1);
        Frames(2);

        // The name gets the LogicID in brackets, and the height of 3 is set back to 0 while x and
        // z stay as they were moved.
        Assert.Equal(("StageDoor,[5]", new(2, 0, 1)), (door.Name, door.Transform.LocalPosition));
        Assert.Equal(new(0.2f, 60, 1), door.Children.Single(static child => child.Name.StartsWith("HelpBox", StringComparison.Ordinal)).Transform.LocalScale);
        // One line for the trigger, which shares LogicID 5, and one for the monster wave, whose
        // LogicID 2 is the door's Wave.
        Assert.Equal(2, door.Child("HelpLines")!.GetAllBelow<LineRenderer>().Count);
        // A number of 0 counts as none, and the name follows the change within a frame.
        door.Get<StageDoor>()!.doorID = 0;
        Frames(1);
        Assert.Equal("StageDoor", door.Name);
    }

    /// <summary>Warnings of the loaders. The resource manager warns of missing files as well.</summary>
    private string[] Warnings => LoggedOf("Loader");

    /// <summary>
    /// The line breaks are part of the tests, since mistakes are reported by line. The scene
    /// Nowhere does not exist, so each load also logs one warning.
    /// </summary>
    private static void Load(string attributes, params string[] parts) => LoaderStage.LoadXMLFromData(Encoding.UTF8.GetBytes(
        $"<Root>\n<Stage Name=\"Test_1\" ID=\"1\" Scene=\"Nowhere\" {attributes}>\n{string.Join('\n', parts)}\n</Stage></Root>"));

    /// <summary>
    /// The kind names the element and so picks the table of parts, while the template names the
    /// asset and the object.
    /// </summary>
    private static string Part(string kind, string template, string script) => $"""
        <Stage{kind} Name="{template}" Asset="Assets/AssetBundle/Logic/Scene/{template}.object"><Component>
        <Position X="123" Y="0" Z="-250"/><Rotation X="0" Y="0" Z="0"/><Scale X="100" Y="100" Z="100"/><Script {script}/></Component></Stage{kind}>
        """;

    /// <summary>
    /// The scene arrives through the callback and is returned right after the call, so the loader
    /// has to call back before it returns.
    /// </summary>
    private static SceneObject LoadScene(float rotate, params string[] pieces)
    {
        SceneObject? scene = null;
        LoaderScene.LoadXMLFromData(Encoding.UTF8.GetBytes($"""
            <Root><Scene Name="Test" Rotate="{rotate}"><AmbientLight R="255" G="204" B="0" Intensity="1"/>
            <DirectionalLight RotX="0" RotY="0" RotZ="0" R="255" G="255" B="255" Intensity="0.5"/><SkyBox Name="Quay"/>
            <Fog FogEnable="false" FogMode="ExponentialSquared" FogDensity="1e-2" FogStart="0" FogEnd="1" FogR="0" FogG="0" FogB="0"/>
            <LightMap><Map Name="Quay_Lamps"/></LightMap><PathWay/>{string.Concat(pieces)}</Scene></Root>
            """), made => scene = made);
        return scene!;
    }

    private static string Piece(string name, string suffix, params string[] renders) => $"""
        <ScenePart Name="{name}" Asset="Assets/AssetBundle/Scene/Main/Quay/{name}{suffix}.object"><Transform><Position X="1" Y="0" Z="0"/>
        <Rotation X="0" Y="0" Z="0"/></Transform>{string.Concat(renders.Select(static render => $"<Render Name=\"{render}\" Index=\"0\" X=\"2\" Y=\"3\" Z=\"0.5\" W=\"0.25\"/>"))}</ScenePart>
        """;

    /// <summary>
    /// Ray takes a mask of layers, so the number of the layer is shifted into its bit. Null means
    /// that nothing was hit within 100 units.
    /// </summary>
    private static Vector3? Hit(Vector3 from, Vector3 way, int layer) => Space.Ray(from, way, 100, 1 << layer, out var hit) ? hit.Point : null;

    private static void AssertPose(string side, Vector3 position, Vector3 scale)
    {
        var pose = LoaderStage.g_RootCollider!.Child(side)!.Transform.LocalPose;
        AssertNear(position, pose.Position);
        AssertNear(scale, pose.Scale);
    }

    private static void AssertNear(Vector3 expected, Vector3 actual) => Assert.True(Vector3.Distance(expected, actual) < 1e-3f, $"{expected} is not {actual}");
}

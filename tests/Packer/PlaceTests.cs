/*
 * Packs a small game full of deliberate slips and compares the complete list of reported mistakes
 * with the expected one. The test first writes templates, then a scene and three stages that refer
 * to them, and at last calls Pack, which reads everything from the temporary folder. Each message
 * is tied to a line of the XML texts, so moving a line break in them changes the expected numbers.
 */
namespace Zvk.Tests.Packer;

public sealed class PlaceTests : IDisposable
{
    /// <summary>
    /// The test framework makes a new instance of the class for each test, so the folder is not
    /// shared; Dispose deletes it.
    /// </summary>
    private readonly SmallGame _game = new();

    public void Dispose() => _game.Dispose();

    /// <summary>The game would load such files all the same, but show less than the author wants and say so only in its log.</summary>
    [Fact]
    public void Wrong_names_and_numbers_in_stages_and_scenes_are_reported_with_their_lines()
    {
        // The stages below name these two templates as Assets/AssetBundle/….object. Without them
        // the list would also contain templates that aren't there.
        _game.Write("Logic/Scene/MonsterWave.template", "MonsterWave\n  [StageMonsterWave]");
        _game.Write("Logic/Scene/StaticModel.template", "StaticModel\n  [StageStatic]");
        // The renderers in order are Pier_Floor, Rail and Hidden. The scene lists only two Render
        // elements, and no mistake is expected for Hidden, because it is inactive.
        _game.Write("Scene/Main/Pier/Pier_Floor.template", "Pier_Floor\n  [MeshRenderer]\n  Rail\n    [MeshRenderer]\n  Hidden\n    active: no\n    [MeshRenderer]");
        _game.Write("Data/SceneFile/Pier_XML.xml", """
            <Root><Scene Name="Pier" Rotate="0"><AmbientLight R="255" G="255" B="255" Intensity="1"/>
            <DirectionalLight RotX="0" RotY="0" RotZ="0" R="0" G="0" B="0" Intensity="0"/><SkyBox Name="Noon"/>
            <Fog FogEnable="False" FogMode="Linear" FogDensity="0" FogStart="0" FogEnd="0" FogR="0" FogG="0" FogB="0"/>
            <LightMap><Map Name="Pier_Lamps"/></LightMap><PathWay Asset=""/>
            <ScenePart Name="Pier_Floor" Asset="Assets/AssetBundle/Scene/Main/Pier/Pier_Floor.object">
            <Transform><Position X="0" Y="0" Z="0"/><Rotation X="0" Y="0" Z="0"/></Transform>
            <Render Name="Pier_Floor" Index="1" X="1" Y="1" Z="0" W="0"/>
            <Render Name="Rial" Index="0" X="1" Y="1" Z="0" W="0"/></ScenePart>
            <ScenePart Name="Pier_Roof" Asset="Assets/AssetBundle/Scene/Main/Pier/Pier_Roof.object">
            <Transform><Position X="0" Y="0" Z="0"/><Rotation X="0" Y="0" Z="0"/></Transform></ScenePart></Scene></Root>
            """);
        _game.Write("Data/StageFile/Pier_1_XML.xml", """
            <Root><Stage Name="Pier_1" ID="1" Scene="Pier" CameraFow="40" ShadowR="0" ShadowG="0" ShadowB="0" ShadowA="0">
            <StageMonsterWave Name="a" Asset="Assets/AssetBundle/Logic/Scene/MonsterWave.object"><Component>
            <Position X="0" Y="0" Z="0"/><Rotation X="0" Y="0" Z="0"/><Scale X="0" Y="0" Z="0"/>
            <Script ID="1" Count="many"/></Component></StageMonsterWave>
            <StageMonsterWaves/></Stage></Root>
            """);
        _game.Write("Data/StageFile/Pier_2_XML.xml", """
            <Root><Stage Name="Pier_2" ID="2" Scene="Peer" ShadowR="0" ShadowG="0" ShadowB="0" ShadowA="0">
            <StageStatic Name="a" Asset="Assets/AssetBundle/Logic/Scene/StaticModel.object"><Component>
            <Position X="0" Y="0" Z="0"/><Rotation X="0" Y="0" Z="0"/><Scale X="0" Y="0" Z="0"/>
            <Script Path="Assets/AssetBundle/Scene/Barrel.object"/></Component></StageStatic></Stage></Root>
            """);
        // Scene and the shadow colours are absent here, yet only the ID is expected to be
        // reported.
        _game.Write("Data/StageFile/Pier_3_XML.xml", """<Root><Stage Name="Pier_3" ID="three"/></Root>""");

        Assert.Equal([
            "Pier_XML 1: Scene names a sky \"Scene/Skybox/Noon\" that isn't there",
            "Pier_XML 4: Map is \"Pier_Lamps\", which isn't there",
            "Pier_XML 7: Render has an Index beyond the last light map",
            "Pier_XML 8: Render is \"Rial\" where the template has Rail",
            "Pier_XML 9: ScenePart names a template \"Assets/AssetBundle/Scene/Main/Pier/Pier_Roof.object\" that isn't there",
            "Pier_1_XML 1: Stage has the unknown attribute CameraFow",
            "Pier_1_XML 4: Script Count is \"many\"",
            "Pier_1_XML 5: StageMonsterWaves is unknown here",
            "Pier_2_XML 1: Stage names a Scene \"Peer\" that isn't there",
            "Pier_2_XML 4: Script names a template \"Assets/AssetBundle/Scene/Barrel.object\" that isn't there",
            "Pier_3_XML 1: Stage ID is \"three\"",
        ], _game.Pack().Select(static mistake => $"{Path.GetFileNameWithoutExtension(mistake.File)} {mistake.Line}: {mistake.Message}"));
    }
}

/*
 * Turns the part elements of a stage file into objects on the stage, and poses back into elements.
 * InitLoader has to run first, because it fills the table that the rest looks kinds up in. From
 * there Place takes each element through GetPartObject, which makes the object from its template,
 * hangs it below the RootObj of its kind, records it in PartList and passes on its settings. The
 * kind's OnRead then gives those settings to the component on the object. ClearStagePart empties
 * this shared state again.
 */
using System.Numerics;
using System.Xml.Linq;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Editors;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

// The parts on a stage, such as doors and models.
public static partial class LoaderStage
{
    /// <summary>Files store places, angles and sizes in hundredths.</summary>
    private const float Hundredths = 100;

    /// <summary>All kinds of parts, with those that no file can contain.</summary>
    public static readonly SortedDictionary<STAGE_PART, StagePartData> g_StagePartTable = [];

    public static void InitLoader()
    {
        // Each kind gets an entry before any is declared, since Declare and PartsOf index the
        // table directly and a missing key would throw. Calling this again replaces the entries,
        // and with them their roots and part lists.
        foreach (var kind in Enum.GetValues<STAGE_PART>())
            g_StagePartTable[kind] = new();
        Declare(STAGE_PART.Door, "通道门", "StageDoor", OnDelegateReadDoor, EditStage.OnDelegateWriteDoor);
        Declare(STAGE_PART.BlockTrigger, "通道触发器", "BlockTrigger", OnDelegateReadBlockTrigger, EditStage.OnDelegateWriteBlockTrigger);
        Declare(STAGE_PART.MonsterWave, "一波怪物", "MonsterWave", OnDelegateReadMonsterWave, EditStage.OnDelegateWriteMonsterWave);
        Declare(STAGE_PART.DestoryObject, "可破坏物", "DestoryObject", OnDelegateReadDestoryObject, EditStage.OnDelegateWriteDestoryObject);
        Declare(STAGE_PART.Static, "静态物体", "StaticModel", OnDelegateReadStatic, EditStage.OnDelegateWriteStatic);
        Declare(STAGE_PART.UnReachArea, "不可达区域", "UnReachArea", OnDelegateReadUnReachArea, EditStage.OnDelegateWriteUnReachArea);
    }

    /// <summary>Makes the part of an element of a stage file; null when its template is missing.</summary>
    /// <param name="script">The settings of its kind.</param>
    public static SceneObject? GetPartObject(XElement element, StagePartData partData, out XElement? script) =>
        GetPartObject(new PlaceElement(element), partData, out script);

    public static void OnDelegateReadDoor(Transform part, XElement script) => Read<StageDoor>(part, script);
    public static void OnDelegateReadBlockTrigger(Transform part, XElement script) => Read<StageBlockTrigger>(part, script);
    public static void OnDelegateReadMonsterWave(Transform part, XElement script) => Read<StageMonsterWave>(part, script);
    public static void OnDelegateReadDestoryObject(Transform part, XElement script) => Read<StageDestroyObject>(part, script);
    public static void OnDelegateReadStatic(Transform part, XElement script) => Read<StageStatic>(part, script);
    public static void OnDelegateReadUnReachArea(Transform part, XElement script) => Read<StageUnReachArea>(part, script);

    public static void ClearStagePart(bool destroy)
    {
        foreach (var parts in g_StagePartTable.Values)
        {
            // Destroying the parts keeps the root for the next ones. Otherwise only the references
            // are dropped: no object is destroyed here, and PartsOf finds nothing until RootObj is
            // set again.
            if (destroy)
                parts.PartList.ForEach(static part => part.Destroy());
            else
                parts.RootObj = null;
            parts.PartList.Clear();
        }
    }

    /// <summary>The parts of a kind that stand on the stage now.</summary>
    internal static IEnumerable<T> PartsOf<T>(STAGE_PART kind) where T : StagePartBase =>
        g_StagePartTable[kind].RootObj?.Children.Select(static part => part.Get<T>()).OfType<T>() ?? [];

    /// <summary>
    /// Fills an entry that must already be in the table. The template name is completed to a path,
    /// so "StageDoor" becomes "Logic/Scene/StageDoor" before StoredPath converts it.
    /// </summary>
    private static void Declare(STAGE_PART kind, string title, string template, StagePartData.OnReadXMLDelegate read, StagePartData.OnWriteXMLDelegate write)
    {
        var parts = g_StagePartTable[kind];
        (parts.EditTitle, parts.AssetPath, parts.OnRead, parts.OnWrite) = (title, StoredPath.Of($"Logic/Scene/{template}"), read, write);
    }

    private static void Place(IEnumerable<PlaceElement> elements, StagePartData parts)
    {
        // One bad element doesn't stop the others: a kind without a reader is skipped with a
        // warning, and so is a part whose template is missing. The script is set whenever a part
        // is returned.
        foreach (var element in elements)
        {
            if (parts.OnRead is null)
                GameDebug.LogWarning(Tag, element.Source.Name);
            else if (GetPartObject(element.Source, parts, out var script) is { } part)
                parts.OnRead(part.Transform, script!);
        }
    }

    private static SceneObject? GetPartObject(PlaceElement element, StagePartData partData, out XElement? script)
    {
        script = null;
        // All of this is read before the object is made, so a failure here leaves no object
        // behind.
        var (name, asset, pose) = (element.Text("Name"), element.Text("Asset"), PoseOf(element));
        if (LoaderScene.GetSceneTemplate(asset, pose.Position, pose.Rotation, suffix: "") is not { } part)
        {
            GameDebug.LogWarning(Tag, asset);
            return null;
        }
        part.Name = name;
        part.SetParent(partData.RootObj);
        // Set after the parent, so that the scale from the file is the final one relative to the
        // root.
        part.Transform.LocalScale = pose.Scale;
        // Recorded before the settings are read: if reading them throws, ClearStagePart can still
        // destroy the part.
        partData.PartList.Add(part);
        var settings = SettingsOf(element);
        // These numbers are read before Place calls OnRead. A template without a StagePartBase
        // still becomes a part.
        part.Get<StagePartBase>()?.ReadNumbers(settings);
        script = settings.Source;
        return part;
    }

    public static PlaceElement SettingsOf(PlaceElement part) => part.Child("Component").Child("Script");

    /// <summary>Where a part stands, which way it is turned, and how large it is.</summary>
    public static Pose PoseOf(PlaceElement part)
    {
        var component = part.Child("Component");
        var (position, angles, scale) = (component.Child("Position").Vector(), component.Child("Rotation").Vector(), component.Child("Scale").Vector());
        // A stored X of 1250 becomes 12.5 units, an angle of 9000 becomes 90 degrees, and a scale
        // of 100 becomes 1.
        return new(position / Hundredths, Angles.FromEuler(angles / Hundredths), scale / Hundredths);
    }

    /// <summary>Writes what <see cref="PoseOf"/> reads, into a part without a place.</summary>
    public static PlaceElement PutPose(PlaceElement part, Pose pose)
    {
        // Returned to the caller, because SettingsOf looks for the "Script" element inside this
        // one.
        var component = part.Add("Component");
        Put("Position", pose.Position * Hundredths, isAngle: false);
        Put("Rotation", Angles.ToEuler(pose.Rotation) * Hundredths, isAngle: true);
        Put("Scale", pose.Scale * Hundredths, isAngle: false);
        return component;

        // An angle just below a whole turn becomes 0.
        void Put(string name, Vector3 hundredths, bool isAngle) =>
            component.Add(name).Put("X", Whole(hundredths.X, isAngle)).Put("Y", Whole(hundredths.Y, isAngle)).Put("Z", Whole(hundredths.Z, isAngle));

        // Only angles wrap: 36000 hundredths are 360 degrees and become 0, while -9000 stays
        // -9000. A position of 400 units is stored as 40000, and wrapping would turn it into 4000.
        static int Whole(float value, bool isAngle) => isAngle ? PlaceElement.Cut(value) % 36000 : PlaceElement.Cut(value);
    }

    /// <summary>
    /// The type has to match the component on the kind's template. If the object has no such
    /// component, the settings are silently ignored.
    /// </summary>
    private static void Read<T>(Transform part, XElement script) where T : StagePartBase => part.Owner.Get<T>()?.Read(new(script));
}

using System.Numerics;
using System.Xml.Linq;
using Zvk.Client.Stage.Figures;

namespace Zvk.Client.Stage.Places;

/// <summary>
/// Reads and writes stage files, for the game and the packer alike. Each value is read when it is asked for, so a mistake only shows when
/// loading gets there.
/// </summary>
public sealed class StageFile(XDocument document, PlaceCheck? check = null)
{
    public const string Folder = "Data/StageFile/";

    /// <summary>The suffix of the names of stage and scene files.</summary>
    public const string Suffix = "_XML";

    public PlaceElement Source { get; } = PlaceElement.Open(document, "Stage", check);

    public string Name => Source.Text("Name");
    public int Id => Source.Value<int>("ID");

    /// <summary>The scene with the scenery of the stage.</summary>
    public string Scene => Source.Text("Scene");
    public Vector4 Rect => LooseVector4("StageRect");

    public IEnumerable<PlaceElement> PartsOf(STAGE_PART kind) => Source.Children($"Stage{kind}");

    /// <summary>Copies the settings of the stage as a whole, except for its edges.</summary>
    public void CopyTo(StageInfo info)
    {
        info.mBornPoint = LooseVector3("BornPoint");
        info.mBornDir = LooseVector2("BornDir");
        info.mCameraRange = LooseVector2("CameraRange");
        info.mCameraOffPos = LooseVector3("CameraOffPos");
        info.mCameraFov = Source.Loose<float>("CameraFov");
        info.mShadowType = (ActorShadowType)Source.Loose<int>("ShadowType");
        info.mShadowColor = Source.Color("ShadowR", "ShadowG", "ShadowB") with { A = Source.Value<int>("ShadowA") / 255f };
        info.mShadowAmbient = Source.Loose<bool>("ShadowAmbient");
        info.mShadowLightDir = LooseVector4("ShadowLightDir");
        info.mStartStory = Source.Loose<int>("StartStroy");
        info.mEndStory = Source.Loose<int>("EndStory");
        info.mStageTime = Source.Loose<int>("StageTime");
    }

    /// <summary>Makes a new file with these values. The caller adds the parts.</summary>
    public static PlaceElement Write(string name, int id, string scene, StageInfo info) => PlaceElement.New("Stage")
        .Put("Name", name)
        .Put("ID", id)
        .Put("Scene", scene)
        .Put("StageRect", info.mStageRect)
        .Put("BornPoint", info.mBornPoint)
        .Put("BornDir", info.mBornDir)
        .Put("CameraRange", info.mCameraRange)
        .Put("CameraOffPos", info.mCameraOffPos)
        .Put("CameraFov", info.mCameraFov)
        .Put("ShadowType", (int)info.mShadowType)
        .Put("Shadow", info.mShadowColor)
        .Put("ShadowA", PlaceElement.Cut(info.mShadowColor.A * 255))
        .Put("ShadowAmbient", info.mShadowAmbient)
        .Put("ShadowLightDir", info.mShadowLightDir)
        .Put("StartStroy", info.mStartStory)
        .Put("EndStory", info.mEndStory)
        .Put("StageTime", info.mStageTime);

    private Vector2 LooseVector2(string name) => new(Source.Loose<float>(name + "X"), Source.Loose<float>(name + "Y"));

    private Vector3 LooseVector3(string name) => new(LooseVector2(name), Source.Loose<float>(name + "Z"));

    private Vector4 LooseVector4(string name) => new(LooseVector3(name), Source.Loose<float>(name + "W"));
}

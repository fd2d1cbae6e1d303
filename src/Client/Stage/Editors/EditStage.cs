using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// The editor for stages: their edges, their camera and the parts on them, shown as in a fight. Saving writes all of it to the stage's
/// file.
/// </summary>
public sealed partial class EditStage : SourceEditor
{
    private const float EdgeWidth = 200, EdgeHeight = 60;

    /// <summary>The scene with the scenery of the stage, from the stage's file. A new stage takes the start of its own name.</summary>
    public string sceneName = "";

    // What the file says of the stage as a whole; see StageInfo.
    public Vector4 stageRect;
    public Vector3 bornPoint;
    public Vector2 bornDir;
    public Vector2 cameraRange;
    public Vector3 cameraOffPos;
    public float cameraFov;
    public ActorShadowType shadowType;
    public Color shadowColor;
    public bool shadowAmbient;
    public Vector4 shadowLightDir;
    public int startStory;
    public int endStory;
    public int stageTime;

    /// <summary>How far the scenery is raised above its ground while it is edited, in units.</summary>
    public float sceneOff;

    private readonly Transform?[] _edges = new Transform?[4];
    private Camera? _camera;
    private HelpLines? _help;
    private (Vector3 Off, float Fov, float SceneOff)? _shownCamera;

    public Transform? mainCam => _camera?.Transform;
    public string stageName => Edited;

    /// <summary>The part of the stage's name after the first "_". The stage can only be saved when that is a number.</summary>
    public string stageID => stageName.Split('_', 2) is [_, var id] ? id : "";

    /// <summary>The stage couldn't be opened, or has no scene or no root: the editor does nothing.</summary>
    private bool IsIdle => sceneName == "" || _help is null || !LoaderStage.g_RootStage.IsAlive();

    protected override void OnStart()
    {
        _camera = GameLogic.CreateGameCamera()?.Get<Camera>();
        if (!stageName.Contains('_'))
            GameDebug.LogWarning(Tag, "---场景名错误---");
        if (!Open())
            return;
        if (sceneName == "")
        {
            GameDebug.LogWarning(Tag, "---请填写场景名---");
            return;
        }
        // An author must know this before the work, not after it.
        CanSave(out _);
        TakeInfo(LoaderStage.g_StageInfo);
        LoaderStage.g_RootCollider?.SetParent(Owner);
        Straighten();
        CreateTestActor();
        for (var i = 0; i < _edges.Length; i++)
        {
            _edges[i] = GameLogic.CreateHelpBox();
            _edges[i]?.Owner.SetParent(Owner);
            _edges[i]?.LocalScale = i < 2 ? new(EdgeWidth, 1, 1) : new(1, EdgeHeight, 1);
        }
        _help = new SceneObject("HelpLines", Owner).Add<HelpLines>();
    }

    protected override void OnFrame()
    {
        if (IsIdle)
            return;
        var delta = GameTime.deltaTime;
        MoveCamera(delta);
        UpdateTestActor(delta);
        ShowCamera();
        ShowBornPoint();
        LoaderStage.SetColliderTransform(stageRect.X, stageRect.Y, stageRect.Z, stageRect.W);
        _edges[0]?.Position = new(0, 0.5f, stageRect.W);
        _edges[1]?.Position = new(0, -0.25f, stageRect.Z);
        _edges[2]?.Position = new(stageRect.X, 0, 0);
        _edges[3]?.Position = new(stageRect.Y, 0, 0);
        FixEditObjectPosition();
        MoveByHand();
    }

    /// <summary>Puts the roots of all parts back to the origin, so that their parts stay at the places that the file names.</summary>
    public void FixEditObjectPosition()
    {
        Place(Owner, null);
        Place(LoaderStage.g_RootStage, null);
        foreach (var (kind, parts) in LoaderStage.g_StagePartTable)
        {
            // A root comes back after its author has deleted it together with its parts.
            parts.RootObj = parts.RootObj.Alive() ?? new SceneObject($"Root_{kind}");
            Place(parts.RootObj, LoaderStage.g_RootStage);
        }
        LoaderStage.g_StagePartTable[STAGE_PART.Static].RootObj?.Transform.LocalPosition = new(0, sceneOff, 0);

        static void Place(SceneObject? obj, SceneObject? parent)
        {
            obj?.SetParent(parent);
            obj?.Transform.LocalPose = Pose.Origin;
        }
    }

    /// <summary>
    /// Puts the roots back to the origin while the parts stay where they are. A loaded stage is turned with its scene, but its file has
    /// places in the world.
    /// </summary>
    private void Straighten()
    {
        var poses = LoaderStage.g_StagePartTable.Values.SelectMany(static parts => parts.PartList)
            .Select(static part => (part.Transform, part.Transform.WorldPose)).ToList();
        FixEditObjectPosition();
        foreach (var (part, pose) in poses)
            part.LocalPose = pose;
    }

    private void MoveCamera(float delta)
    {
        var direction = (Keyboard.IsDown(Key.Right) ? 1 : 0) - (Keyboard.IsDown(Key.Left) ? 1 : 0);
        mainCam?.Position += mainCam.Right * (direction * Speed * delta);
    }

    private void ShowCamera()
    {
        if (_camera is null || _shownCamera == (cameraOffPos, cameraFov, sceneOff))
            return;
        _shownCamera = (cameraOffPos, cameraFov, sceneOff);
        GameLogic.ConfigGameCame(_camera, cameraOffPos, cameraFov);
        foreach (var deep in GameLogic.DeepCameras(_camera))
            deep.Transform.Position += new Vector3(0, sceneOff, 0);
        LoaderStage.g_RootScene?.Transform.Position = new(0, sceneOff, 0);
    }

    private void ShowBornPoint()
    {
        bornPoint.Y = 0;
        PlaceTestActor();
        _help!.Begin();
        _help.Color = new(0, 1, 0);
        _help.Ball(bornPoint, 1);
        _help.Line(bornPoint, bornPoint + new Vector3(bornDir.X, 0.1f, bornDir.Y));
        _help.End();
    }
}

using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Objects;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Platform;

namespace Zvk.Client.Stage.Editors;

// The parts on the stage: buttons that add one of a kind, and moving parts with the mouse.
public sealed partial class EditStage
{
    private const int RowsOfKinds = 6;

    /// <summary>How near to a part the mouse has to be to take hold of it, as a share of the picture's height.</summary>
    private const float Grip = 0.08f;
    private const float HeightOfGrip = 0.5f;

    /// <summary>The model of new static parts, until their author chooses another one.</summary>
    public string firstModel = "";

    private Transform? _held;
    private Vector3 _holdOffset;

    protected override void DrawPanel()
    {
        Gui.Box(0, 0, 12.5f, 8, "关卡名: " + stageName);
        if (Gui.Button(12.5f, 0, 12.5f, 8, "保存关卡"))
            Export(ExportXML);
        if (IsIdle)
            return;
        foreach (var (kind, parts) in LoaderStage.g_StagePartTable)
        {
            var index = (int)kind;
            if (parts.EditTitle != "" && Gui.Button(11 * (index / RowsOfKinds), 10 + 8 * (index % RowsOfKinds), 10, 7, parts.EditTitle))
                AddPart(parts);
        }
    }

    /// <summary>Puts a new part in the middle of what the camera sees.</summary>
    private void AddPart(StagePartData parts)
    {
        if (!parts.RootObj.IsAlive() || LoaderScene.GetSceneTemplate(parts.AssetPath, Vector3.Zero, Quaternion.Identity, suffix: "") is not { } part)
            return;
        part.SetParent(parts.RootObj);
        GameUtility.ChangeObjectLayer(part, LoaderScene.g_SceneObjMask);
        parts.PartList.Add(part);
        var depth = (stageRect.Z + stageRect.W) / 2;
        // At depth 0, or at the far edge if that is nearer.
        if (IsDeep(part))
            depth = Math.Min(stageRect.W, 0);
        if (part.Get<StageStatic>() is { } model)
            model.assetResPath = firstModel == "" ? "" : StoredPath.Of(firstModel);
        part.Transform.LocalPosition = new(mainCam?.Position.X ?? 0, 0, depth);
        Get<Inspector>()?.Choose(part);
    }

    private void MoveByHand()
    {
        if (!Mouse.IsDown())
            _held = null;
        if (Mouse.WasPressed())
            Grab();
        if (_held.Alive() is { } held && GroundAt(held, Mouse.Position) is { } ground)
            held.Position = ground + _holdOffset;
    }

    /// <summary>Takes hold of the part that is nearest to the mouse, or of the selected one if that is near enough.</summary>
    private void Grab()
    {
        var near = LoaderStage.g_StagePartTable.Values.SelectMany(static parts => parts.RootObj?.Children ?? [])
            .Select(static part => part.Transform).Where(part => DistanceToMouse(part) < Grip * Screen.Height).ToList();
        _held = near.Find(part => part.Owner == Get<Inspector>()?.Chosen) ?? near.MinBy(DistanceToMouse);
        if (_held is null || GroundAt(_held, Mouse.Position) is not { } ground)
            return;
        _holdOffset = _held.Position - ground;
        Get<Inspector>()?.Choose(_held.Owner);
    }

    private float DistanceToMouse(Transform part)
    {
        if (CameraFor(part) is not { } camera)
            return float.MaxValue;
        var seen = camera.WorldToScreen(part.Position + new Vector3(0, HeightOfGrip, 0));
        return seen.Z < camera.Near ? float.MaxValue : Vector2.Distance(new(seen.X, seen.Y), Mouse.Position);
    }

    /// <summary>The point of the ground under a pixel; null above the horizon.</summary>
    private Vector3? GroundAt(Transform part, Vector2 pixel)
    {
        if (CameraFor(part)?.ScreenToRay(pixel) is not { } ray || ray.Direction.Y > -0.01f)
            return null;
        var height = part.Parent?.Position.Y ?? 0;
        return ray.PointAt((height - ray.Origin.Y) / ray.Direction.Y);
    }

    /// <summary>Whether a part has a picture, which the game shows with the scenery: it grows as it comes nearer.</summary>
    private static bool IsDeep(SceneObject part) => part.Get<StageStatic>() is not null || part.Get<StageDoor>() is not null;

    /// <summary>The camera that shows a part: a deep one for models and doors, the flat one for everything else.</summary>
    private Camera? CameraFor(Transform part) =>
        _camera is not null && IsDeep(part.Owner) && GameLogic.DeepCameras(_camera) is [var deep, ..] ? deep : _camera;
}

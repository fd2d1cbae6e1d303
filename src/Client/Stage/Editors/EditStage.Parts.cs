using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Platform;

namespace Zvk.Client.Stage.Editors;

// What stands on the stage: a button for each kind, and a mouse that pushes parts about.
public sealed partial class EditStage
{
    private const int RowsOfKinds = 6;

    /// <summary>How near to a part the mouse takes hold of it, as a share of the picture's height.</summary>
    private const float Grip = 0.08f;
    private const float HeightOfGrip = 0.5f;

    /// <summary>What a new static part looks like until its author chooses another model.</summary>
    public string firstModel = "";

    private Transform? _held;
    private Vector3 _heldBy;

    protected override void DrawPanel()
    {
        Gui.Box(0, 0, 12.5f, 8, "关卡名: " + stageName);
        if (Gui.Button(12.5f, 0, 12.5f, 8, "保存关卡"))
            Export(ExportXML);
        if (IsIdle)
            return;
        foreach (var (kind, parts) in LoaderStage.g_StagePartTable)
        {
            var place = (int)kind;
            if (parts.EditTitle != "" && Gui.Button(11 * (place / RowsOfKinds), 10 + 8 * (place % RowsOfKinds), 10, 7, parts.EditTitle))
                AddPart(parts);
        }
    }

    /// <summary>Puts a new part in the middle of what the camera sees.</summary>
    private void AddPart(StagePartData parts)
    {
        if (!parts.RootObj.IsAlive() || LoaderScene.GetSceneTemplate(parts.AssetPath, Vector3.Zero, Quaternion.Identity, suffix: "") is not { } part)
            return;
        part.SetParent(parts.RootObj);
        part.Layer = LoaderScene.g_SceneObjMask;
        parts.PartList.Add(part);
        var depth = (stageRect.Z + stageRect.W) / 2;
        if (part.Get<StageStatic>() is { } model)
        {
            model.assetResPath = firstModel == "" ? "" : StoredPath.Of(firstModel);
            // Right behind the fighters, and never behind the scene.
            depth = Math.Min(stageRect.W, 0);
        }
        part.Transform.LocalPosition = new(mainCam?.Position.X ?? 0, 0, depth);
        Get<Inspector>()?.Choose(part);
    }

    private void MoveByHand()
    {
        if (!Mouse.IsDown())
            _held = null;
        if (Mouse.WasPressed())
            Take();
        if (_held.Alive() is { } held && GroundAt(held, Mouse.Position) is { } ground)
            held.Position = ground + _heldBy;
    }

    /// <summary>The nearest one; where several lie over each other, the one that is chosen.</summary>
    private void Take()
    {
        var near = LoaderStage.g_StagePartTable.Values.SelectMany(static parts => parts.RootObj?.Children ?? [])
            .Select(static part => part.Transform).Where(part => DistanceToMouse(part) < Grip * Screen.Height).ToList();
        _held = near.Find(part => part.Owner == Get<Inspector>()?.Chosen) ?? near.MinBy(DistanceToMouse);
        if (_held is null || GroundAt(_held, Mouse.Position) is not { } ground)
            return;
        _heldBy = _held.Position - ground;
        Get<Inspector>()?.Choose(_held.Owner);
    }

    private float DistanceToMouse(Transform part)
    {
        if (EyeFor(part) is not { } eye)
            return float.MaxValue;
        var seen = eye.WorldToScreen(part.Position + new Vector3(0, HeightOfGrip, 0));
        return seen.Z < eye.Near ? float.MaxValue : Vector2.Distance(new(seen.X, seen.Y), Mouse.Position);
    }

    /// <summary>The point of the ground under a pixel; null above the horizon.</summary>
    private Vector3? GroundAt(Transform part, Vector2 pixel)
    {
        if (EyeFor(part)?.ScreenToRay(pixel) is not { } ray || ray.Direction.Y > -0.01f)
            return null;
        var height = part.Parent?.Position.Y ?? 0;
        return ray.PointAt((height - ray.Origin.Y) / ray.Direction.Y);
    }

    /// <summary>Models are seen in depth, all else lies as flat as the fighters.</summary>
    private Camera? EyeFor(Transform part) =>
        _camera is not null && part.Owner.Get<StageStatic>() is not null && GameLogic.DeepCameras(_camera) is [var deep, ..] ? deep : _camera;
}

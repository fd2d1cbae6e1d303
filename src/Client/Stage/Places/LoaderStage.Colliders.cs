using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Stage.Places;

// The invisible floor of a stage, and the invisible walls around it.
public static partial class LoaderStage
{
    /// <summary>
    /// The scale of floor and walls for each unit of the stage. At a scale of 1 they are 10 units long, and they have to reach beyond the
    /// edges of the stage.
    /// </summary>
    private const float Reach = 1.5f / 10;
    private const float WallHeight = 1.5f;
    private const float WallMiddle = 7.5f;

    public static void CreateColliderBase()
    {
        g_RootCollider = LoaderScene.Make("Logic/Scene/ColliderBase", Vector3.Zero, Quaternion.Identity);
        SetColliderLayer(g_RootCollider);
    }

    /// <summary>Fits floor and walls to the edges of a stage. Without them nothing happens.</summary>
    public static void SetColliderTransform(float left, float right, float near, float far)
    {
        var wide = MathF.Abs(right - left) * Reach;
        var deep = MathF.Abs(far - near) * Reach;
        var middle = new Vector3((left + right) / 2, WallMiddle, (near + far) / 2);
        Fit("Collider_Plane_Main", middle with { Y = 0 }, new(wide * 2, 1, deep));
        Fit("Collider_Wall_Left", middle with { X = left }, new(WallHeight, 1, deep));
        Fit("Collider_Wall_Right", middle with { X = right }, new(WallHeight, 1, deep));
        Fit("Collider_Wall_Forward", middle with { Z = near }, new(WallHeight, 1, wide));
        Fit("Collider_Wall_Back", middle with { Z = far }, new(WallHeight, 1, wide));
    }

    /// <summary>Puts colliders on the layer of walls, if their names say so, or else on the layer of the floor.</summary>
    public static void SetColliderLayer(SceneObject? obj)
    {
        foreach (var collider in obj?.GetAllBelow<Collider>() ?? [])
        {
            var isWall = collider.Name.StartsWith(LoaderScene.g_SceneColliderWall, StringComparison.Ordinal);
            collider.Owner.Layer = isWall ? LoaderScene.g_SceneWallMask : LoaderScene.g_SceneBaseMask;
        }
    }

    private static void Fit(string name, Vector3 position, Vector3 scale)
    {
        if (g_RootCollider?.Child(name)?.Transform is { } side)
            (side.LocalPosition, side.LocalScale) = (position, scale);
    }
}

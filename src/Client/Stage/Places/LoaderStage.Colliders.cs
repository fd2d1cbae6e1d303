using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Stage.Places;

// The floor that nobody sees, and the walls around it.
public static partial class LoaderStage
{
    /// <summary>Both reach farther than the stage, as a share of it. As they come they are 10 units wide.</summary>
    private const float Reach = 1.5f / 10;
    private const float WallHeight = 1.5f;
    private const float WallMiddle = 7.5f;

    public static void CreateColliderBase()
    {
        g_RootCollider = LoaderScene.Make("Logic/Scene/ColliderBase", Vector3.Zero, Quaternion.Identity);
        SetColliderLayer(g_RootCollider);
    }

    /// <summary>Fits them to the edges of a stage. Without them nothing happens.</summary>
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

    /// <summary>Walls by their names, all else is floor.</summary>
    public static void SetColliderLayer(SceneObject? obj)
    {
        foreach (var collider in obj?.GetAllBelow<Collider>() ?? [])
        {
            var isWall = collider.Name.StartsWith(LoaderScene.g_SceneColliderWall, StringComparison.Ordinal);
            collider.Owner.Layer = isWall ? LoaderScene.g_SceneWallMask : LoaderScene.g_SceneBaseMask;
        }
    }

    private static void Fit(string name, Vector3 place, Vector3 scale)
    {
        if (g_RootCollider?.Child(name)?.Transform is { } side)
            (side.LocalPosition, side.LocalScale) = (place, scale);
    }
}

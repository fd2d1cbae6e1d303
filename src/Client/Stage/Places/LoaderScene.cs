using Zvk.Client.Combat;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>Builds the ground of a stage.</summary>
public static class LoaderScene
{
    /// <summary>Numbers of the layers on which things and the floor of a stage lie.</summary>
    public static int g_SceneObjMask => Layers.Find(GameLogic.g_LayerColliderObject);
    public static int g_SceneBaseMask => Layers.Find(GameLogic.g_LayerColliderPlane);
}

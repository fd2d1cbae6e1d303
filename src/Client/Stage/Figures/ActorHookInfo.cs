using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>An object that an actor holds. It follows the hook points of this number.</summary>
public sealed class ActorHookInfo
{
    public string assetPath = "";
    public Transform hookTrans = null!;
    public int hookIndex;
}

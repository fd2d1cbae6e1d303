using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>Something that an actor holds: it follows the hook points of that number.</summary>
public sealed class ActorHookInfo
{
    public string assetPath = "";
    public Transform hookTrans = null!;
    public int hookIndex;
}

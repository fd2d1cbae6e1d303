using Zvk.Engine.Objects;

namespace Zvk.Client.Content;

/// <summary>A role's animations, and how often they were asked for.</summary>
public sealed class RoleResInfo
{
    public int mRefCount;
    public SceneObject? mResObj;
}

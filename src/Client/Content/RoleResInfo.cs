using Zvk.Engine.Objects;

namespace Zvk.Client.Content;

/// <summary>A role's animation set, and how often it was requested.</summary>
public sealed class RoleResInfo
{
    public int mRefCount;
    public SceneObject? mResObj;
}

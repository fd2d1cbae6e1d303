using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Figures;

/// <summary>The place and the rotation of a hook object in one frame. Without a place it is out of sight.</summary>
[OwnedData]
public sealed class HookPoint
{
    /// <summary>The name of the frame's sprite.</summary>
    public string name = "";
    public Vector3 pos = GameDefine.g_HookInvisiblePos;
    public Quaternion rot = Quaternion.Identity;
}

using Zvk.Client.Core.Logging;
using Zvk.Client.Scene;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Paths;

/// <summary>A point of paths around walls, with the neighbours that can be reached from it in a straight line.</summary>
public sealed class WayPoint : Component
{
    public Transform?[] mNearbyPointList = [];

    protected override void OnStart()
    {
        if (GameGlobal.g_EditMode)
            CheckLinks();
    }

    /// <summary>Warns authors about the first wrong link, with the name of the way point at fault.</summary>
    private void CheckLinks()
    {
        if (mNearbyPointList.Length == 0)
            GameDebug.LogWarning("WayPoint", Name, this);
        foreach (var near in mNearbyPointList)
        {
            if (near is not null && near != Transform && Array.IndexOf(near.Owner.Get<WayPoint>()?.mNearbyPointList ?? [], Transform) >= 0)
                continue;
            GameDebug.LogWarning("WayPoint", near is null || near == Transform ? Name : near.Name, this);
            return;
        }
    }
}

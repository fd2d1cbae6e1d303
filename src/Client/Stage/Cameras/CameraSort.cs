using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Cameras;

/// <summary>
/// Lets its camera sort transparent objects by depth alone. Sorted by distance, a wide piece would fall behind things farther away whenever
/// its middle lies off to the side.
/// </summary>
public sealed class CameraSort : Component
{
    protected override void OnCreated()
    {
        if (Get<Camera>() is { } camera)
            camera.TransparencySort = TransparencySort.AlongAxis;
    }
}

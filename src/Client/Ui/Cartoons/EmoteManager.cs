using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>
/// Creates rigs, each a camera with its own puppets. They stand far from the scene and from each other, so that each
/// camera sees only its own puppets.
/// </summary>
public sealed class EmoteManager : SingletonBehaviour<EmoteManager>
{
    private const float Lowest = 10000;
    private const float Distance = 2000;

    /// <summary>The rigs by their position, from the lowest up. The position of a destroyed rig is free.</summary>
    private readonly List<EmoteRender?> _rigs = [];

    /// <summary>Creates a rig from the template with that path; null if there is none.</summary>
    public EmoteRender? CreateRender(string? renderPath = null)
    {
        if (renderPath is null || ResourceManager.Instance?.InstantiateTemplate(renderPath, Vector3.Zero, Quaternion.Identity) is not { } place)
            return null;
        var free = _rigs.FindIndex(static rig => !rig.IsAlive());
        if (free < 0)
        {
            free = _rigs.Count;
            _rigs.Add(null);
        }
        place.SetParent(Owner);
        place.Transform.LocalPosition = new(0, Lowest + Distance * free, 0);
        return _rigs[free] = place.Get<EmoteRender>();
    }

    public void DestroyRender(EmoteRender? render) => render.Alive()?.Owner.DestroyNow();
}

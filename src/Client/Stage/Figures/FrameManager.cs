using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Time;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>
/// Lets actors and bullets move smoothly, though fights are updated in fixed steps: their visible parts are moved to objects of their own,
/// which follow them. If fights are updated in each frame (<see cref="GameDefine.g_FrameUpdate"/> is false), nothing happens here.
/// </summary>
public sealed class FrameManager : SingletonBehaviour<FrameManager>
{
    private static readonly string[] _visibleChildren = [GameLogic.g_ActorAnimName, GameLogic.g_ActorShadowName];

    private SceneObject _pictures = null!;

    protected override void InitSingleton() => _pictures = new(nameof(FrameManager), Owner);

    /// <summary>Shows or hides all actors and bullets.</summary>
    public void SetFrameState(bool state) => _pictures.Active = state;

    /// <summary>Moves animation and shadow to an object of their own, which is destroyed together with the source.</summary>
    public Transform CreateVisualObject(Transform source)
    {
        if (!GameDefine.g_FrameUpdate)
            return source;
        var picture = new SceneObject(source.Name).Transform;
        foreach (var name in _visibleChildren)
            GameUtility.InitLocalPosition(source.Owner.Child(name)?.Transform, picture);
        GameUtility.InitLocalPosition(picture, _pictures.Transform);
        source.Owner.Add<PictureOwner>(owner => owner.Picture = picture.Owner);
        return picture;
    }

    /// <summary>
    /// Records a position after a step. If a frame has several steps, only the last position counts, but a jump in any of them.
    /// </summary>
    public void AddFrameInfo(FrameObject obj, Vector3 pos, bool flash)
    {
        if (GameDefine.g_FrameUpdate)
            obj.Add(GameTime.frameCount, pos, flash);
    }

    /// <summary>Called in each drawn frame.</summary>
    public void UpdateVisualObject(FrameObject obj, Transform logic)
    {
        if (GameDefine.g_FrameUpdate)
            obj.Follow(logic, GameTime.deltaTime);
    }

    private sealed class PictureOwner : Component
    {
        public SceneObject? Picture;

        protected override void OnDestroyed() => Picture?.DestroyNow();
    }
}

using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Time;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>
/// Fights go on in steps, pictures in frames: so what is seen of somebody lies on an object of its own, which follows the one that
/// acts. Without steps (<see cref="GameDefine.g_FrameUpdate"/>) both are the same, and nothing happens here.
/// </summary>
public sealed class FrameManager : SingletonBehaviour<FrameManager>
{
    private static readonly string[] _seen = [GameLogic.g_ActorAnimName, GameLogic.g_ActorShadowName];

    private SceneObject _pictures = null!;

    protected override void InitSingleton() => _pictures = new(nameof(FrameManager), Owner);

    /// <summary>Shows or hides everybody.</summary>
    public void SetFrameState(bool state) => _pictures.Active = state;

    /// <summary>Moves animation and shadow onto an object of their own, which goes when the other does.</summary>
    public Transform CreateVisualObject(Transform source)
    {
        if (!GameDefine.g_FrameUpdate)
            return source;
        var picture = new SceneObject(source.Name).Transform;
        foreach (var name in _seen)
            GameUtility.InitLocalPosition(source.Owner.Child(name)?.Transform, picture);
        GameUtility.InitLocalPosition(picture, _pictures.Transform);
        source.Owner.Add<PictureOwner>(owner => owner.Picture = picture.Owner);
        return picture;
    }

    /// <summary>After each step: where somebody stands now. A frame keeps the last of its steps, and a jump of any of them.</summary>
    public void AddFrameInfo(FrameObject obj, Vector3 pos, bool flash)
    {
        if (GameDefine.g_FrameUpdate)
            obj.Add(GameTime.frameCount, pos, flash);
    }

    /// <summary>In each frame.</summary>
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

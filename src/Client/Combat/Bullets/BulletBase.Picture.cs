using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Bullets;

// The picture of a bullet: a sprite and its shadow, which follow the bullet smoothly.
public sealed partial class BulletBase
{
    private readonly ActorVisual _visual = new();
    private readonly ActorShadow _shadow = new();

    /// <summary>Moves the picture smoothly to the places that the fixed steps record.</summary>
    private readonly FrameObject _frames = new();

    /// <summary>
    /// The bullet's copies of the animations that it has shown, by the originals of its owner. A copy shares the frames of its original.
    /// </summary>
    private readonly Dictionary<AnimationState2D, AnimationState2D> _animations = [];
    private AnimationState2D? _animation;
    private SpriteRenderer _render = null!;
    private Material? _material;

    /// <summary>The parent of effects that move with the bullet.</summary>
    private SceneObject _effects = null!;

    /// <summary>Degrees by which the picture is turned, about a point in hundredths of a unit.</summary>
    private float _turn;
    private Vector3 _turnCenter;

    /// <summary>Records where the step has moved the bullet, for its picture to follow.</summary>
    public void CollectFrameInfo() => mStateManager.CollectFrameInfo(_frames);

    /// <summary>Called in each drawn frame.</summary>
    public void ManualUpdateRender(float delta)
    {
        FrameManager.Instance?.UpdateVisualObject(_frames, Transform);
        if (_animation is null)
            return;
        var picture = _frames.m_visualObject!;
        _shadow.UpdateShadowPosition(_animation.mAnchor);
        _shadow.SetShadowRotate(picture.Rotation.Near(GameDefine.RIGHT) ? GameDefine.SHADOW_RIGHT : GameDefine.SHADOW_LEFT);
        ActorAnimation2D.PlacePicture(_render.Transform, picture, _animation.mAnchor, _turn, _turnCenter);
    }

    public void ResetAnimationRotate(float val, bool init, Vector3 center) => (_turn, _turnCenter) = (init ? val : _turn + val, center);

    protected override void OnEnabled() => ShowPicture(true);

    protected override void OnDisabled() => ShowPicture(false);

    private void CreatePicture()
    {
        _render = Owner.Child(GameLogic.g_ActorAnimName)!.Get<SpriteRenderer>()!;
        _frames.m_visualObject = FrameManager.Instance?.CreateVisualObject(Transform) ?? Transform;
        _shadow.InitShadow(_frames.m_visualObject);
        _effects = new("EffectPoint", Owner);
        _visual.InitEffectPoint(_effects.Transform);
        _visual.InitAnimTrans(_render.Transform);
        _visual.SetShadow(_shadow);
        _visual.SetBullet(this);
    }

    /// <summary>Shows or hides the picture. It jumps to the next place of the bullet instead of gliding there.</summary>
    private void ShowPicture(bool visible)
    {
        if (_frames.m_visualObject.Alive() is not { } picture || picture == Transform)
            return;
        picture.Owner.Active = visible;
        _frames.Clear();
    }

    private void PreparePicture(AddRoleData role)
    {
        _effects.Transform.LocalRotation = Angles.FromEuler(0, 0, -role.Rotation);
        _render.SortingLayer = GameLogic.GetAddRoleSortingLayer(role.DrawOrder);
        _render.SortingOrder = BulletPoolManager.Instance!.GetAddRoleOrder();
        var stage = LoaderStage.g_StageInfo;
        _shadow.SetShadowParam(stage.mShadowType, stage.mShadowColor, stage.mShadowAmbient, stage.mShadowLightDir);
        _shadow.SetShadowAlpha(1);
    }

    /// <summary>Shows the animation of an action. The animation set of the owner also contains those of the roles that it adds.</summary>
    private void ShowAction(ActionLogicData action, bool restart)
    {
        ClearPicture();
        var set = _owner!.m_stateManager.Animations;
        if (set?.GetNewAnimState(action.name)?.state2D is not { } source)
        {
            GameDebug.LogWarning(Tag, action.name);
            return;
        }
        if (!_animations.TryGetValue(source, out _animation))
            _animations[source] = _animation = source.Share(Owner);
        if (_material != _animation.spRender!.SharedMaterial)
            _render.SharedMaterial = _material = _animation.spRender.SharedMaterial;
        _render.Transform.LocalScale = Vector3.One;
        _animation.Play();
        _animation.SetSpriteRenderer(_render, changetexture: true);
        var palette = _role!.Palette >= 0 ? _role.Palette : set.GetPaletteIndex();
        _render.Material.SetFloat("_PaletteIndex", palette);
        if (!_animation.IsTransparent)
            ShowShadow(set, palette);
        if (!restart)
            ActorAnimation2D.PlacePicture(_render.Transform, _frames.m_visualObject!, _animation.mAnchor, _turn, _turnCenter);
    }

    private void ShowShadow(ActorAnimation owner, float palette)
    {
        _shadow.SetShadowParam(owner.Shadow.GetBaseY(), owner.Shadow.GetOffset());
        _shadow.CreateShadow();
        _animation!.SetSpriteRenderer(_shadow.GetShadowRender(), _shadow.NeedRenderTexture());
        _shadow.UpdateShadowTexture();
        _shadow.RefreshShadowAvatar(palette);
        _shadow.OnShadowPreferencesChanged(ActorAnimation2D.SmoothKeyword, 0);
    }

    private void UpdateAnimation(float delta)
    {
        if (_animation is null)
            return;
        _animation.ManualUpdate(delta);
        _animation.SetSpriteRenderer(_render, changetexture: false);
        _animation.SetSpriteRenderer(_shadow.GetShadowRender(), changetexture: false);
        _shadow.UpdateShadowTexture();
    }

    private void ClearPicture()
    {
        (_render.Color, _render.Sprite) = (Color.White, null);
        _animation = null;
        _shadow.ClearShadow();
    }

    private void ReleaseEffects()
    {
        for (var i = _effects.Children.Count - 1; i >= 0; i--)
            _effects.Children[i].SetParent(null);
    }
}

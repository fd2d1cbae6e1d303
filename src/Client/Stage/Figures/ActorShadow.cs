using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>
/// The shadow of an actor or a bullet, of the kind that its stage has: its frame on the ground, its reflection, or a blob. It
/// follows in each drawn frame, and fades as its owner rises. Without a kind every call does nothing.
/// </summary>
public sealed class ActorShadow
{
    private const string MAT_DIR = "_Direction";
    private const string MAT_H = "_SpriteHeight";
    private const string MAT_Y = "_BaseY";
    private const string MAT_SCALEX = "_ScaleX";
    private const string MAT_RISE = "_Rise";

    private const float BlackHeight = 0.07f;
    private const float FrameHeight = 0.15f;

    /// <summary>The opacity of a shadow whose owner is at <see cref="HighestPlace"/> or above, in units.</summary>
    private const float LeastAlpha = 0.05f;
    private const float HighestPlace = 3;

    /// <summary>
    /// How much the light leans for each unit from the middle of the stage, and the distance from which it leans no more.
    /// </summary>
    private const float Lean = 0.05f;
    private const float FarthestLean = 10;

    private ActorShadowType _type = ActorShadowType.AST_Shadow;
    private Color _color = Color.Black;
    private bool _ambient;
    private Vector4 _light;
    private float _baseY;
    private float _offset;
    private float _alpha = 1;
    private SceneObject? _black;
    private SceneObject? _real;
    private SceneObject? _reflect;
    private SpriteRenderer? _renderer;
    private Material? _material;
    private Transform? _parent;

    public void InitShadow(Transform parent)
    {
        _parent = parent;
        var shadows = parent.Owner.Child(GameLogic.g_ActorShadowName);
        _black = shadows?.Child("Black");
        _real = shadows?.Child("Real");
        _reflect = shadows?.Child("Reflect");
        foreach (var shadow in (SceneObject?[])[_black, _real, _reflect])
            shadow?.Active = false;
    }

    /// <param name="ambient">The light leans with the place on the stage, whatever its direction.</param>
    public void SetShadowParam(ActorShadowType type, Color col, bool ambient, Vector4 dir) => (_type, _color, _ambient, _light) = (type, col, ambient, dir);

    public void SetShadowParam(float baseY, float offset) => (_baseY, _offset) = (baseY, offset);

    public float GetBaseY() => _baseY;
    public float GetOffset() => _offset;

    public void CreateShadow()
    {
        var shadow = _type switch
        {
            ActorShadowType.AST_Shadow => _real,
            ActorShadowType.AST_Reflect => _reflect,
            ActorShadowType.AST_Black => _black,
            _ => null,
        };
        if (shadow?.Get<SpriteRenderer>() is not { } renderer)
            return;
        shadow.Active = true;
        _renderer = renderer;
        _material = renderer.Material;
        renderer.Color = _color;
        _material.SetFloat(MAT_Y, _baseY);
        _material.SetVector(MAT_DIR, _light);
        _material.SetFloat(MAT_SCALEX, 1 / shadow.Transform.LocalScale.X);
    }

    /// <summary>Hides the shadow. A blob keeps its sprite for the next time.</summary>
    public void ClearShadow()
    {
        if (_renderer is null)
            return;
        _renderer.Owner.Active = false;
        _renderer.Color = Color.Black;
        if (!IsBlackShadow())
            _renderer.Sprite = null;
        (_renderer, _material) = (null, null);
    }

    public bool IsBlackShadow() => _type == ActorShadowType.AST_Black;

    /// <summary>Whether the shadow needs the textures of its owner. Only a reflection does, which has the same colours.</summary>
    public bool NeedRenderTexture() => _type == ActorShadowType.AST_Reflect;

    /// <summary>The renderer that shows the frame of the owner; null for a blob.</summary>
    public SpriteRenderer? GetShadowRender() => IsBlackShadow() ? null : _renderer;

    public void SetShadowAlpha(float val) => _alpha = val;

    public void SetShadowVisible(bool visible)
    {
        _renderer?.Enabled = visible;
        _alpha = visible ? 1 : 0;
    }

    public void RefreshShadowAvatar(float val)
    {
        if (NeedRenderTexture())
            _material?.SetFloat("_PaletteIndex", val);
    }

    public void OnShadowPreferencesChanged(string keyword, int shadowQuality) => _material?.SetKeyword(keyword, shadowQuality != 0);

    public void SetShadowRotate(Quaternion rotation) => _renderer?.Transform.LocalRotation = rotation;

    public void UpdateShadowTexture()
    {
        if (IsBlackShadow() || _renderer?.Sprite is not { } sprite)
            return;
        var height = sprite.Rect.Height / Sprite.PixelsPerUnit;
        if (NeedRenderTexture())
            _material!.SetFloat(MAT_H, height + 0.1f);
        else
            _material!.SetVector(MAT_RISE, new(-sprite.Pivot.Y * height, (1 - sprite.Pivot.Y) * height, 0, 0));
    }

    /// <param name="anchor">Of the animation that plays.</param>
    public void UpdateShadowPosition(float anchor)
    {
        if (_renderer is null || _parent is null)
            return;
        var position = _parent.Position;
        _material!.SetVector(MAT_DIR, LightAt(position.X));
        var alpha = float.Lerp(_color.A, LeastAlpha, Math.Clamp(position.Y / HighestPlace, 0, 1));
        _renderer.Color = _color with { A = alpha * _alpha };
        if (IsBlackShadow())
        {
            _renderer.Transform.Position = position with { Y = BlackHeight };
            return;
        }
        var scale = _parent.LocalScale.X;
        var below = GameDefine.GetShadowAnchorPoint(_offset + anchor, scale * _renderer.Transform.LocalScale.Y);
        _renderer.Transform.Position = new(position.X, scale * FrameHeight, position.Z + below * scale - position.Y);
    }

    /// <summary>The direction of the light at a place on the stage, in the local space of the owner, which may face left.</summary>
    private Vector4 LightAt(float x)
    {
        var light = _ambient ? _light with { X = Math.Clamp(x, -FarthestLean, FarthestLean) * Lean } : _light;
        var facing = _parent!.Rotation;
        if (facing.Near(GameDefine.LEFT))
            return light with { X = -light.X, Z = -light.Z };
        if (!facing.Near(GameDefine.RIGHT))
            GameDebug.LogWarning("Actor", facing);
        return light;
    }
}

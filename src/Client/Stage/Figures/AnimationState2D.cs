using Zvk.Client.Combat;
using Zvk.Client.Core.Logging;
using Zvk.Client.Scene;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Figures;

/// <summary>
/// The frames of one action, and the hook points of each frame. The owner updates the time, and copies the frame to the renderer on which
/// it is seen.
/// </summary>
public sealed partial class AnimationState2D : Component
{
    public const string MAT_TEX = "_PaletteTex";
    public const string MASK_TEX = "_MaskTex";

    /// <summary>The name of the texture that an empty frame lies on.</summary>
    public const string Transparent = "Transparent";

    private const string Tag = "Actor";
    private const float ShortestDelay = 0.01f;

    private Texture _palette = Texture.White;
    private Texture? _mask;
    private int _frames;
    private bool _playing;
    private bool _paused;
    private float _time;

    public List<Sprite?> mSpriteList = [];

    /// <summary>How long each frame is shown, in seconds.</summary>
    public float mDelay = 0.1f;
    public WrapMode2D mMode;
    public string mGroup = "";

    /// <summary>How far the frames lie below their object, in hundredths of a unit.</summary>
    public int mAnchor;
    public float mScale = 1;

    /// <summary>The palette of all frames, and perhaps a second one for the parts that glow.</summary>
    public Texture?[] mAlphaList = [];

    // The hook points of each frame, in a list for each hook.
    public List<HookPoint> mHookPointList1 = [];
    public List<HookPoint> mHookPointList2 = [];
    public List<HookPoint> mHookPointList3 = [];
    public List<HookPoint> mHookPointList4 = [];
    public List<HookPoint> mHookPointList5 = [];
    public List<HookPoint> mHookPointList6 = [];

    public string animName { get; set; } = "";

    /// <summary>The animation's own renderer, which always has the current frame. It may be invisible.</summary>
    public SpriteRenderer? spRender { get; private set; }

    public int index { get; private set; }

    /// <summary>The playing speed; 1 is as the animation was made.</summary>
    public float speed { get; set; } = 1;

    /// <summary>Seconds; 0 until it is started for the first time.</summary>
    public float length => mDelay * _frames;

    /// <summary>The current time in seconds. After it is set, the frame only changes with the next update.</summary>
    [Momentary]
    public float time
    {
        get => _time;
        set
        {
            if (length != 0)
                _time = value < length ? value : value % length;
        }
    }

    /// <summary>The current time as a share of the length: 1 at the end, and without any frames.</summary>
    [Momentary]
    public float normalizedTime
    {
        get
        {
            if (length == 0)
                return 1;
            var part = _time / length;
            if (part > 1)
                GameDebug.LogWarning(Tag, part);
            return part;
        }
        set => _time = length * (value < 1 ? value : value % 1);
    }

    private List<HookPoint>[] Hooks => _hookLists ??= [mHookPointList1, mHookPointList2, mHookPointList3, mHookPointList4, mHookPointList5, mHookPointList6];

    private List<HookPoint>[]? _hookLists;

    /// <summary>Prepares the animation. Call it once, before it is played for the first time.</summary>
    public void ManualStart()
    {
        InitRender();
        InitTransform();
        _frames = mSpriteList.Count;
        InitHook();
        if (mDelay < ShortestDelay)
        {
            GameDebug.LogWarning(Tag, mDelay);
            mDelay = ShortestDelay;
        }
        ResetAlphaTexture(mAlphaList);
    }

    /// <summary>Releases the sprites, even if a script still holds this animation.</summary>
    internal void Forget()
    {
        (mSpriteList, _frames) = ([], 0);
        if (spRender is not null)
            spRender.Sprite = null;
    }

    public void InitRender() => spRender ??= Get<SpriteRenderer>();

    public void InitTransform()
    {
        Transform.LocalScale = new(GameDefine.ANIM_SCALE);
        Transform.LocalPosition = GameDefine.GetAnchorPoint(mAnchor, Transform.LocalScale.X);
    }

    /// <summary>Adds hook points for frames that have none. These hide the hook objects.</summary>
    public void InitHook()
    {
        _hookLists = null;
        foreach (var track in Hooks)
        {
            while (track.Count < _frames)
                track.Add(new());
        }
    }

    /// <summary>The animation has a length, but shows nothing.</summary>
    internal bool IsTransparent => mSpriteList is [{ Texture.Name: Transparent }];

    /// <summary>Makes an animation of the same frames and hook points with a clock of its own, hidden below another object.</summary>
    internal AnimationState2D Share(SceneObject parent)
    {
        var holder = new SceneObject(Name, parent) { Active = false };
        if (spRender is { } shown)
            holder.Add<SpriteRenderer>(copy => (copy.FlipX, copy.FlipY, copy.SharedMaterial) = (shown.FlipX, shown.FlipY, shown.SharedMaterial));
        var shared = holder.Add<AnimationState2D>(copy =>
        {
            (copy.mSpriteList, copy.mAlphaList, copy._hookLists) = (mSpriteList, mAlphaList, Hooks);
            (copy.mDelay, copy.mMode, copy.mGroup, copy.mAnchor, copy.mScale, copy.animName) = (mDelay, mMode, mGroup, mAnchor, mScale, animName);
        });
        (shared._frames, shared._palette, shared._mask) = (_frames, _palette, _mask);
        shared.InitRender();
        return shared;
    }

    public void Play()
    {
        (_playing, _paused, _time, index) = (true, false, 0, 0);
        ChangeInternal();
    }

    /// <summary>Jumps to the end of the animation. Unless <paramref name="halt"/> is true, it goes on playing from there.</summary>
    public void Stop(bool halt) => (_playing, _time) = (!halt, length);

    public void Pause() => _paused = true;
    public void Resume() => _paused = false;
    public bool IsPause() => _paused;
    public bool IsStop() => !_playing;

    /// <summary>Pauses the animation, and moves some frames forward or back.</summary>
    public void Step(int val)
    {
        _paused = true;
        index += val;
        if (index >= _frames)
            index = 0;
        else if (index < 0)
            index = _frames - 1;
        ChangeInternal();
    }

    public void ManualUpdate(float delta)
    {
        if (!_playing || _paused || length == 0)
            return;
        _time += speed * delta;
        if (_time < length)
        {
            index = (int)(_time / length * _frames);
            ChangeInternal();
        }
        else if (mMode == WrapMode2D.Loop)
        {
            Play();
        }
        else
        {
            (_playing, _time) = (false, length);
        }
    }

    /// <summary>Shows the frame of this moment on the state's own renderer.</summary>
    public void ChangeInternal()
    {
        if (spRender is not null && index >= 0 && index < _frames)
            ChangeSpriteWithAlpha(mSpriteList[index]);
        else
            GameDebug.LogWarning(Tag, Name, this);
    }

    public void ChangeSpriteWithAlpha(Sprite? sprite)
    {
        if (sprite is null)
        {
            GameDebug.LogWarning(Tag, "角色图有空白图片 " + Name, this);
            return;
        }
        spRender!.Sprite = sprite;
        if (GameGlobal.g_EditMode)
            ChangeShaderTexture(spRender);
    }

    /// <summary>Copies the current frame to another renderer, and its palettes too if an action has just started.</summary>
    public void SetSpriteRenderer(SpriteRenderer? render, bool changetexture)
    {
        if (render is null || spRender is null)
            return;
        render.Sprite = spRender.Sprite;
        render.FlipX = spRender.FlipX;
        render.FlipY = spRender.FlipY;
        if (changetexture)
            ChangeShaderTexture(render);
    }

    public void ChangeShaderTexture(SpriteRenderer render)
    {
        var material = render.Material;
        material.SetTexture(MAT_TEX, PaletteOf(render.Sprite));
        material.SetPass("Mask", _mask is not null);
        if (_mask is not null)
            material.SetTexture(MASK_TEX, _mask);
    }

    /// <summary>Puts a hook object (0 to 5) where this frame holds it.</summary>
    public void SetHookObjectTrans(Transform? trans, int id)
    {
        if (trans is null)
        {
            GameDebug.LogWarning(Tag, "no hook trans");
        }
        else if (id < 0 || id >= GameDefine.MAX_HOOK_NUM)
        {
            GameDebug.LogWarning(Tag, "no index =  " + id);
            trans.Owner.Active = false;
        }
        else if (Hooks[id].Count == 0)
        {
            GameDebug.LogWarning(Tag, "list = 0");
        }
        else if (index >= 0 && index < Hooks[id].Count)
        {
            var point = Hooks[id][index];
            trans.LocalPose = trans.LocalPose with { Position = point.pos, Rotation = point.rot };
        }
        else
        {
            GameDebug.LogWarning(Tag, "error index");
        }
    }

    /// <summary>Remembers for this frame where a hook object (0 to 5) is now.</summary>
    public void RecordHook(int id, Transform held) =>
        Hooks[id][index] = new() { name = mSpriteList[index]?.Name ?? "", pos = held.LocalPosition, rot = held.LocalRotation };

    /// <summary>Takes the palette, and after it that of the parts that glow. Without a palette the frames are white.</summary>
    public void ResetAlphaTexture(Texture?[] texList)
    {
        foreach (var sprite in mSpriteList)
        {
            if (sprite is null)
                GameDebug.LogWarning(Tag, Name + " 有空白图片", this);
        }
        _palette = Array.Find(texList, static texture => texture is not null) ?? Texture.White;
        if (texList.Length > 1)
            _mask = texList[1];
        ChangeInternal();
    }

    private Texture PaletteOf(Sprite? sprite) => sprite?.Texture.Name == Transparent ? Texture.Black : _palette;
}

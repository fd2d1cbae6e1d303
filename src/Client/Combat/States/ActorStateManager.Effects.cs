using System.Numerics;
using Zvk.Client.Core.Objects;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.States;

// The effects, opacity and colour of an action. Effects come from the pool and return to it.
public sealed partial class ActorStateManager
{
    /// <summary>How many seconds a returned effect may take to fade.</summary>
    private const float EffectFadeSeconds = 3;

    private readonly Dictionary<int, List<SceneObject?>> _lastingEffects = [];
    private readonly List<SceneObject?> _buffEffects = [];

    /// <summary>Shows an effect. Null when there is nothing to see.</summary>
    /// <param name="hitPoint">In the space of <paramref name="hitTrans"/>; only for hits.</param>
    public SceneObject? CreateShowEffect(EffectObjectData effect, Vector3 hitPoint, Transform? hitTrans, bool hitEffect) =>
        mActorVisual.CreateVisualEffect(effect, hitPoint, hitTrans, 1, hitEffect, _transform.LocalScale.X);

    /// <summary>Keeps an effect until an action removes it by its id. Returns false for 0, which is no id.</summary>
    public bool AddDurationEffect(int id, SceneObject? effect)
    {
        if (id == 0)
            return false;
        if (!_lastingEffects.TryGetValue(id, out var effects))
            _lastingEffects[id] = effects = [];
        effects.Add(effect);
        return true;
    }

    public void RemoveDurationEffect(int id)
    {
        if (_lastingEffects.TryGetValue(id, out var effects))
            ReturnEffectList(effects);
    }

    public void ClearDurationEffect()
    {
        foreach (var effects in _lastingEffects.Values)
            ReturnEffectList(effects);
    }

    public void AddBuffEffect(EffectObjectData effect) => _buffEffects.Add(CreateShowEffect(effect, Vector3.Zero, null, hitEffect: false));

    public void ClearBuffEffect() => ReturnEffectList(_buffEffects);

    public void ReturnEffectList(List<SceneObject?> list)
    {
        foreach (var effect in list)
        {
            if (effect.IsAlive())
                EffectPoolManager.Instance?.ReturnEffect(effect, EffectFadeSeconds);
        }
        list.Clear();
    }

    public void StopEffect(SceneObject effect) => GameUtility.StopParticleSilent(effect);

    public void SetRenderAlpha(float val) => mActorVisual.SetAlpha(val);

    public void SetRenderMaskColor(Color32 val) => mActorVisual.SetMaskColor(val);

    /// <summary>Turns the picture by an angle in degrees, or with <paramref name="init"/> to that angle.</summary>
    public void RotateAnimRender(float val, bool init, Vector3 center) => mActorVisual.RotateRender(val, init, center);

    /// <summary>Stops or continues the animation, and the action with it.</summary>
    public void SetAnimPlayState(bool pause)
    {
        if (pause)
            _playing?.SetPause();
        else
            _playing?.SetResume();
    }
}

using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Effects;

/// <summary>Holds an effect that has a template of its own. The pool copies what lies first below a template.</summary>
public sealed class EffectContainer : Component
{
    public Template? mEffectTemplate;

    public SceneObject? mBaseEffect { get; private set; }

    protected override void OnCreated()
    {
        if (mEffectTemplate is not { } template)
            return;
        mBaseEffect = template.Instantiate(Transform.Position, Transform.Rotation, Owner);
        mBaseEffect.Name = template.Name;
    }
}

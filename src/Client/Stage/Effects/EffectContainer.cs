using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Effects;

/// <summary>Makes an effect from another template, as a child. The pool copies the first child of an effect's template.</summary>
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

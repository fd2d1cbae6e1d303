using Zvk.Engine.Graphics;

namespace Zvk.Engine.Particles;

/// <summary>Shows pictures one after the other on the sprite renderer of its object, which is empty before and after.</summary>
public sealed class EffectSpriteAnimation : EffectBehaviour
{
    private float _time;

    public List<Sprite> Sprites { get; set; } = [];

    /// <summary>The length of one run in seconds.</summary>
    public float AnimationTime { get; set; } = 1;

    public bool Loop { get; set; }

    public override void Rewind()
    {
        _time = 0;
        Show(null);
    }

    protected override void OnEnabled() => Show(null);

    protected override void Step(float seconds)
    {
        _time += seconds;
        var run = (_time - Delay) / Math.Max(AnimationTime, 0.001f);
        if (Sprites.Count == 0 || run < 0 || run >= 1 && !Loop)
            Show(null);
        else
            Show(Sprites[Math.Min((int)(run % 1 * Sprites.Count), Sprites.Count - 1)]);
    }

    private void Show(Sprite? sprite)
    {
        if (Get<SpriteRenderer>() is { } renderer && renderer.Sprite != sprite)
            renderer.Sprite = sprite;
    }
}

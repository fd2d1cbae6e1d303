using Zvk.Engine.Graphics;

namespace Zvk.Engine.Particles;

/// <summary>Shows pictures one after the other on its object's sprite renderer, which shows nothing before and after.</summary>
public sealed class EffectSpriteAnimation : EffectBehaviour
{
    private Sprite[] _frames = [];
    private float _time;

    /// <summary>A sprite that contains all pictures side by side.</summary>
    public Sprite? Strip { get; set; }

    public int Frames { get; set; } = 1;

    /// <summary>The length of one run in seconds.</summary>
    public float AnimationTime { get; set; } = 1;

    public bool Loop { get; set; }

    public override void Rewind()
    {
        _time = 0;
        Show(null);
    }

    protected override void OnEnabled()
    {
        _frames = Strip?.Cut(Math.Max(1, Frames)) ?? [];
        Show(null);
    }

    protected override void Step(float seconds)
    {
        _time += seconds;
        var run = (_time - Delay) / Math.Max(AnimationTime, 0.001f);
        if (_frames.Length == 0 || run < 0 || run >= 1 && !Loop)
            Show(null);
        else
            Show(_frames[Math.Min((int)(run % 1 * _frames.Length), _frames.Length - 1)]);
    }

    private void Show(Sprite? sprite)
    {
        if (Get<SpriteRenderer>() is { } renderer && renderer.Sprite != sprite)
            renderer.Sprite = sprite;
    }
}

using System.Globalization;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Motion;

/// <summary>Plays an animation frame by frame.</summary>
public abstract class FrameAnimation : Component
{
    public int framesPerSecond = 20;
    public bool loop = true;
    public bool ignoreTimeScale = true;

    /// <summary>Seconds to stay on the last frame before the animation repeats.</summary>
    public float rest;

    /// <summary>Seconds into the animation at which it starts.</summary>
    public float begun;

    /// <summary>Resizes the widget to the native size of each frame.</summary>
    public bool keepNativeSize;

    private float _time;
    private int _step;

    public bool isPlaying { get; private set; } = true;

    public int frameIndex => Math.Max(0, Math.Min(_step, FrameCount - 1));

    protected abstract int FrameCount { get; }

    public void Play()
    {
        if (!loop && frameIndex == FrameCount - 1)
            ResetToBeginning();
        isPlaying = true;
    }

    public void Pause() => isPlaying = false;

    public void ResetToBeginning()
    {
        _time = 0;
        isPlaying = true;
        Go(0);
    }

    protected abstract void Show(int frame);

    protected override void BaseStart()
    {
        _time = begun;
        Go(_step);
    }

    protected override void BaseFrame()
    {
        if (!isPlaying || framesPerSecond <= 0 || FrameCount < 2)
            return;
        _time += ignoreTimeScale ? RealTime.deltaTime : Clock.Delta;
        var frames = (int)(_time * framesPerSecond);
        if (frames == 0)
            return;
        _time -= (float)frames / framesPerSecond;
        var next = _step + frames;
        if (!loop && next >= FrameCount - 1)
        {
            isPlaying = false;
            next = FrameCount - 1;
        }
        Go(next % (FrameCount + (int)(rest * framesPerSecond)));
    }

    private void Go(int step)
    {
        if (FrameCount == 0)
            return;
        _step = step;
        Show(frameIndex);
        if (keepNativeSize)
            Get<BasicSprite>()?.SetNativeSize();
    }
}

/// <summary>Plays the sprites of an atlas whose names begin with <see cref="prefix"/>, in the order of their names.</summary>
public sealed class AtlasAnimation : FrameAnimation
{
    private readonly List<string> _names = [];
    private SpriteWidget? _widget;

    public string prefix
    {
        get;
        set
        {
            field = value;
            RebuildFrames();
        }
    } = "";

    protected override int FrameCount => _names.Count;

    /// <summary>Collects the frames again, after the widget got another atlas.</summary>
    public void RebuildFrames()
    {
        _names.Clear();
        _widget = Owner?.Get<SpriteWidget>();
        if (_widget?.atlas is { } atlas)
            _names.AddRange(atlas.sprites.Select(sprite => sprite.name).Where(name => name.StartsWith(prefix, StringComparison.Ordinal)).Order(StringComparer.Ordinal));
    }

    protected override void BaseStart()
    {
        RebuildFrames();
        base.BaseStart();
    }

    protected override void Show(int frame) => _widget!.spriteName = _names[frame];
}

/// <summary>Plays sprites on a picture widget or a sprite renderer.</summary>
public sealed class PictureAnimation : FrameAnimation
{
    public List<Sprite> frames = [];

    /// <summary>Instead of <see cref="frames"/>: one sprite in which they lie side by side.</summary>
    public Sprite? strip;

    /// <summary>The order in which the frames of the strip are played, by their index: "0 1 0 2".</summary>
    public string order = "";

    protected override int FrameCount => frames.Count;

    protected override void BaseStart()
    {
        if (strip is not null)
        {
            int[] numbers = [.. order.Split(' ').Select(static number => int.Parse(number, CultureInfo.InvariantCulture))];
            var parts = strip.Cut(numbers.Max() + 1);
            frames = [.. numbers.Select(number => parts[number])];
        }
        base.BaseStart();
    }

    protected override void Show(int frame)
    {
        if (Get<PictureWidget>() is { } widget)
            widget.sprite = frames[frame];
        else
            Get<SpriteRenderer>()?.Sprite = frames[frame];
    }
}

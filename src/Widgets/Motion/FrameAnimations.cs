using System.Globalization;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Motion;

/// <summary>Shows pictures one after another.</summary>
public abstract class FrameAnimation : Component
{
    public int framesPerSecond = 20;
    public bool loop = true;
    public bool ignoreTimeScale = true;

    /// <summary>Seconds for which it stays on the last picture before it begins anew.</summary>
    public float rest;

    /// <summary>Seconds of the first round that are over when it starts.</summary>
    public float begun;

    /// <summary>Each picture gets its own size.</summary>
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

/// <summary>Plays the pictures of an atlas whose names begin alike, in the order of their names.</summary>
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

    /// <summary>Looks the pictures up again, after the widget got another atlas.</summary>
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

/// <summary>Plays sprites on a picture widget or a sprite in the scene.</summary>
public sealed class PictureAnimation : FrameAnimation
{
    public List<Sprite> frames = [];

    /// <summary>In place of single frames: one picture in which they lie side by side.</summary>
    public Sprite? strip;

    /// <summary>The frames of the strip by their numbers, as they follow each other: "0 1 0 2".</summary>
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

using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

public enum WrapMode2D
{
    Once = 0,
    Loop = 1,
}

/// <summary>The frames of one action. Whoever owns it lets its time pass.</summary>
public sealed class AnimationState2D : Component
{
    public List<Sprite?> mSpriteList = [];
    public float mDelay = 0.1f;
    public WrapMode2D mMode;

    private int _frames;
    private bool _playing;
    private bool _paused;

    public string animName { get; set; } = "";
    public float speed { get; set; } = 1;
    public float time { get; set; }
    public float length => mDelay * _frames;
    public float normalizedTime => length == 0 ? 1 : time / length;

    public void ManualStart() => _frames = mSpriteList.Count;

    public void Play() => (_playing, _paused, time) = (true, false, 0);

    public void Pause() => _paused = true;

    public void Resume() => _paused = false;

    public void ManualUpdate(float delta)
    {
        if (!_playing || _paused || length == 0)
            return;
        time += speed * delta;
        if (time < length)
            return;
        _playing = mMode == WrapMode2D.Loop;
        time = _playing ? 0 : length;
    }
}

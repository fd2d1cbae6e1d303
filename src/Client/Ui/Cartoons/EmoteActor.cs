using System.Globalization;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Objects;
using Zvk.Engine.Puppets;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>
/// Plays a scene with puppets along the animation on its object, whose events say who moves and who speaks. A clip of a cartoon
/// drives it; alone it runs by itself. Its children are the puppets, and the sound "21_mira" is spoken by the child "mira".
/// </summary>
public sealed class EmoteActor : DelegatedBehaviour
{
    private const string Tag = "Emote";

    /// <summary>From the last event of a talk until it waits for one more tap.</summary>
    private const float LastPause = 0.5f;

    /// <summary>What was said stays to be read for so long.</summary>
    private const float ReadingTime = 1;

    /// <summary>Real seconds to the next voice when a line is skipped, and how fast the game may run for it.</summary>
    private const float mTimeSpeed = 0.1f;
    private const float mMaxSpeed = 50;
    private const float SpeedShare = 0.95f;

    private static readonly Color _silent = new(0.35f, 0.35f, 0.35f);

    /// <summary>Leaves the picture as it is.</summary>
    private static readonly Color _speaking = new(0.5f, 0.5f, 0.5f);

    /// <summary>The timeline waits for a tap before each line but the first.</summary>
    public bool mBlock;

    private readonly List<EmoteAnimEvent> mEventList = [];
    private readonly List<AudioSource> mAudioList = [];

    /// <summary>When voices and sounds begin.</summary>
    private readonly List<float> mTimeList = [];

    private ClipAnimation? mAnim;
    private ClipState? mAnimState;
    private EmoteSequencePlayer? mCurPlayer;
    private EmoteSequencePlayer? mPrePlayer;
    private EmoteAnimEvent? mBlockEvent;
    private float mTimeLine;
    private float mHideTime;
    private bool mInGame;

    /// <summary>It stands still until the player taps.</summary>
    public bool IsWaiting => mBlockEvent is not null;

    /// <summary>From now on a clip of a cartoon drives it.</summary>
    public void InitAnim()
    {
        mInGame = true;
        if (!mBlock || mEventList is not [.., var last])
            return;
        mEventList.Add(new(last.startTime + LastPause, nameof(PlayClip)) { block = true });
        mTimeList.Add(last.startTime + LastPause);
    }

    /// <summary>Goes on, and returns how much of the time was not spent waiting.</summary>
    public float ManualUpdate(float delta)
    {
        mBlockEvent = null;
        var used = delta;
        var until = mTimeLine + delta;
        for (var i = 0; i < mEventList.Count; i++)
        {
            var it = mEventList[i];
            if (it.trigger || it.startTime > until)
                continue;
            if (mInGame && it.block)
            {
                used = delta - (until - it.startTime);
                mTimeLine = it.startTime;
                GameTime.timeScale = 1;
                mBlockEvent = it;
                break;
            }
            it.trigger = true;
            if (it.function == nameof(PlayAnim))
                Move(it.anim);
            else
                Sound(it.clip);
        }
        ShowPose();
        if (mBlockEvent is null)
            mTimeLine = until;
        if (!mBlock && mHideTime != 0 && mHideTime <= mTimeLine)
        {
            mCurPlayer = null;
            mHideTime = 0;
            ShowSubtitle("");
        }
        return used;
    }

    /// <summary>A tap: brings the line that waits, or hurries on to the next.</summary>
    public void SkipAnim()
    {
        if (mBlockEvent is { } waiting)
        {
            waiting.block = false;
            mBlockEvent = null;
        }
        else if (mCurPlayer.Alive() is { } speaker)
        {
            speaker.StopAudio();
            mCurPlayer = null;
            var next = mTimeList.FindIndex(time => time > mTimeLine);
            var speed = next > 0 ? (mTimeList[next] - mTimeLine) / mTimeSpeed : mMaxSpeed;
            GameTime.timeScale = Math.Clamp(speed, 1, mMaxSpeed) * SpeedShare;
        }
    }

    public void SetAnimPause(bool pause)
    {
        if (mCurPlayer.Alive() is not { } speaker)
            return;
        if (pause)
            speaker.PauseAudio();
        else
            speaker.PlayAudio();
    }

    // The animation's own calls come here when somebody plays it as it is.
    public void PlayAnim(string param) { }
    public void PlayClip(AudioClip clip) { }

    protected override void OnCreated()
    {
        GameTime.timeScale = 1;
        mAnim = Get<ClipAnimation>();
        if (mAnim is { PlayAutomatically: true })
            GameDebug.LogWarning(Tag, "playAutomatically");
        if (mAnim?.Clip is { } clip)
        {
            mAnim.Play();
            mAnim.Sample();
            mAnim.Stop();
            mAnimState = mAnim.States[0];
            mAnimState.Wrap = WrapMode.Once;
            foreach (var it in clip.Events)
                Read(it);
        }
        if (!mBlock)
            return;
        foreach (var puppet in Owner.GetAllBelow<PuppetPlayer>(includeInactive: true))
            puppet.Color = _silent;
    }

    protected override void OnFrame()
    {
        if (!mInGame)
            ManualUpdate(GameTime.deltaTime);
    }

    protected override void OnDisabled()
    {
        GameTime.timeScale = 1;
        foreach (var source in mAudioList)
        {
            source.Volume = 0;
            SoundManager.Instance?.StopSound(source.Clip);
        }
        mAudioList.Clear();
        mEventList.Clear();
    }

    private void Read(AnimationEvent it)
    {
        switch (it.Function)
        {
            case nameof(PlayAnim):
                mEventList.Add(new(it.Time, it.Function) { anim = it.Text });
                break;
            case nameof(PlayClip):
                var clip = it.Object as AudioClip;
                if (clip is null)
                    GameDebug.LogWarning(Tag, $"miss clip time = {it.Time}");
                // Nobody taps for the first line.
                var blocks = mBlock && SpeakerOf(clip) is not null && mEventList.Exists(earlier => SpeakerOf(earlier.clip) is not null);
                mTimeList.Add(it.Time);
                mEventList.Add(new(it.Time, it.Function) { clip = clip, block = blocks });
                break;
            default:
                GameDebug.LogWarning(Tag, $"{it.Function} {it.Time}");
                break;
        }
    }

    private void ShowPose()
    {
        if (mAnimState is not { } state)
            return;
        state.Enabled = true;
        state.Time = mTimeLine;
        mAnim!.Sample();
        state.Enabled = false;
    }

    private void Move(string what)
    {
        if (what.Split(',') is [var who, var move])
            Owner.Child(who)?.Get<EmoteSequencePlayer>()?.PlayAnimation(move);
    }

    private void Sound(AudioClip? clip)
    {
        if (clip is null)
            return;
        mCurPlayer = SpeakerOf(clip);
        if (mCurPlayer is { } speaker)
            Speak(speaker, clip);
        else
            Play(clip);
    }

    private void Speak(EmoteSequencePlayer speaker, AudioClip clip)
    {
        GameTime.timeScale = 1;
        speaker.PlayAudio(clip);
        ShowSubtitle($"{speaker.Name},{clip.Name}");
        if (mBlock)
        {
            mPrePlayer.Alive()?.Player?.Color = _silent;
            speaker.Player?.Color = _speaking;
            mPrePlayer = speaker;
        }
        mHideTime = mTimeLine + clip.Length + ReadingTime;
    }

    private void Play(AudioClip clip)
    {
        if (clip.Name.Split('_') is [var number, _, ..] && int.TryParse(number, CultureInfo.InvariantCulture, out _))
        {
            ShowSubtitle(clip.Name);
            mHideTime = mTimeLine + clip.Length + ReadingTime;
        }
        if (SoundManager.Instance is not { } sounds)
            return;
        if (clip.Name.StartsWith("bgm_", StringComparison.Ordinal))
            sounds.PlayMusic(clip.Name, clip);
        else if (sounds.PlayClipData(clip) is { } source)
            mAudioList.Add(source);
    }

    private void ShowSubtitle(string text) => Owner.SendUp(nameof(CartoonClip.ShowSubtitle), text);

    private EmoteSequencePlayer? SpeakerOf(AudioClip? clip) =>
        clip?.Name.Split('_') is [_, var name, ..] && name != "" ? Owner.Child(name)?.Get<EmoteSequencePlayer>() : null;
}

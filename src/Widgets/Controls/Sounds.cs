using Zvk.Engine.Audio;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Controls;

/// <summary>Plays a sound when the chosen event happens to its object.</summary>
public sealed class PlaySound : PlayOnTrigger
{
    public AudioClip? audioClip;
    public float volume = 1;
    public float pitch = 1;

    public override void Play(bool forward)
    {
        if (!forward || !audioClip.IsAlive())
            return;
        var source = Owner.GetOrAdd<AudioSource>();
        (source.Clip, source.Volume, source.Pitch) = (audioClip, volume, pitch);
        source.Stop();
        source.Play();
    }
}

/// <summary>Sets the volume of audio sources to the value of the slider on its object.</summary>
public sealed class SoundVolume : Component
{
    public List<AudioSource> sources = [];

    /// <summary>Applies the slider's value.</summary>
    public void Follow()
    {
        if (Get<ProgressBar>() is { } slider)
            sources.ForEach(source => source.Volume = slider.value);
    }

    protected override void OnStart()
    {
        Get<ProgressBar>()?.onChange.Add(Follow);
        Follow();
    }
}

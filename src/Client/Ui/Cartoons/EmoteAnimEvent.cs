using Zvk.Engine.Audio;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>A puppet moves or a sound plays at a certain time of a scene.</summary>
internal sealed class EmoteAnimEvent(float startTime, string function)
{
    public readonly float startTime = startTime;
    public readonly string function = function;

    /// <summary>The puppet and its move, separated by a comma.</summary>
    public string anim = "";

    public AudioClip? clip;

    /// <summary>The event has been carried out.</summary>
    public bool trigger;

    /// <summary>The scene waits for a tap before this event.</summary>
    public bool block;
}

using Zvk.Engine.Audio;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>Somebody moves or speaks at some moment of a scene.</summary>
internal sealed class EmoteAnimEvent(float startTime, string function)
{
    public readonly float startTime = startTime;
    public readonly string function = function;

    /// <summary>Who, and the move, with a comma between them.</summary>
    public string anim = "";

    public AudioClip? clip;

    /// <summary>The event has taken place.</summary>
    public bool trigger;

    /// <summary>The scene waits for a tap before it.</summary>
    public bool block;
}

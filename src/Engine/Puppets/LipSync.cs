using Zvk.Engine.Audio;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Puppets;

/// <summary>
/// Opens a puppet's mouth according to the volume of a voice. The vowels merely alternate from syllable to syllable. While it is disabled,
/// the puppet's moves control the mouth.
/// </summary>
public sealed class LipSync : Component
{
    /// <summary>The volume from which on the mouth is open, and the one from which on it is wide open.</summary>
    private const float OpenVolume = 0.03f;
    private const float WideOpenVolume = 0.11f;

    /// <summary>The shortest time between two mouths, in seconds: faster changes would flicker.</summary>
    private const float ShortestTime = 0.08f;

    private static readonly string[] _smallVowels = ["e", "u"];
    private static readonly string[] _largeVowels = ["a", "o", "a"];

    private int _syllable;
    private float _mouthTime;
    private bool _isOpen;

    public PuppetPlayer? Player { get; set; }
    public AudioSource? Voice { get; set; }

    protected override void OnFrame()
    {
        if (Player is not { } player || Voice is not { } voice)
            return;
        // While the voice is paused, the mouth stays as it is.
        if (!voice.IsPlaying && voice.Time > 0)
            return;
        player.IsSpeaking = voice.IsPlaying;
        _mouthTime += Clock.UnscaledDelta;
        if (!voice.IsPlaying)
            player.Mouth = "";
        else if (_mouthTime >= ShortestTime)
            (player.Mouth, _mouthTime) = (MouthFor(voice.Loudness), 0);
    }

    protected override void OnDisabled()
    {
        if (Player is { } player)
            (player.IsSpeaking, player.Mouth) = (false, "");
    }

    private string MouthFor(float loudness)
    {
        if (loudness < OpenVolume)
        {
            _isOpen = false;
            return "m";
        }
        if (!_isOpen)
            _syllable++;
        _isOpen = true;
        var vowels = loudness < WideOpenVolume ? _smallVowels : _largeVowels;
        return vowels[_syllable % vowels.Length];
    }
}

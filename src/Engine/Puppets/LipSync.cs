using Zvk.Engine.Audio;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Puppets;

/// <summary>
/// Opens a puppet's mouth as far as a voice is loud. Each syllable has another vowel, since nobody reads lips. Switched off,
/// it leaves the mouth to the moves.
/// </summary>
public sealed class LipSync : Component
{
    /// <summary>How loud a voice is when the lips part, and when the mouth is wide open.</summary>
    private const float Parted = 0.03f;
    private const float Wide = 0.11f;

    /// <summary>Seconds for which a mouth stays at the least: faster it would flicker.</summary>
    private const float Shortest = 0.08f;

    private static readonly string[] _small = ["e", "u"];
    private static readonly string[] _large = ["a", "o", "a"];

    private int _syllable;
    private float _age;
    private bool _isOpen;

    public PuppetPlayer? Player { get; set; }
    public AudioSource? Voice { get; set; }

    protected override void OnFrame()
    {
        if (Player is not { } player || Voice is not { } voice)
            return;
        // A voice that is held in mid-word keeps the mouth as it is.
        if (!voice.IsPlaying && voice.Time > 0)
            return;
        player.IsSpeaking = voice.IsPlaying;
        _age += Clock.UnscaledDelta;
        if (!voice.IsPlaying)
            player.Mouth = "";
        else if (_age >= Shortest)
            (player.Mouth, _age) = (MouthFor(voice.Loudness), 0);
    }

    protected override void OnDisabled()
    {
        if (Player is { } player)
            (player.IsSpeaking, player.Mouth) = (false, "");
    }

    private string MouthFor(float loudness)
    {
        if (loudness < Parted)
        {
            _isOpen = false;
            return "m";
        }
        if (!_isOpen)
            _syllable++;
        _isOpen = true;
        var vowels = loudness < Wide ? _small : _large;
        return vowels[_syllable % vowels.Length];
    }
}

using Zvk.Engine.Assets;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Animation;

/// <summary>
/// Reads the text form of animation clips:
/// <code>
/// wrap: Loop                               or Hold, or Once, which is the default
/// length: 2                                in seconds; by default up to the last key or event
/// . at.y: 0 0, 1 12, 2 0                   the object itself: at, turn, scale, active
/// Arm/Hand turn.z: 0 0, 0.5 30, 1 0        an object below it
/// Arm rotation.w: 0 1, 1 0.7               a rotation as a quaternion x y z w, as models have it
/// Lamp SpriteRenderer.Color.a: 0 1, 1 0    a member of a component, and its part: x y z w or r g b a
/// event: 0.5 PlayAnim Mira,hello           calls a method with a text
/// event: 1.5 PlayClip @Audio/Voice/01_Mira calls a method with an asset of the game
/// </code>
/// </summary>
public sealed class ClipText
{
    private const string Parts = "xyzwrgba";

    private readonly record struct Call(float Time, string Function, string Argument);

    private readonly List<AnimationTrack> _tracks = [];
    private readonly List<Call> _calls = [];
    private WrapMode _wrap;
    private float _length;

    /// <summary>The paths of the assets that the events pass on.</summary>
    public string[] References => [.. _calls.Where(static call => call.Argument.StartsWith('@')).Select(static call => call.Argument[1..]).Distinct()];

    /// <exception cref="TemplateException">A line has none of these forms.</exception>
    public static ClipText Parse(string file, string text)
    {
        var clip = new ClipText();
        int number = 0, loop = 0;
        foreach (var raw in text.Split('\n'))
        {
            number++;
            var line = raw.Trim();
            if (line == "" || line[0] == '#')
                continue;
            var colon = line.IndexOf(':');
            if (colon < 0 || !clip.ReadLine(line[..colon].Trim(), line[(colon + 1)..].Trim()))
                throw new TemplateException(file, number, $"\"{line}\" is no part of an animation clip");
            if (clip._wrap == WrapMode.Loop && loop == 0)
                loop = number;
        }
        if (loop > 0 && clip.Build(file, static _ => null).Length is > 0 and < AnimationClip.ShortestLoop)
            throw new TemplateException(file, loop, "a clip that loops takes a millisecond at least");
        return clip;
    }

    internal AnimationClip Build(string name, Func<string, Asset?> find) => new(name, _tracks, _calls.ConvertAll(call => call.Argument.StartsWith('@')
        ? new AnimationEvent(call.Time, call.Function, Object: find(call.Argument[1..]))
        : new AnimationEvent(call.Time, call.Function, call.Argument)), _length, _wrap);

    private bool ReadLine(string name, string value)
    {
        switch (name)
        {
            case "wrap":
                return Enum.TryParse(value, out _wrap);
            case "length":
                return ValueText.TryParse(typeof(float), value, out var length) && (_length = (float)length!) > 0;
            case "event":
                var words = value.Split(' ', 3, StringSplitOptions.TrimEntries);
                if (words.Length < 2 || !ValueText.TryParse(typeof(float), words[0], out var time))
                    return false;
                _calls.Add(new((float)time!, words[1], words.Length > 2 ? words[2] : ""));
                return true;
            default:
                return name.LastIndexOf(' ') is > 0 and var space && AnimationCurve.TryParse(value, out var curve) && AddTrack(name[..space].Trim(), name[(space + 1)..], curve!);
        }
    }

    private bool AddTrack(string path, string member, AnimationCurve curve)
    {
        var part = 0;
        if (member.Length > 2 && member[^2] == '.')
        {
            part = Parts.IndexOf(member[^1]);
            member = member[..^2];
        }
        if (part < 0)
            return false;
        var track = _tracks.Find(track => track.Path == path && track.Member == member);
        if (track is null)
            _tracks.Add(track = new(path, member, new AnimationCurve?[4]));
        track.Parts[part % 4] = curve;
        return true;
    }
}

/*
 * Turns the JSON of a move into a FigureMove, with the names of parts, sets and choices replaced
 * by their indexes in the drawing. Read goes through the keys once, in order, and sorts what they
 * hold into a list of poses for each part and one list of shows for the whole move. A loop is then
 * checked by CheckEnd, which needs the finished move. The first mistake ends the reading with an
 * exception made from the JSON value at fault. Nothing is kept between moves, so one reader serves
 * a whole figure.
 */
using System.Numerics;
using System.Text.Json;
using Zvk.Engine.Puppets;

namespace Zvk.Packer.Figures;

/// <summary>Reads the moves of a figure, and checks them against the parts and sets of its drawing.</summary>
internal sealed class MovesReader(CutOut drawing)
{
    public FigureMove Read(string name, JsonSource source)
    {
        source.Allow("frames", "loop", "hit", "hold", "stride", "keys");
        var length = source.Need("frames");
        var frames = length.Number >= 1 && float.IsInteger(length.Number) ? (int)length.Number : throw length.Wrong("a move has to last one frame or more, and only whole ones");
        var keys = source.Need("keys") is { Items.Count: > 0 } list ? list.Items : throw source.Wrong($"{name} has no list of keys");
        // One list for each part, in the order of the drawing's parts. A part that no key names
        // keeps an empty list, so the indexes of Keys still match those of the parts.
        var poses = drawing.Parts.ConvertAll(static _ => new List<MoveKey>());
        var shows = new List<ShowKey>();
        var next = 0;
        foreach (var key in keys)
        {
            key.Allow("frame", "ease", "show", "parts");
            // Frames have to rise strictly: after a key at 4, the next may be at 5 at the
            // earliest. The upper end is included, so a move of 12 frames may have a key at 12,
            // though its drawn frames are 0 to 11.
            var frame = ReadFrame(key.Need("frame"), next, frames);
            var ease = ReadEase(key.Member("ease"));
            foreach (var (set, choice) in key.Member("show")?.Members ?? [])
                shows.Add(ReadShow(frame, set, choice));
            // The ease belongs to the key, so each part posed in it gets the same one.
            foreach (var (part, pose) in key.Member("parts")?.Members ?? [])
                poses[IndexOf(part, pose)].Add(ReadPose(frame, ease, pose));
            next = frame + 1;
        }
        // Hit and Hold are -1 when left out, which is the number of no frame.
        var move = new FigureMove
        {
            Name = name,
            Frames = frames,
            Loop = source.Member("loop") is { } loop && (loop.Type is JsonTokenType.True or JsonTokenType.False ? loop.Type == JsonTokenType.True : throw loop.Wrong("a loop is true or false")),
            Hit = source.Member("hit") is { } hit ? ReadFrame(hit, 0, frames) : -1,
            Hold = source.Member("hold") is { } hold ? ReadFrame(hold, 0, frames) : -1,
            Stride = source.Member("stride")?.Number ?? 0,
            Keys = [.. poses.Select(static part => part.ToArray())],
            Shows = [.. shows],
        };
        if (move.Loop)
            CheckEnd(move, keys);
        return move;
    }

    /// <summary>Throws for a loop that doesn't end as it begins: it would jump each time.</summary>
    private void CheckEnd(FigureMove move, List<JsonSource> keys)
    {
        if (keys[^1].Need("frame").Number != move.Frames)
            throw keys[^1].Wrong($"{move.Name} is a loop: its last key has to be at frame {move.Frames}, and like the first");
        for (var i = 0; i < move.Keys.Length; i++)
        {
            // Only parts with two keys or more can differ. Frame and ease are set equal first, so
            // that just angle, offset and scale are compared.
            if (move.Keys[i] is [var first, .., var last] && first != last with { Frame = first.Frame, Ease = first.Ease })
            {
                var part = drawing.Parts[i].Name;
                // Points at the last pose of this part; there is one, since the part has keys.
                throw keys.Select(key => key.Member("parts")?.Member(part)).Last(static pose => pose is not null)!.Wrong($"{move.Name} is a loop, but {part} doesn't end as it begins");
            }
        }
    }

    private static int ReadFrame(JsonSource source, int first, int last) =>
        source.Number >= first && source.Number <= last && float.IsInteger(source.Number)
            ? (int)source.Number
            : throw source.Wrong($"frame {source.Json} has to be a whole number from {first} to {last} here");

    private static MoveEase ReadEase(JsonSource? source) => source?.Text switch
    {
        "in" => MoveEase.In,
        "out" => MoveEase.Out,
        "both" => MoveEase.Both,
        _ => source is null ? MoveEase.None : throw source.Wrong($"there is no ease {source.Json}: there are in, out and both"),
    };

    private ShowKey ReadShow(int frame, string name, JsonSource choice)
    {
        var set = drawing.Sets.FindIndex(set => set.Name == name);
        if (set < 0)
            throw choice.Wrong($"the drawing has no {name}-…: there are {string.Join(", ", drawing.Sets.Select(static set => set.Name))}");
        var choices = drawing.Sets[set].Choices;
        // "none" gives -1, unless the set has a choice of that name.
        var index = Array.IndexOf(choices, choice.Text);
        return index >= 0 || choice.Text == "none"
            ? new(frame, set, index)
            : throw choice.Wrong($"{name} can't show {choice.Json}: there are {string.Join(", ", choices)} and none");
    }

    private int IndexOf(string name, JsonSource pose) =>
        drawing.Parts.FindIndex(part => part.Name == name) is >= 0 and var index ? index : throw pose.Wrong($"the drawing has no part {name}");

    private static MoveKey ReadPose(int frame, MoveEase ease, JsonSource source)
    {
        source.Allow("angle", "dx", "dy", "scale");
        var offset = new Vector2(source.Member("dx")?.Number ?? 0, source.Member("dy")?.Number ?? 0);
        return new(frame, ease, source.Member("angle")?.Number ?? 0, offset, ReadScale(source.Member("scale")));
    }

    /// <summary>
    /// One number scales both axes: 1.2 becomes (1.2, 1.2). Without a scale the size stays as
    /// drawn.
    /// </summary>
    private static Vector2 ReadScale(JsonSource? source) => source switch
    {
        null => Vector2.One,
        { Items: [var x, var y] } => new(x.Number, y.Number),
        _ => new(source.Number),
    };
}

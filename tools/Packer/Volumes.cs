using System.Globalization;

namespace Zvk.Packer;

/// <summary>
/// How loud sounds are beside each other. Each line of the list names a sound below its folder and its share of the full
/// volume; the others play as they are.
/// </summary>
public sealed class Volumes
{
    public const string Place = "Audio/volumes.txt";

    private readonly Dictionary<string, float> _shares = [];

    /// <param name="mistakes">Takes what is wrong in the list.</param>
    public Volumes(string folder, List<Mistake> mistakes)
    {
        var list = Path.Combine(folder, Place);
        if (!File.Exists(list))
            return;
        Sources = [list];
        var line = 0;
        foreach (var text in File.ReadLines(list))
        {
            line++;
            if (text.Trim() == "" || text[0] == '#')
                continue;
            var words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words.Length != 2 || !float.TryParse(words[1], CultureInfo.InvariantCulture, out var share) || share is not (>= 0 and <= 1))
                mistakes.Add(new(list, line, $"\"{text}\" is no sound and a volume from 0 to 1"));
            else if (Path.Combine(Path.GetDirectoryName(list)!, words[0]) is var sound && !File.Exists(sound + ".ogg") && !File.Exists(sound + ".wav"))
                mistakes.Add(new(list, line, $"there is no sound {words[0]}"));
            else
                _shares["Audio/" + words[0]] = share;
        }
    }

    /// <summary>The list, if there is one: sounds are packed anew when it changes.</summary>
    public string[] Sources { get; } = [];

    public float Of(string path) => _shares.GetValueOrDefault(path, 1);
}

using System.Globalization;

namespace Zvk.Packer;

/// <summary>
/// How loud sounds are compared with each other. Each line of the list names a sound in its folder and a volume from 0 to 1; sounds that it
/// doesn't name play at full volume.
/// </summary>
public sealed class Volumes
{
    public const string Place = "Audio/volumes.txt";

    private readonly Dictionary<string, float> _volumes = [];

    /// <param name="mistakes">What is wrong in the list is added here.</param>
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
            if (words.Length != 2 || !float.TryParse(words[1], CultureInfo.InvariantCulture, out var volume) || volume is not (>= 0 and <= 1))
                mistakes.Add(new(list, line, $"\"{text}\" is no sound and a volume from 0 to 1"));
            else if (Path.Combine(Path.GetDirectoryName(list)!, words[0]) is var sound && !File.Exists(sound + ".ogg") && !File.Exists(sound + ".wav"))
                mistakes.Add(new(list, line, $"there is no sound {words[0]}"));
            else if (!_volumes.TryAdd("Audio/" + words[0], volume))
                mistakes.Add(new(list, line, $"{words[0]} has a volume already"));
        }
    }

    /// <summary>The list, if there is one: sounds are packed again when it changes.</summary>
    public string[] Sources { get; } = [];

    public float Of(string path) => _volumes.GetValueOrDefault(path, 1);
}

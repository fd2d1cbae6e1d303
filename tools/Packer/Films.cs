using Zvk.Engine.Assets;
using Zvk.Engine.Films;

namespace Zvk.Packer;

/// <summary>A film is two files of one name: an animated WebP, and an Ogg Vorbis beside it unless the film is silent.</summary>
internal static class Films
{
    public const string Ending = ".webp";

    /// <summary>Whether a sound file belongs to the film beside it.</summary>
    public static bool HasSound(string file) => Path.GetExtension(file) == ".ogg" && File.Exists(Path.ChangeExtension(file, Ending));

    public static Item Plan(string file, string path)
    {
        var sound = Path.ChangeExtension(file, ".ogg");
        string[] sources = File.Exists(sound) ? [file, sound] : [file];
        return new(path, AssetKind.Film, sources, () => Film.Write(ReadPictures(file), sources.Length > 1 ? Game.ReadSound(sound) : []));
    }

    private static byte[] ReadPictures(string file)
    {
        var pictures = File.ReadAllBytes(file);
        var film = Film.Read(Path.GetFileName(file), pictures)
            ?? throw new Mistake(file, 1, $"this is no film: an animated WebP is wanted, at most {Film.LargestSide} pixels wide and high");
        return film.IsWhole() ? pictures : throw new Mistake(file, 1, "this film is damaged, or cut short");
    }
}

using Zvk.Engine.Templates;
using Zvk.Engine.Text;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Labels;

/// <summary>
/// A font made of pictures: digits drawn by hand, or small signs that stand for a few characters.
/// With a dynamic font set it only passes that one on.
/// </summary>
public sealed class WidgetFont : Component
{
    public Font? dynamicFont;
    public Atlas? atlas;

    /// <summary>The name of an atlas among the game's; setting another one brings it along.</summary>
    public string atlasPath
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            atlas = Atlas.Find(value);
        }
    } = "";

    /// <summary>Gives the game's picture font of a name; the game sets it at start.</summary>
    public static Func<string, WidgetFont?>? Source { get; set; }

    /// <summary>The font size at which the pictures have their own size.</summary>
    public int size = 32;

    public List<FontPicture> characters = [];

    /// <summary>The picture whose text begins there, the longest first; below 0 when there is none.</summary>
    internal int Find(string text, int index)
    {
        var best = -1;
        for (var i = 0; i < characters.Count; i++)
        {
            var sign = characters[i].text;
            if (sign != "" && (best < 0 || sign.Length > characters[best].text.Length) && string.CompareOrdinal(text, index, sign, 0, sign.Length) == 0)
                best = i;
        }
        return best;
    }

    /// <summary>Puts pictures in the place of the letters they stand for. Letters without one are left out.</summary>
    internal void Replace(string text, List<Letter> letters)
    {
        var kept = 0;
        var next = 0;
        for (var i = 0; i < letters.Count; i++)
        {
            var letter = letters[i];
            if (letter.Index < next)
                continue;
            var changed = letter;
            if (letter.Code != '\n')
            {
                var found = Find(text, letter.Index);
                if (found < 0 && letter.Code != ' ')
                    continue;
                if (found >= 0)
                {
                    changed.Picture = found + 1;
                    next = letter.Index + characters[found].text.Length;
                }
            }
            letters[kept++] = changed;
        }
        letters.RemoveRange(kept, letters.Count - kept);
    }

    /// <summary>The way to the next letter at the font's own size.</summary>
    internal float Advance(in Letter letter)
    {
        if (letter.Picture == 0)
            return letter.Code == ' ' ? size * 0.3f : 0;
        var character = characters[letter.Picture - 1];
        return character.advance > 0 ? character.advance : (atlas.Alive()?.GetSprite(character.sprite)?.width ?? 0) * (atlas?.pixelSize ?? 1);
    }

    internal AtlasSprite? Picture(in Letter letter) => letter.Picture == 0 ? null : atlas.Alive()?.GetSprite(characters[letter.Picture - 1].sprite);
}

/// <summary>The picture that stands for a character, or for several in a row.</summary>
[OwnedData]
public sealed class FontPicture
{
    public string text = "";

    /// <summary>Its name in the atlas.</summary>
    public string sprite = "";

    /// <summary>Units to the next picture; 0 for its own width.</summary>
    public float advance;
}

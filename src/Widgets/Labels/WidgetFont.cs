using Zvk.Engine.Templates;
using Zvk.Engine.Text;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Labels;

/// <summary>
/// A font made of sprites: digits drawn by hand, or symbols that stand for a few characters. If <see cref="dynamicFont"/> is set, that font
/// draws the text instead.
/// </summary>
public sealed class WidgetFont : Component
{
    public Font? dynamicFont;
    public Atlas? atlas;

    /// <summary>The name of one of the game's atlases. Setting it also sets <see cref="atlas"/>.</summary>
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

    /// <summary>Finds one of the game's sprite fonts by its name. The game sets it at start.</summary>
    public static Func<string, WidgetFont?>? Source { get; set; }

    /// <summary>The font size at which the sprites have their native size.</summary>
    public int size = 32;

    public List<FontPicture> characters = [];

    /// <summary>
    /// The index of the sprite whose text stands at a position of the text, the longest first; below 0 when there is none.
    /// </summary>
    internal int Find(string text, int index)
    {
        var best = -1;
        for (var i = 0; i < characters.Count; i++)
        {
            var symbol = characters[i].text;
            if (symbol != "" && (best < 0 || symbol.Length > characters[best].text.Length) && string.CompareOrdinal(text, index, symbol, 0, symbol.Length) == 0)
                best = i;
        }
        return best;
    }

    /// <summary>Replaces characters by the sprites that stand for them, and removes those that have none.</summary>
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

    /// <summary>The distance to the next character at the font's native size.</summary>
    internal float Advance(in Letter letter)
    {
        if (letter.Picture == 0)
            return letter.Code == ' ' ? size * 0.3f : 0;
        var character = characters[letter.Picture - 1];
        return character.advance > 0 ? character.advance : (atlas.Alive()?.GetSprite(character.sprite)?.width ?? 0) * (atlas?.pixelSize ?? 1);
    }

    internal AtlasSprite? Picture(in Letter letter) => letter.Picture == 0 ? null : atlas.Alive()?.GetSprite(characters[letter.Picture - 1].sprite);
}

/// <summary>The sprite that stands for one character, or for several in a row.</summary>
[OwnedData]
public sealed class FontPicture
{
    public string text = "";

    /// <summary>The name of the sprite in the atlas.</summary>
    public string sprite = "";

    /// <summary>Units to the next character; 0 for the sprite's own width.</summary>
    public float advance;
}

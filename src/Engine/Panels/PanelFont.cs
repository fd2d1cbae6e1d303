using System.Runtime.InteropServices;
using ImGuiNET;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;

namespace Zvk.Engine.Panels;

/// <summary>The letters of all panels: only those that were ever written, in a size that fits the window.</summary>
internal sealed unsafe class PanelFont
{
    /// <summary>How large letters are: a share of the window's height, and of its width where that is narrow.</summary>
    private const float ShareOfHeight = 0.024f, ShareOfWidth = 0.0135f;
    private const float Smallest = 12;

    private readonly SortedSet<char> _known = [];
    private readonly byte[] _file;
    private float _size;
    private bool _isStale = true;

    /// <param name="font">One file of it draws all: the last that has Chinese words, which come with Latin letters.</param>
    public PanelFont(Font font)
    {
        _file = (Array.FindLast(font.Faces, static face => face.Find('确') != FontGlyph.Missing) ?? font.Faces[0]).ReadFile();
        for (var letter = ' '; letter <= '~'; letter++)
            _known.Add(letter);
    }

    public void Learn(string text)
    {
        foreach (var letter in text)
        {
            if (letter > '~')
                _isStale |= _known.Add(letter);
        }
    }

    /// <summary>Draws the letters anew if any are missing or the window changed. Only between two frames.</summary>
    public void Fit(PanelPicture picture)
    {
        var size = MathF.Round(Math.Max(Smallest, Math.Min(Screen.Height * ShareOfHeight, Screen.Width * ShareOfWidth)));
        if (!_isStale && size == _size)
            return;
        (_isStale, _size) = (false, size);
        var fonts = ImGui.GetIO().Fonts;
        fonts.Clear();
        // Pairs of the first and the last of a range; 0 ends them.
        ushort[] ranges = [.. _known.SelectMany(static letter => new ushort[] { letter, letter }), 0];
        var settings = new ImFontConfigPtr(ImGuiNative.ImFontConfig_ImFontConfig()) { FontDataOwnedByAtlas = false };
        fixed (byte* file = _file)
        fixed (ushort* range = ranges)
        {
            fonts.AddFontFromMemoryTTF((nint)file, _file.Length, size, settings, (nint)range);
            fonts.GetTexDataAsRGBA32(out byte* pixels, out var width, out var height);
            var texture = new Texture(width, height, "Letters of panels");
            new ReadOnlySpan<byte>(pixels, width * height * 4).CopyTo(MemoryMarshal.AsBytes(texture.Picture!.Pixels.AsSpan()));
            picture.Letters = texture;
        }
        settings.Destroy();
        // It points at what was only lent.
        fonts.ClearInputData();
        fonts.ClearTexData();
    }
}

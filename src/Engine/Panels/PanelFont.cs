using System.Runtime.InteropServices;
using ImGuiNET;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;

namespace Zvk.Engine.Panels;

/// <summary>The font of all panels. It contains only characters that were ever shown, in a size that fits the window.</summary>
internal sealed unsafe class PanelFont
{
    /// <summary>The font's size as a fraction of the window's height, or of its width if the window is narrow.</summary>
    private const float ShareOfHeight = 0.024f, ShareOfWidth = 0.0135f;
    private const float Smallest = 12;

    private readonly SortedSet<char> _characters = [];
    private readonly byte[] _file;
    private float _size;
    private bool _isStale = true;

    /// <param name="font">ImGui takes one font file: the last one in this font that has Chinese characters, since it has Latin ones too.</param>
    public PanelFont(Font font)
    {
        _file = (Array.FindLast(font.Faces, static face => face.Find('确') != FontGlyph.Missing) ?? font.Faces[0]).ReadFile();
        for (var character = ' '; character <= '~'; character++)
            _characters.Add(character);
    }

    /// <summary>Makes sure that the font has all characters of a text from the next frame on.</summary>
    public void AddCharacters(string text)
    {
        foreach (var character in text)
        {
            if (character > '~')
                _isStale |= _characters.Add(character);
        }
    }

    /// <summary>Builds the font again if it lacks characters or the window's size has changed. Only between two frames.</summary>
    public void Fit(PanelPicture picture)
    {
        var size = MathF.Round(Math.Max(Smallest, Math.Min(Screen.Height * ShareOfHeight, Screen.Width * ShareOfWidth)));
        if (!_isStale && size == _size)
            return;
        (_isStale, _size) = (false, size);
        var fonts = ImGui.GetIO().Fonts;
        fonts.Clear();
        // Ranges of characters, each by its first and last one, and a 0 at the end.
        ushort[] ranges = [.. _characters.SelectMany(static character => new ushort[] { character, character }), 0];
        var settings = new ImFontConfigPtr(ImGuiNative.ImFontConfig_ImFontConfig()) { FontDataOwnedByAtlas = false };
        fixed (byte* file = _file)
        fixed (ushort* range = ranges)
        {
            fonts.AddFontFromMemoryTTF((nint)file, _file.Length, size, settings, (nint)range);
            fonts.GetTexDataAsRGBA32(out byte* pixels, out var width, out var height);
            var texture = new Texture(width, height, "Panel font");
            new ReadOnlySpan<byte>(pixels, width * height * 4).CopyTo(MemoryMarshal.AsBytes(texture.Picture!.Pixels.AsSpan()));
            picture.FontTexture = texture;
        }
        settings.Destroy();
        // ImGui must not keep pointers to the arrays above.
        fonts.ClearInputData();
        fonts.ClearTexData();
    }
}

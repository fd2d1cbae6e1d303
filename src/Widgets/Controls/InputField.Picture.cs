using System.Numerics;
using System.Text;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Controls;

// What the field shows: the part of its text that fits into the label, the selection and the caret.
public sealed partial class InputField
{
    private const float BlinkTime = 0.5f;

    private int _firstShown;
    private string _normalSprite = "";

    /// <summary>Shown for each character of a password. Many fonts have only the small dot.</summary>
    private char Dot => label?.UsedFont?.Advance('●') == 0 ? '•' : '●';

    private void ShowFocus(bool on)
    {
        if (focusSprite == "" || Get<SpriteWidget>() is not { } background)
            return;
        if (on)
            _normalSprite = background.spriteName;
        background.spriteName = on ? focusSprite : _normalSprite;
    }

    /// <summary>The text to show if the label were wide enough: the value, or its dots, with the composed text at the caret.</summary>
    private string Visible()
    {
        var text = _value.Insert(Math.Min(_caret, _value.Length), _composition);
        return inputType == InputType.Password ? new string(Dot, text.Length) : text;
    }

    private void Show()
    {
        if (!_isReady || !label.IsAlive())
            return;
        var text = Visible();
        var usesDefault = text == "";
        label.color = (usesDefault ? _defaultColor : textColor) with { A = label.alpha };
        _firstShown = usesDefault ? 0 : IsMultiLine ? FirstLine(text) : FirstVisible(text);
        label.text = usesDefault ? _defaultText : text[_firstShown..];
        ShowSelection();
    }

    /// <summary>The index of the first character to show: a text longer than its label scrolls with the caret.</summary>
    private int FirstVisible(string text)
    {
        if (label!.UsedFont is not { } font)
            return 0;
        var end = Math.Min(_caret + _composition.Length, text.Length);
        var first = Math.Max(Math.Min(_firstShown, end), FirstBefore(end));
        // With free space at the end, scroll back.
        return Math.Min(first, FirstBefore(text.Length));

        // The first of the characters that fit into the label if the text ended at `last`.
        int FirstBefore(int last)
        {
            var freeWidth = label.width - 2 + label.Spacing.X;
            while (last > 0)
            {
                var start = last > 1 && char.IsSurrogatePair(text, last - 2) ? last - 2 : last - 1;
                freeWidth -= font.Advance(Rune.TryGetRuneAt(text, start, out var rune) ? rune.Value : text[start]) * label.fontSize + label.Spacing.X;
                if (freeWidth < 0)
                    break;
                last = start;
            }
            return last;
        }
    }

    /// <summary>The first character to show in a field with several lines: a text higher than its label scrolls line by line.</summary>
    private int FirstLine(string text)
    {
        var end = Math.Min(_caret + _composition.Length, text.Length);
        if (end < _firstShown)
            _firstShown = 0;
        while (true)
        {
            label!.text = text[_firstShown..];
            var lines = label.Block.Lines;
            if (lines.Count < 2 || LetterOf(end) <= lines[^1].End)
                return _firstShown;
            _firstShown = CharacterOf(lines[1].Start);
        }
    }

    private void ShowSelection()
    {
        if (!label.IsAlive())
            return;
        if (!isSelected)
        {
            label.Selection = null;
            return;
        }
        var showsCaret = (Clock.UnscaledTime - _blinkFrom) % (2 * BlinkTime) < BlinkTime;
        var (from, to) = Selected;
        var cursor = _composition == "" ? 0 : TextInput.CompositionCursor;
        label.Selection = new(LetterOf(from), LetterOf(to), LetterOf(_caret + cursor), showsCaret, selectionColor, caretColor)
        {
            ComposedFrom = LetterOf(_caret),
            ComposedTo = LetterOf(_caret + _composition.Length),
        };
    }

    /// <summary>Converts an index in the value to an index among the label's letters.</summary>
    private int LetterOf(int character)
    {
        var letters = label!.Block.Letters;
        var letter = 0;
        while (letter < letters.Length && letters[letter].Index < character - _firstShown)
            letter++;
        return letter;
    }

    private int CharacterOf(int letter)
    {
        var letters = label!.Block.Letters;
        return _firstShown + (letter < letters.Length ? letters[letter].Index : label.text.Length);
    }

    private int CharacterAtPointer()
    {
        if (!label.IsAlive() || _value == "")
            return 0;
        var point = label.Transform.ToLocal(EventCamera.pointerPosition);
        return CharacterOf(TextPlaces.Nearest(label, new(point.X, point.Y)));
    }

    private int CharacterInNextLine(int direction)
    {
        var (line, x) = TextPlaces.Caret(label!, LetterOf(_caret));
        var (next, lines) = (line + direction, label!.Block.Lines);
        // Lines above and below may be out of view.
        if (next < 0)
            return Math.Max(0, _firstShown - 1);
        if (next >= lines.Count)
            return lines.Count > 0 ? CharacterOf(lines[^1].End + 1) : _value.Length;
        var (top, height) = TextPlaces.Line(label, next);
        return CharacterOf(TextPlaces.Nearest(label, new(x, top - height / 2)));
    }

    /// <summary>Lets the player's text arrive, and tells the input method where the caret is: it opens its list of candidates there.</summary>
    private void TakeText()
    {
        var (low, high) = (Vector2.Zero, Vector2.Zero);
        if (label.IsAlive() && EventCamera.current?.camera is { } camera)
        {
            var (line, x) = TextPlaces.Caret(label, LetterOf(_caret));
            var (top, height) = TextPlaces.Line(label, line);
            (low, high) = (InWindow(camera, new(x, top - height, 0)), InWindow(camera, new(x, top, 0)));
        }
        TextInput.Start(low, high - low);
    }

    private Vector2 InWindow(Camera camera, Vector3 point)
    {
        var pixel = camera.WorldToScreen(label!.Transform.ToWorld(point));
        return EventCamera.ToWindow(new(pixel.X, pixel.Y));
    }
}

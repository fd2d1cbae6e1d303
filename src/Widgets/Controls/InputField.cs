using System.Numerics;
using System.Text;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Controls;

public enum InputType
{
    Standard,

    /// <summary>Shown as dots, and never copied.</summary>
    Password,
}

/// <summary>Which characters an input takes.</summary>
public enum InputValidation
{
    None,
    Integer,
    Float,
    Alphanumeric,
}

/// <summary>
/// A text that the player writes. It is edited while it is selected; what an input method is still composing shows
/// underlined and is no part of the value yet.
/// </summary>
public sealed class InputField : Component
{
    private const float BlinkTime = 0.5f;

    /// <summary>Stands for a letter of a password.</summary>
    private const char Dot = '●';

    /// <summary>Shows the text; the one on this object or below it, unless another is set.</summary>
    public Label? label;

    public InputType inputType;
    public InputValidation validation;

    /// <summary>0 for as many as one likes.</summary>
    public int characterLimit;

    public Color textColor = Color.White;
    public Color caretColor = Color.White;
    public Color selectionColor = new(1, 0.87f, 0.55f, 0.5f);

    /// <summary>The sheet of the field while somebody writes in it.</summary>
    public string focusSprite = "";

    /// <summary>Where Tab leads, and Enter as long as nothing stands there.</summary>
    public InputField? next;

    /// <summary>Enter sends what was written, but the field stays selected, as in a chat.</summary>
    public bool goesOn;

    /// <summary>Told that Enter was pressed; in a label of many lines, with Control.</summary>
    public CallbackList onSubmit = new();

    public CallbackList onChange = new();

    /// <summary>Told that the field is no longer being edited.</summary>
    public CallbackList onDeselect = new();

    private string _value = "";
    private string _defaultText = "";
    private Color _defaultColor;
    private bool _ready;
    private int _caret;
    private int _mark;
    private int _first;
    private float _blinkFrom;
    private bool _isWritten;
    private string _composition = "";
    private string _restSprite = "";

    public string value
    {
        get => _value;
        set
        {
            var text = Accepted("", value ?? "", "");
            _caret = _mark = text.Length;
            if (_value == text)
                return;
            _value = text;
            Show();
            if (_ready)
                onChange.Run();
        }
    }

    /// <summary>Shown in the label's own colour while there is no value. The label's text at first, unless it is set.</summary>
    public string defaultText
    {
        get => _defaultText;
        set
        {
            _defaultText = value ?? "";
            Show();
        }
    }

    /// <summary>The field is being edited.</summary>
    [Momentary]
    public bool isSelected
    {
        get => IsActive && EventCamera.selectedObject == Owner;
        set
        {
            if (value != isSelected)
                EventCamera.selectedObject = value ? Owner : null;
        }
    }

    /// <summary>Where the next character goes, counted in characters.</summary>
    [Momentary]
    public int caretPosition
    {
        get => _caret;
        set => MoveCaret(value, extend: false);
    }

    public string selectedText => _value[Marked.From..Marked.To];

    private (int From, int To) Marked => (Math.Min(_caret, _mark), Math.Max(_caret, _mark));

    private bool HasLines => label is { multiLine: true, overflow: not Overflow.ShrinkContent } && label.maxLineCount != 1;

    public void SelectAll()
    {
        (_mark, _caret) = (0, _value.Length);
        Show();
    }

    /// <summary>Puts text in the place of what is selected, as far as the field takes it.</summary>
    public void Insert(string text)
    {
        var (from, to) = Marked;
        Replace(from, to, Accepted(_value[..from], text, _value[to..]));
    }

    /// <summary>Tells the submit list, and ends editing unless the text has lines.</summary>
    public void Submit()
    {
        onSubmit.Run();
        if (!HasLines && !goesOn)
            isSelected = false;
    }

    public void OnSelect(bool on)
    {
        _blinkFrom = Clock.UnscaledTime;
        _isWritten = on;
        ShowFocus(on);
        if (on)
        {
            _mark = _caret;
            var corner = Corner(0);
            TextInput.Start(corner, Corner(2) - corner);
        }
        else
        {
            TextInput.Stop();
            _composition = "";
            _mark = _caret;
        }
        Show();
        if (!on)
            onDeselect.Run();
    }

    public void OnPress(bool down)
    {
        if (down)
            MoveCaret(CharacterAtPointer(), Keyboard.Shift);
    }

    public void OnDrag(Vector2 way) => MoveCaret(CharacterAtPointer(), extend: true);

    public void OnDoubleClick() => SelectAll();

    public void OnKey(Key key)
    {
        switch (key)
        {
            case Key.Backspace:
                Delete(-1);
                break;
            case Key.Delete:
                Delete(1);
                break;
            case Key.Left:
                MoveCaret(_caret == _mark || Keyboard.Shift ? Step(-1) : Marked.From, Keyboard.Shift);
                break;
            case Key.Right:
                MoveCaret(_caret == _mark || Keyboard.Shift ? Step(1) : Marked.To, Keyboard.Shift);
                break;
            case Key.Up or Key.Down when HasLines:
                EventCamera.Use(key);
                MoveCaret(CharacterInNextLine(key == Key.Down ? 1 : -1), Keyboard.Shift);
                break;
            case Key.Home:
                MoveCaret(0, Keyboard.Shift);
                break;
            case Key.End:
                MoveCaret(_value.Length, Keyboard.Shift);
                break;
            case Key.Enter or Key.PadEnter when _composition == "":
                EventCamera.Use(key);
                if (HasLines && !Keyboard.Command)
                    Insert("\n");
                else if (next is { IsActive: true, value: "" })
                    next.isSelected = true;
                else
                    Submit();
                break;
            case Key.Tab when next is { IsActive: true } && !Keyboard.Shift:
                EventCamera.Use(key);
                next.isSelected = true;
                next.SelectAll();
                break;
            case Key.Escape:
                // With nothing written there is nothing to leave but the window.
                if (_value != "")
                    EventCamera.Use(key);
                isSelected = false;
                break;
            case Key.A when Keyboard.Command:
                SelectAll();
                break;
            case Key.V when Keyboard.Command:
                Insert(HasLines ? Clipboard.Text : Clipboard.Text.ReplaceLineEndings(" "));
                break;
            case Key.C or Key.X when Keyboard.Command && _caret != _mark && inputType != InputType.Password:
                Clipboard.Text = selectedText;
                if (key == Key.X)
                    Insert("");
                break;
        }
    }

    public void OnWrite(string text)
    {
        // What was being composed is written now.
        if (_composition != "")
        {
            _composition = "";
            Show();
        }
        Insert(text);
    }

    protected override void OnCreated()
    {
        label ??= Owner.GetBelow<Label>(includeInactive: true);
        if (label is null)
            return;
        // What the player writes is text, whatever brackets it has.
        label.inlineCodes = false;
        _defaultColor = label.color;
        if (_defaultText == "")
            _defaultText = label.text;
        _ready = true;
        Show();
    }

    protected override void OnFrame()
    {
        if (!isSelected)
            return;
        if (_composition != TextInput.Composition)
        {
            _composition = TextInput.Composition;
            Show();
        }
        ShowSelection();
    }

    protected override void OnDisabled()
    {
        if (EventCamera.selectedObject == Owner)
            EventCamera.selectedObject = null;
        // Nobody tells an object that has gone.
        if (_isWritten)
            OnSelect(false);
    }

    private void ShowFocus(bool on)
    {
        if (focusSprite == "" || Get<SpriteWidget>() is not { } sheet)
            return;
        if (on)
            _restSprite = sheet.spriteName;
        sheet.spriteName = on ? focusSprite : _restSprite;
    }

    private void Replace(int from, int to, string text)
    {
        if (from == to && text == "")
            return;
        _value = _value[..from] + text + _value[to..];
        _caret = _mark = from + text.Length;
        _blinkFrom = Clock.UnscaledTime;
        Show();
        onChange.Run();
    }

    private void Delete(int way)
    {
        if (_composition != "")
            return;
        var other = _caret == _mark ? Step(way) : _mark;
        Replace(Math.Min(_caret, other), Math.Max(_caret, other), "");
    }

    private void MoveCaret(int position, bool extend)
    {
        _caret = Math.Clamp(position, 0, _value.Length);
        if (!extend)
            _mark = _caret;
        _blinkFrom = Clock.UnscaledTime;
        Show();
    }

    /// <summary>The next place for the caret: never inside of a character that takes two.</summary>
    private int Step(int way)
    {
        var next = Math.Clamp(_caret + way, 0, _value.Length);
        return next > 0 && next < _value.Length && char.IsLowSurrogate(_value[next]) ? next + way : next;
    }

    /// <summary>What the field takes of a text that comes between two others.</summary>
    private string Accepted(string before, string text, string behind)
    {
        var all = new StringBuilder(before);
        foreach (var rune in text.EnumerateRunes())
        {
            if ((characterLimit <= 0 || all.Length + rune.Utf16SequenceLength + behind.Length <= characterLimit) && Accepts(rune, all, behind))
                all.Append(rune.ToString());
        }
        return all.ToString(before.Length, all.Length - before.Length);
    }

    private bool Accepts(Rune rune, StringBuilder before, string behind) => validation switch
    {
        // Nobody can read a number in wide digits, or with something before its sign.
        InputValidation.Integer or InputValidation.Float when !rune.IsAscii || behind.StartsWith('-') => false,
        InputValidation.Integer => Rune.IsDigit(rune) || rune.Value == '-' && before.Length == 0,
        InputValidation.Float => Rune.IsDigit(rune) || rune.Value == '-' && before.Length == 0 || rune.Value == '.' && !before.ToString().Contains('.') && !behind.Contains('.'),
        InputValidation.Alphanumeric => rune.IsAscii && Rune.IsLetterOrDigit(rune),
        _ => rune.Value == '\n' || !Rune.IsControl(rune),
    };

    /// <summary>The value as the label would show all of it, the composition at the caret.</summary>
    private string Visible()
    {
        var text = inputType == InputType.Password ? new string(Dot, _value.Length) : _value;
        return text.Insert(Math.Min(_caret, text.Length), _composition);
    }

    private void Show()
    {
        if (!_ready || !label.IsAlive())
            return;
        var text = Visible();
        var usesDefault = text == "";
        label.color = (usesDefault ? _defaultColor : textColor) with { A = label.alpha };
        _first = usesDefault || HasLines ? 0 : FirstVisible(text);
        label.text = usesDefault ? _defaultText : text[_first..];
        ShowSelection();
    }

    /// <summary>A line longer than its label shows the part around the caret.</summary>
    private int FirstVisible(string text)
    {
        if (label!.UsedFont is not { } font)
            return 0;
        var end = Math.Min(_caret + _composition.Length, text.Length);
        var first = Math.Max(Math.Min(_first, end), FirstBefore(end));
        // Room at the end means that something can come back at the beginning.
        return Math.Min(first, FirstBefore(text.Length));

        // The first character of as many as the label has room for, up to that one.
        int FirstBefore(int last)
        {
            var room = label.width - 2 + label.Spacing.X;
            while (last > 0)
            {
                var start = last > 1 && char.IsSurrogatePair(text, last - 2) ? last - 2 : last - 1;
                room -= font.Advance(Rune.TryGetRuneAt(text, start, out var rune) ? rune.Value : text[start]) * label.fontSize + label.Spacing.X;
                if (room < 0)
                    break;
                last = start;
            }
            return last;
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
        var shows = (Clock.UnscaledTime - _blinkFrom) % (2 * BlinkTime) < BlinkTime;
        var (from, to) = Marked;
        var cursor = _composition == "" ? 0 : TextInput.CompositionCursor;
        label.Selection = new(LetterOf(from), LetterOf(to), LetterOf(_caret + cursor), shows, selectionColor, caretColor)
        {
            ComposedFrom = LetterOf(_caret),
            ComposedTo = LetterOf(_caret + _composition.Length),
        };
    }

    /// <summary>The number of a letter in the label for a character of the value.</summary>
    private int LetterOf(int character)
    {
        var letters = label!.Block.Letters;
        var letter = 0;
        while (letter < letters.Length && letters[letter].Index < character - _first)
            letter++;
        return letter;
    }

    private int CharacterOf(int letter)
    {
        var letters = label!.Block.Letters;
        return _first + (letter < letters.Length ? letters[letter].Index : label.text.Length);
    }

    private int CharacterAtPointer()
    {
        if (!label.IsAlive() || _value == "")
            return 0;
        var place = label.Transform.ToLocal(EventCamera.pointerPosition);
        return CharacterOf(TextPlaces.Nearest(label, new(place.X, place.Y)));
    }

    private int CharacterInNextLine(int way)
    {
        var (line, x) = TextPlaces.Caret(label!, LetterOf(_caret));
        var next = line + way;
        if (next < 0 || next >= label!.Block.Lines.Count)
            return way < 0 ? 0 : _value.Length;
        var (top, height) = TextPlaces.Line(label, next);
        return CharacterOf(TextPlaces.Nearest(label, new(x, top - height / 2)));
    }

    /// <summary>Where the window shows a corner of the label: an input method opens its list beside it.</summary>
    private Vector2 Corner(int index)
    {
        if (label is null || EventCamera.current?.camera is not { } camera)
            return Vector2.Zero;
        var corner = camera.WorldToScreen(label.worldCorners[index]);
        return EventCamera.ToWindow(new(corner.X, corner.Y));
    }
}

/// <summary>Takes whatever is typed while its object is active, without being selected first: for consoles and search windows.</summary>
public sealed class DirectInput : Component
{
    private InputField? _field;

    protected override void OnStart() => _field = Get<InputField>();

    protected override void OnLateFrame()
    {
        if (_field.IsAlive() && EventCamera.selectedObject?.Get<InputField>() is null)
            _field.isSelected = true;
    }
}

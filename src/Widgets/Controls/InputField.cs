using System.Globalization;
using System.Numerics;
using System.Text;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;

namespace Zvk.Widgets.Controls;

public enum InputType
{
    Standard,

    /// <summary>Shown as dots, and can't be copied.</summary>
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
/// A text field. It can be edited while it is selected. What an input method is still composing is shown underlined and isn't part of the
/// value yet.
/// </summary>
public sealed partial class InputField : Component
{
    /// <summary>The label that shows the text. Unless it is set, the first one on this object or below it.</summary>
    public Label? label;

    public InputType inputType;
    public InputValidation validation;

    /// <summary>The most characters that the field takes; 0 for no limit.</summary>
    public int characterLimit;

    public Color textColor = Color.White;
    public Color caretColor = Color.White;
    public Color selectionColor = new(1, 0.87f, 0.55f, 0.5f);

    /// <summary>The sprite of the background while the field is selected; empty for no change.</summary>
    public string focusSprite = "";

    /// <summary>The field that Tab selects next. Enter selects it too while it is empty.</summary>
    public InputField? next;

    /// <summary>The field stays selected after Enter, as in a chat.</summary>
    public bool goesOn;

    /// <summary>Called when Enter is pressed; in a field with several lines, Enter with Control.</summary>
    public CallbackList onSubmit = new();

    public CallbackList onChange = new();

    /// <summary>Called when editing ends.</summary>
    public CallbackList onDeselect = new();

    private string _value = "";
    private string _defaultText = "";
    private Color _defaultColor;
    private bool _isReady;
    private int _caret;
    private int _selectionStart;
    private float _blinkFrom;
    private bool _isEdited;
    private string _composition = "";

    public string value
    {
        get => _value;
        set
        {
            var text = Accepted("", value ?? "", "");
            _caret = _selectionStart = text.Length;
            if (_value == text)
                return;
            _value = text;
            Show();
            if (_isReady)
                onChange.Run();
        }
    }

    /// <summary>
    /// The placeholder, shown in the label's own colour while there is no value. Unless it is set, the label's first text.
    /// </summary>
    public string defaultText
    {
        get => _defaultText;
        set
        {
            _defaultText = value ?? "";
            Show();
        }
    }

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

    /// <summary>The index in the value at which typed text is inserted.</summary>
    [Momentary]
    public int caretPosition
    {
        get => _caret;
        set => MoveCaret(value, extend: false);
    }

    public string selectedText => _value[Selected.From..Selected.To];

    private (int From, int To) Selected => (Math.Min(_caret, _selectionStart), Math.Max(_caret, _selectionStart));

    private bool IsMultiLine => label is { multiLine: true, overflow: not Overflow.ShrinkContent } && label.maxLineCount != 1;

    public void SelectAll()
    {
        (_selectionStart, _caret) = (0, _value.Length);
        Show();
    }

    /// <summary>
    /// Selects a text of one line, so that typing replaces it. One of several lines stays unselected: a whole page is too much to lose by a
    /// hasty double click.
    /// </summary>
    public void SelectLine()
    {
        if (!IsMultiLine)
            SelectAll();
    }

    /// <summary>Replaces the selected text, as far as the field accepts the new one.</summary>
    public void Insert(string text)
    {
        var (from, to) = Selected;
        Replace(from, to, Accepted(_value[..from], text, _value[to..]));
    }

    /// <summary>Calls <see cref="onSubmit"/> and ends editing, except in fields with several lines and those that go on.</summary>
    public void Submit()
    {
        onSubmit.Run();
        if (!IsMultiLine && !goesOn)
            isSelected = false;
    }

    public void OnSelect(bool on)
    {
        _blinkFrom = Clock.UnscaledTime;
        _isEdited = on;
        ShowFocus(on);
        if (on)
        {
            _selectionStart = _caret;
            TakeText();
        }
        else
        {
            TextInput.Stop();
            _composition = "";
            _selectionStart = _caret;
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

    public void OnDrag(Vector2 delta) => MoveCaret(CharacterAtPointer(), extend: true);

    public void OnDoubleClick() => SelectLine();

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
                MoveCaret(_caret == _selectionStart || Keyboard.Shift ? Step(-1) : Selected.From, Keyboard.Shift);
                break;
            case Key.Right:
                MoveCaret(_caret == _selectionStart || Keyboard.Shift ? Step(1) : Selected.To, Keyboard.Shift);
                break;
            case Key.Up or Key.Down when IsMultiLine:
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
                if (IsMultiLine && !Keyboard.Command)
                    Insert("\n");
                else if (next is { IsActive: true, value: "" })
                    GoTo(next);
                else
                    Submit();
                break;
            case Key.Tab when next is { IsActive: true } && !Keyboard.Shift:
                EventCamera.Use(key);
                GoTo(next);
                next.SelectLine();
                break;
            case Key.Escape:
                // In an empty field Escape also reaches the window, which closes.
                if (_value != "")
                    EventCamera.Use(key);
                isSelected = false;
                break;
            case Key.A when Keyboard.Command:
                SelectAll();
                break;
            // Scripts can call this as well. They must not get what the player has copied elsewhere, unless the player really pastes it.
            case Key.V when Keyboard.Command && (Keyboard.IsDown(key) || Keyboard.WasPressed(key)):
                Insert(IsMultiLine ? Clipboard.Text : Clipboard.Text.TrimEnd('\r', '\n').ReplaceLineEndings(" "));
                break;
            case Key.C or Key.X when Keyboard.Command && _caret != _selectionStart && inputType != InputType.Password:
                Clipboard.Text = selectedText;
                if (key == Key.X)
                    Insert("");
                break;
        }
    }

    public void OnWrite(string text)
    {
        // The input method has finished: the composed text arrives here.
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
        // Brackets that the player types are text, not codes.
        label.inlineCodes = false;
        _defaultColor = label.color;
        if (_defaultText == "")
            _defaultText = label.text;
        _isReady = true;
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
        TakeText();
    }

    protected override void OnDisabled()
    {
        if (EventCamera.selectedObject == Owner)
            EventCamera.selectedObject = null;
        // Inactive objects get no events, so nobody else ends editing.
        if (_isEdited)
            OnSelect(false);
    }

    private static void GoTo(InputField field)
    {
        field.isSelected = true;
        ScrollView.BringIntoView(field.Owner);
    }

    private void Replace(int from, int to, string text)
    {
        if (from == to && text == "")
            return;
        _value = _value[..from] + text + _value[to..];
        _caret = _selectionStart = from + text.Length;
        _blinkFrom = Clock.UnscaledTime;
        Show();
        onChange.Run();
    }

    private void Delete(int direction)
    {
        if (_composition != "")
            return;
        var other = _caret == _selectionStart ? Step(direction) : _selectionStart;
        Replace(Math.Min(_caret, other), Math.Max(_caret, other), "");
    }

    private void MoveCaret(int position, bool extend)
    {
        _caret = Math.Clamp(position, 0, _value.Length);
        if (!extend)
            _selectionStart = _caret;
        _blinkFrom = Clock.UnscaledTime;
        Show();
    }

    /// <summary>The next position of the caret, never within an emoji or between a letter and its accents.</summary>
    private int Step(int direction) => direction > 0
        ? _caret + StringInfo.GetNextTextElementLength(_value, _caret)
        : Array.FindLast(StringInfo.ParseCombiningCharacters(_value), start => start < _caret);

    /// <summary>The part of a text that the field accepts between what stands before and behind it.</summary>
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
        // A number with full-width digits can't be parsed, nor one with something before its sign.
        InputValidation.Integer or InputValidation.Float when !rune.IsAscii || behind.StartsWith('-') => false,
        InputValidation.Integer => Rune.IsDigit(rune) || rune.Value == '-' && before.Length == 0,
        InputValidation.Float => Rune.IsDigit(rune) || rune.Value == '-' && before.Length == 0 || rune.Value == '.' && !before.ToString().Contains('.') && !behind.Contains('.'),
        InputValidation.Alphanumeric => rune.IsAscii && Rune.IsLetterOrDigit(rune),
        _ => rune.Value == '\n' || !Rune.IsControl(rune),
    };
}

/// <summary>
/// Selects the input field on its object whenever no other field is selected, so that the player can type at once: for consoles and search
/// windows.
/// </summary>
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

/*
 * Links the side panel to the furniture box that is being edited. ConnectPanel attaches the
 * controls once, and from then on each change goes through a property to _box. In the other
 * direction, InitUI fills the controls whenever a piece has been opened. The buttons change the
 * mode, the lists of cells or furnitureTemplate, and Tick acts on a new template. Saving writes
 * only cells to the template, so the bounds and switches set here change just the open box.
 */
using System.Globalization;
using System.Numerics;
using Zvk.Client.Ui.Room;
using Zvk.Engine.Objects;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Stage.Editors;

// The side panel of the editor: its fields and buttons.
public sealed partial class FurnitureEdit
{
    private const string Attributes = "GroupAttr";

    /// <summary>
    /// Read once in ConnectPanel and empty without a source folder, in which case Choose does
    /// nothing.
    /// </summary>
    private string[] _pieces = [];
    private int _piece;

    /// <summary>
    /// Decides at saving whether the place cells are written, which happens only for a desk.
    /// Without an open box, reading gives the default and writing does nothing.
    /// </summary>
    public BoxTerm term
    {
        get => _box?.term ?? default;
        set => _box?.term = value;
    }

    public string boundX
    {
        get => Text(_box?.bound.X);
        set => SetBound(value, static (bound, length) => bound with { X = length });
    }

    public string boundY
    {
        get => Text(_box?.bound.Y);
        set => SetBound(value, static (bound, length) => bound with { Y = length });
    }

    /// <summary>
    /// OnTop shifts the place cells by this height on opening and back on saving, so a change in
    /// between leaves the marks where they are drawn but can alter the cells that are saved.
    /// </summary>
    public string boundZ
    {
        get => Text(_box?.bound.Z);
        set => SetBound(value, static (bound, length) => bound with { Z = length });
    }

    public bool allowFlip
    {
        get => _box is { allowFlip: true };
        set => _box?.allowFlip = value;
    }

    public bool interactiveFlip
    {
        get => _box is { interactiveFlip: true };
        set => _box?.interactiveFlip = value;
    }

    public bool allowInteractive
    {
        get => _box is { allowInteractive: true };
        set => _box?.allowInteractive = value;
    }

    public void OnClickButtonPlace() => SetMode(EditMode.Place);
    public void OnClickButtonOverlap() => SetMode(EditMode.Occupation);
    public void OnClickButtonPlaceClear() => Clear(_placeArea);
    public void OnClickButtonOverlapClear() => Clear(_occupationArea);
    public void OnClickButtonSave() => SaveTemplate();
    public void OnClickButtonOverlapSelectAll() => OccupationAllSelect();

    public void OnClickButtonNext() => Choose(1);
    public void OnClickButtonPrevious() => Choose(-1);

    /// <summary>Opens the next or the previous piece. It is read from the game's sources, so it shows what was saved there.</summary>
    private void Choose(int step)
    {
        if (_pieces.Length == 0)
            return;
        // The first click opens the piece at _piece, 0 at the start, whichever button it was.
        // Later clicks step and wrap round: with 5 pieces, −1 from 0 gives (0 − 1 + 5) % 5 = 4.
        if (furnitureTemplate is not null)
            _piece = (_piece + step + _pieces.Length) % _pieces.Length;
        // Tick swaps the pieces when it sees the new template, and marks that were not saved are
        // dropped then.
        furnitureTemplate = FurnitureSource.Read(_pieces[_piece]);
        Find<Label>("Piece")?.text = _pieces[_piece];
    }

    /// <summary>
    /// Enter must call this before InitFurniture, since it hides the attributes that InitUI shows.
    /// </summary>
    private void ConnectPanel()
    {
        _pieces = FurnitureSource.Pieces;
        ShowAttributes(false);
        if (Find<PopupList>($"{Attributes}/DropdownTerm") is { } terms)
        {
            terms.items = [.. Enum.GetNames<BoxTerm>()];
            // The index serves as the enum's value, which holds only while BoxTerm counts up from
            // 0 without gaps.
            terms.onChange.Add(() => term = (BoxTerm)terms.selectedIndex);
        }
        Connect("X", value => boundX = value);
        Connect("Y", value => boundY = value);
        Connect("Z", value => boundZ = value);
        Connect("AllowFlip", value => allowFlip = value);
        Connect("InteractiveFlip", value => interactiveFlip = value);
        Connect("AllowInteractive", value => allowInteractive = value);
    }

    private void InitUI()
    {
        ShowAttributes(true);
        // All values are read first, because each control writes its value back when it is set.
        var (x, y, z, flips, seatsFlip, interacts) = (boundX, boundY, boundZ, allowFlip, interactiveFlip, allowInteractive);
        Find<PopupList>($"{Attributes}/DropdownTerm")?.selectedIndex = (int)term;
        Field("X")?.value = x;
        Field("Y")?.value = y;
        Field("Z")?.value = z;
        Switch("AllowFlip")?.value = flips;
        Switch("InteractiveFlip")?.value = seatsFlip;
        Switch("AllowInteractive")?.value = interacts;
    }

    private void ShowAttributes(bool on) => canvas?.Owner.Child(Attributes)?.Active = on;

    private T? Find<T>(string path) where T : Component => canvas?.Owner.Child(path)?.Get<T>();

    private InputField? Field(string side) => Find<InputField>($"{Attributes}/Bound/InputFieldBound{side}");

    private Toggle? Switch(string name) => Find<Toggle>($"{Attributes}/Toggle{name}");

    private void Connect(string side, Action<string> write)
    {
        if (Field(side) is { } field)
            field.onChange.Add(() => write(field.value));
    }

    private void Connect(string name, Action<bool> write)
    {
        if (Switch(name) is { } toggle)
            toggle.onChange.Add(() => write(toggle.value));
    }

    private void SetBound(string text, Func<Vector3, float, Vector3> change)
    {
        // Only whole numbers are taken; other text leaves the bound alone. A bound of 1.5 thus
        // survives when InitUI shows it and the field writes "1.5" back.
        if (_box is not null && int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var length))
            _box.bound = change(_box.bound, length);
    }

    private static string Text(float? length) => (length ?? 0).ToString(CultureInfo.InvariantCulture);
}

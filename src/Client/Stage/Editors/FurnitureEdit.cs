using System.Numerics;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Room;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// The editor for the cells of furniture: clicks mark the cells that a piece's picture covers, and the cells of a desk on which
/// others can stand. A piece stays open until it is saved or another one is chosen.
/// </summary>
public sealed partial class FurnitureEdit : SceneBase<FurnitureEdit>
{
    private enum EditMode
    {
        None,
        Occupation,
        Place,
    }

    /// <summary>The object that holds the side panel.</summary>
    public Transform? canvas;

    /// <summary>The marker that shows on a marked cell, at the cell's left corner.</summary>
    public Template? gridTemplate;

    public Label? labelEditMode;

    /// <summary>The size of the room to edit in, in cells.</summary>
    public Vector3 size = new(8, 7, 5);

    /// <summary>The piece to edit. A change takes effect in the next frame.</summary>
    public Template? furnitureTemplate;

    private readonly List<Vector2> _placeArea = [];
    private readonly List<Vector2> _occupationArea = [];
    private EditMode _editMode;
    private IsometricRoot _root = null!;
    private SceneObject? _furniture;
    private IsometricBox? _box;

    /// <summary>High boxes are drawn up to this many cells to the left of the room, and above it.</summary>
    private int _cellsBeyondRoom;

    private SceneObject?[,] _markers = new SceneObject?[0, 0];
    private Template? _edited;

    /// <summary>The list of cells that clicks change in the present mode.</summary>
    private List<Vector2> Chosen => _editMode == EditMode.Place ? _placeArea : _occupationArea;

    public override void Enter()
    {
        _root = Get<IsometricRoot>()!;
        _root.Init(size);
        _cellsBeyondRoom = IsometricTools.ShiftOf(size.Z);
        _markers = new SceneObject?[(int)size.X + _cellsBeyondRoom, (int)size.Y + _cellsBeyondRoom];
        // The panel needs the interface's cameras to be drawn and clicked.
        canvas?.Owner.SetParent(UIBaseProcess.Instance?.Owner, keepWorldPose: false);
        ConnectPanel();
        if (furnitureTemplate is not null)
            InitFurniture();
    }

    public override void Exit() => canvas?.Owner.Alive()?.Destroy();

    public override void Tick(float delta)
    {
        if (Mouse.WasPressed())
        {
            if (EventCamera.isOverInterface || _editMode == EditMode.None || !_furniture.IsAlive())
                return;
            Toggle(CellUnderPointer());
        }
        if (furnitureTemplate == _edited)
            return;
        UninitFurniture();
        _edited = furnitureTemplate;
        if (furnitureTemplate is not null)
            InitFurniture();
    }

    private Vector2 CellUnderPointer()
    {
        var point = _root.Transform.ToLocal(Camera.Main!.ScreenToWorld(new(Mouse.Position, 0)));
        var cell = IsometricTools.CartToIso(_root.unitSize, point with { Z = 0 });
        return new(MathF.Floor(cell.X), MathF.Floor(cell.Y));
    }

    private void Toggle(Vector2 cell)
    {
        var isNew = !Chosen.Remove(cell);
        if (isNew)
            Chosen.Add(cell);
        ActiveGrid(cell, isNew);
    }

    private void InitFurniture()
    {
        _edited = furnitureTemplate;
        _furniture = furnitureTemplate!.Instantiate(Vector3.Zero, Quaternion.Identity, Owner);
        _box = _furniture.Get<IsometricBox>();
        if (_box is null)
        {
            Log.Error($"{furnitureTemplate.Name} is no furniture: it has no {nameof(IsometricBox)}");
            UninitFurniture();
            return;
        }
        _box.AddToRoot(_root);
        _placeArea.AddRange(_box.placeAreaData.Select(cell => OnTop(cell, 1)));
        _occupationArea.AddRange(_box.occupationAreaData);
        _box.isoPosition = Vector3.Zero;
        _box.debug = true;
        _furniture.Transform.Position = PlaceOf(Vector2.Zero);
        InitUI();
        ShowChosen();
    }

    private void UninitFurniture()
    {
        DeactiveAllGrid();
        if (_box is not null)
            _root.RemoveBox(_box);
        _furniture?.Destroy();
        (_furniture, _box) = (null, null);
        _placeArea.Clear();
        _occupationArea.Clear();
        ShowAttributes(false);
    }

    /// <summary>
    /// Converts between the cells of a desk's top and those of the drawing, where they lie farther up. A direction of
    /// 1 leads to the drawing, −1 back.
    /// </summary>
    private Vector2 OnTop(Vector2 cell, int direction)
    {
        var shift = direction * IsometricTools.ShiftOf(_box!.bound.Z);
        return new(MathF.Floor(cell.X - shift), MathF.Floor(cell.Y + shift));
    }

    private Vector3 PlaceOf(Vector2 cell) => _root.Transform.ToWorld(IsometricTools.IsoToCart(_root.unitSize, new(cell, 0)));

    private void ActiveGrid(Vector2 cell, bool active)
    {
        var (column, row) = ((int)cell.X + _cellsBeyondRoom, (int)cell.Y);
        if (column < 0 || row < 0 || column >= _markers.GetLength(0) || row >= _markers.GetLength(1) || gridTemplate is null)
            return;
        var marker = _markers[column, row] ??= gridTemplate.Instantiate(PlaceOf(cell), Quaternion.Identity, Owner);
        marker.Active = active;
    }

    private void DeactiveAllGrid()
    {
        foreach (var marker in _markers)
            marker?.Active = false;
    }

    private void ShowChosen()
    {
        DeactiveAllGrid();
        if (_editMode != EditMode.None)
            Chosen.ForEach(cell => ActiveGrid(cell, true));
    }

    private void SetMode(EditMode mode)
    {
        _editMode = mode;
        labelEditMode?.text = $"Edit Mode: {mode}";
        ShowChosen();
    }

    private void Clear(List<Vector2> cells)
    {
        cells.Clear();
        DeactiveAllGrid();
    }

    /// <summary>Marks the cells on which the piece stands, and those that its body hides.</summary>
    private void OccupationAllSelect()
    {
        if (_editMode != EditMode.Occupation || _box is null)
            return;
        _occupationArea.Clear();
        _occupationArea.AddRange(_box.GetOcclusion(true));
        _occupationArea.AddRange(_box.GetShadows(true));
        _occupationArea.ForEach(cell => ActiveGrid(cell, true));
    }

    private void SaveTemplate()
    {
        if (_box is null)
            return;
        _box.occupationAreaData = [.. _occupationArea];
        if (_box.term == BoxTerm.Desk)
            _box.placeAreaData = [.. _placeArea.Select(cell => OnTop(cell, -1))];
        _box.debug = false;
        FurnitureSource.Save(_edited!.Name, _box);
        UninitFurniture();
    }
}

using System.Numerics;
using Zvk.Client.Core.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.Room;

/// <summary>
/// Where furniture gets its cells: a click marks those that its picture covers, and those of a desk that carry others. A piece
/// is edited until it is saved or another one is chosen.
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

    /// <summary>Shows that a cell is marked; it stands at the cell's left corner.</summary>
    public Template? gridTemplate;

    public Label? labelEditMode;

    /// <summary>The size of the room to edit in, in cells.</summary>
    public Vector3 size = new(8, 7, 5);

    /// <summary>The piece to edit. The next frame begins with it.</summary>
    public Template? furnitureTemplate;

    private readonly List<Vector2> _placeArea = [];
    private readonly List<Vector2> _occupationArea = [];
    private EditMode _editMode;
    private IsometricRoot _root = null!;
    private SceneObject? _furniture;
    private IsometricBox? _box;
    private int _beyond;
    private SceneObject?[,] _markers = new SceneObject?[0, 0];
    private Template? _edited;

    /// <summary>The cells that clicks change now.</summary>
    private List<Vector2> Chosen => _editMode == EditMode.Place ? _placeArea : _occupationArea;

    public override void Enter()
    {
        _root = Get<IsometricRoot>()!;
        _root.Init(size);
        _beyond = IsometricTools.ShiftOf(size.Z);
        _markers = new SceneObject?[(int)size.X + _beyond, (int)size.Y + _beyond];
        // Controls are seen and touched through the interface's own cameras.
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
        var place = _root.Transform.ToLocal(Camera.Main!.ScreenToWorld(new(Mouse.Position, 0)));
        var cell = IsometricTools.CartToIso(_root.unitSize, place with { Z = 0 });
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

    /// <summary>Cells on a desk's top are drawn farther up: 1 turns them into cells of the drawing, −1 back.</summary>
    private Vector2 OnTop(Vector2 cell, int way)
    {
        var shift = way * IsometricTools.ShiftOf(_box!.bound.Z);
        return new(MathF.Floor(cell.X - shift), MathF.Floor(cell.Y + shift));
    }

    private Vector3 PlaceOf(Vector2 cell) => _root.Transform.ToWorld(IsometricTools.IsoToCart(_root.unitSize, new(cell, 0)));

    private void ActiveGrid(Vector2 cell, bool active)
    {
        var (column, row) = ((int)cell.X + _beyond, (int)cell.Y);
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

    /// <summary>What the piece stands on and what its body hides.</summary>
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

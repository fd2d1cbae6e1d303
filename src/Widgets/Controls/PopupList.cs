using System.Numerics;
using Zvk.Engine.Input;
using Zvk.Engine.Templates;
using Zvk.Engine.Text;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Controls;

/// <summary>A drop-down list: a click opens its items, and the one that the player picks becomes the value.</summary>
public sealed class PopupList : Component
{
    /// <summary>Puts the open list above the panels of all windows.</summary>
    private const int ListDepth = 1000000;

    public List<string> items = [];

    /// <summary>The label that shows the value.</summary>
    public Label? textLabel;

    public Atlas? atlas;

    /// <summary>The name of one of the game's atlases. Setting it also sets <see cref="atlas"/>.</summary>
    public string atlasPath { get; set { field = value; atlas = Atlas.Find(value); } } = "";

    public string backgroundSprite = "";
    public string highlightSprite = "";

    /// <summary>Drawn behind the item under the pointer.</summary>
    public string hoverSprite = "";
    public Font? dynamicFont;
    public int fontSize = 28;
    public Color textColor = Color.White;
    public Color backgroundColor = Color.White;
    public Color highlightColor = Color.White;

    /// <summary>Units left free around the text of each item; y also counts for the margin around all items.</summary>
    public Vector2 padding = new(16, 8);

    public CallbackList onChange = new();

    /// <summary>Called with the list whenever the player picks an item, even if it already was the value.</summary>
    public static Action<PopupList>? picked;

    private string _value = "";

    /// <summary>The chosen one of several items with the same text.</summary>
    private int _index = -1;

    private SceneObject? _list;

    public bool isOpen => _list.IsAlive();

    /// <summary>The row of the value while the list is open.</summary>
    public SceneObject? chosenRow { get; private set; }

    public string value
    {
        get => _value;
        set => Choose(value ?? "", value == _value ? _index : -1);
    }

    /// <summary>−1 while the value is none of the items.</summary>
    [Momentary]
    public int selectedIndex
    {
        get => items.ElementAtOrDefault(_index) == _value ? _index : items.IndexOf(_value);
        set => Choose(items.ElementAtOrDefault(value) ?? "", value);
    }

    /// <summary>Opens the list, or closes an open one unless this is the second half of a double click.</summary>
    public void OnClick()
    {
        if (!isOpen)
            Open();
        else if (!EventCamera.IsHandOn(Owner))
            Close();
    }

    public void OnKey(Key key)
    {
        if (key != Key.Escape || !isOpen)
            return;
        EventCamera.Use(key);
        Close();
    }

    public void OnSelect(bool on)
    {
        if (!on && _list.IsAlive() && !EventCamera.IsWithin(_list, EventCamera.selectedObject))
            Close();
    }

    /// <summary>Opens the list below the object, or above it if the screen ends there. A long one covers the object, and may have lower rows.</summary>
    public void Open()
    {
        if (items.Count == 0 || isOpen)
            return;
        var box = WidgetTools.CalculateRelativeWidgetBounds(Owner);
        var border = (int)(2 * padding.Y);
        // The screen, as seen from this object
        var middle = Owner.GetAbove<WidgetRoot>() is { } root ? Transform.ToLocal(root.Transform.Position).Y : 0;
        var screen = WidgetRoot.ScreenSize.Y;
        var rowHeight = Math.Min(fontSize + border, ((int)screen - border) / items.Count);
        var (width, height) = ((int)box.Size.X, items.Count * rowHeight + border);
        var fits = box.Min.Y - height > middle - screen / 2;
        _list = WidgetTools.AddChild(Owner, "List");
        _list.Add<Panel>(panel => (panel.depth, panel.IsOnTop) = (ListDepth, true));
        _list.Transform.LocalPosition = new(box.Min.X, fits ? box.Min.Y : Math.Min(box.Max.Y + height, middle + screen / 2), 0);
        AddPicture(_list, "Background", backgroundSprite, backgroundColor, width, height, 0);
        var inset = (int)padding.Y;
        for (var i = 0; i < items.Count; i++)
            AddItem(i, new(inset, -inset - i * rowHeight), width - 2 * inset, rowHeight);
    }

    public void Close()
    {
        WidgetTools.Destroy(_list);
        _list = chosenRow = null;
    }

    protected override void OnStart() => textLabel?.text = _value;

    protected override void OnDisabled() => Close();

    private void Choose(string item, int index)
    {
        var before = (_value, selectedIndex);
        (_value, _index) = (item, index);
        if (before == (_value, selectedIndex))
            return;
        textLabel?.text = _value;
        if (IsActive)
            onChange.Run();
    }

    private void AddItem(int index, Vector2 corner, int width, int height)
    {
        var (item, isChosen) = (items[index], index == selectedIndex);
        var row = WidgetTools.AddChild(_list!, item);
        if (isChosen)
            chosenRow = row;
        row.Transform.LocalPosition = new(corner, 0);
        var highlight = AddPicture(row, "Highlight", highlightSprite, highlightColor, width, height, 1);
        highlight.alpha = isChosen ? 1 : 0;
        var hover = AddPicture(row, "Hover", hoverSprite, highlightColor, width, height, 1);
        hover.alpha = 0;
        var label = WidgetTools.AddWidget<Label>(row, 2);
        (label.pivot, label.width, label.height) = (Pivot.Left, width - (int)(2 * padding.X), height);
        (label.overflow, label.multiLine) = (Overflow.ShrinkContent, false);
        label.Transform.LocalPosition = new(padding.X, -height / 2f, 0);
        (label.dynamicFont, label.fontSize, label.color, label.text) = (dynamicFont, fontSize, textColor, item);
        row.Add<BoxCollider2D>(box => (box.offset, box.size) = (new(width / 2f, -height / 2f), new(width, height)));
        var listener = EventListener.Get(row)!;
        listener.onHover += (_, over) => hover.alpha = over && !isChosen ? 1 : 0;
        listener.onKey += (_, key) => OnKey(key);
        listener.onSelect += (_, on) => OnSelect(on);
        listener.onClick += _ =>
        {
            picked?.Invoke(this);
            Close();
            Choose(item, index);
        };
    }

    private SpriteWidget AddPicture(SceneObject parent, string name, string sprite, Color color, int width, int height, int depth)
    {
        var picture = WidgetTools.AddWidget<SpriteWidget>(parent, depth);
        picture.Owner.Name = name;
        (picture.pivot, picture.width, picture.height) = (Pivot.TopLeft, width, height);
        (picture.atlas, picture.spriteName, picture.type, picture.color) = (atlas, sprite, SpriteType.Sliced, color);
        return picture;
    }
}

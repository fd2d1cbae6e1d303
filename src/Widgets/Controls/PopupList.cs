using System.Numerics;
using Zvk.Engine.Input;
using Zvk.Engine.Templates;
using Zvk.Engine.Text;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Controls;

/// <summary>Opens a list of texts when it is clicked, and keeps the one that is chosen.</summary>
public sealed class PopupList : Component
{
    /// <summary>Above whatever panel a window has.</summary>
    private const int ListDepth = 1000000;

    public List<string> items = [];

    /// <summary>Shows the choice.</summary>
    public Label? textLabel;

    public Atlas? atlas;

    /// <summary>The name of an atlas among the game's; setting it brings that one along.</summary>
    public string atlasPath { get; set { field = value; atlas = Atlas.Find(value); } } = "";

    public string backgroundSprite = "";
    public string highlightSprite = "";

    /// <summary>Lies under the item that the pointer is on.</summary>
    public string hoverSprite = "";
    public Font? dynamicFont;
    public int fontSize = 28;
    public Color textColor = Color.White;
    public Color backgroundColor = Color.White;
    public Color highlightColor = Color.White;

    /// <summary>What each item keeps clear around its text; the list keeps as much clear around the items.</summary>
    public Vector2 padding = new(16, 8);

    public CallbackList onChange = new();

    /// <summary>Told of every list in which the player picks an item, also the one that was chosen already.</summary>
    public static Action<PopupList>? picked;

    private string _value = "";
    private SceneObject? _list;

    public bool isOpen => _list.IsAlive();

    /// <summary>Where the value stands in the open list.</summary>
    public SceneObject? chosenRow { get; private set; }

    public string value
    {
        get => _value;
        set
        {
            if (_value == value)
                return;
            _value = value ?? "";
            textLabel?.text = _value;
            if (IsActive)
                onChange.Run();
        }
    }

    /// <summary>−1 while the value is none of the items.</summary>
    [Momentary]
    public int selectedIndex
    {
        get => items.IndexOf(_value);
        set => this.value = items.ElementAtOrDefault(value) ?? "";
    }

    /// <summary>The second click closes it again, unless it was half of a double click.</summary>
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
        if (!on && !IsInList(EventCamera.hoveredObject) && !IsInList(EventCamera.selectedObject))
            Close();
    }

    /// <summary>Below the object, or above it where the screen ends.</summary>
    public void Open()
    {
        if (items.Count == 0 || isOpen)
            return;
        var box = WidgetTools.CalculateRelativeWidgetBounds(Owner);
        var rowHeight = fontSize + (int)(2 * padding.Y);
        var (width, height) = ((int)box.Size.X, items.Count * rowHeight + (int)(2 * padding.Y));
        _list = WidgetTools.AddChild(Owner, "List");
        _list.Add<Panel>(panel => panel.depth = ListDepth);
        var below = Transform.ToWorld(new(0, box.Min.Y - height, 0));
        var fits = _list.GetAbove<WidgetRoot>() is not { } root || root.Transform.ToLocal(below).Y > -WidgetRoot.ScreenSize.Y / 2;
        _list.Transform.LocalPosition = new(box.Min.X, fits ? box.Min.Y : box.Max.Y + height, 0);
        AddPicture(_list, "Background", backgroundSprite, backgroundColor, width, height, 0);
        var inset = (int)padding.Y;
        for (var i = 0; i < items.Count; i++)
            AddItem(items[i], new(inset, -inset - i * rowHeight), width - 2 * inset, rowHeight);
    }

    public void Close()
    {
        WidgetTools.Destroy(_list);
        _list = chosenRow = null;
    }

    protected override void OnStart() => textLabel?.text = _value;

    protected override void OnDisabled() => Close();

    private bool IsInList(SceneObject? place)
    {
        for (var above = place; above is not null; above = above.Parent)
        {
            if (above == _list)
                return true;
        }
        return false;
    }

    private void AddItem(string item, Vector2 corner, int width, int height)
    {
        var place = WidgetTools.AddChild(_list!, item);
        if (item == _value)
            chosenRow = place;
        place.Transform.LocalPosition = new(corner, 0);
        var highlight = AddPicture(place, "Highlight", highlightSprite, highlightColor, width, height, 1);
        highlight.alpha = item == _value ? 1 : 0;
        var hover = AddPicture(place, "Hover", hoverSprite, highlightColor, width, height, 1);
        hover.alpha = 0;
        var label = WidgetTools.AddWidget<Label>(place, 2);
        (label.pivot, label.width, label.height) = (Pivot.Left, width - (int)(2 * padding.X), height);
        label.Transform.LocalPosition = new(padding.X, -height / 2f, 0);
        (label.dynamicFont, label.fontSize, label.color, label.text) = (dynamicFont, fontSize, textColor, item);
        place.Add<BoxCollider2D>(box => (box.offset, box.size) = (new(width / 2f, -height / 2f), new(width, height)));
        var listener = EventListener.Get(place)!;
        listener.onHover += (_, over) => hover.alpha = over && item != _value ? 1 : 0;
        listener.onKey += (_, key) => OnKey(key);
        listener.onClick += _ =>
        {
            picked?.Invoke(this);
            Close();
            value = item;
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

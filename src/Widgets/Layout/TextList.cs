using Zvk.Widgets.Controls;
using Zvk.Widgets.Labels;

namespace Zvk.Widgets.Layout;

/// <summary>
/// A list of text lines that grows at its end, as in a chat. It shows the last ones; the wheel scrolls back to the others.
/// </summary>
public sealed class TextList : Component
{
    /// <summary>The label that shows the lines. Unless it is set, the one on this object.</summary>
    public Label? textLabel;

    public ScrollBar? scrollBar;

    /// <summary>The most texts that are kept. Further ones replace the oldest.</summary>
    public int capacity = 100;

    private readonly List<string> _paragraphs = [];
    private readonly List<string> _lines = [];

    /// <summary>0 shows the first lines, 1 the last ones.</summary>
    public float position
    {
        get;
        set
        {
            field = Math.Clamp(value, 0, 1);
            Show();
        }
    } = 1;

    private Label? Target => textLabel ??= Get<Label>();

    private int LinesShown => Target is { } label ? Math.Max(1, (int)(label.height / MathF.Max(1, label.fontSize + label.spacingY))) : 1;

    public void Add(string text)
    {
        _paragraphs.Add(text);
        if (_paragraphs.Count > Math.Max(1, capacity))
            _paragraphs.RemoveAt(0);
        Rebuild();
    }

    public void Clear()
    {
        _paragraphs.Clear();
        Rebuild();
    }

    public void OnScroll(float notches) => ScrollBy(-notches);

    public void OnDrag(System.Numerics.Vector2 delta) => ScrollBy(delta.Y / MathF.Max(1, Target?.fontSize ?? 1));

    protected override void OnCreated()
    {
        if (scrollBar is { } bar)
            bar.onChange.Add(() => position = bar.value);
    }

    protected override void OnEnabled() => Show();

    private void ScrollBy(float lines) => position += lines / Math.Max(1, _lines.Count - LinesShown);

    private void Rebuild()
    {
        if (Target is not { } label)
            return;
        _lines.Clear();
        foreach (var paragraph in _paragraphs)
            _lines.AddRange(TextTools.Wrap(label, paragraph).Split('\n'));
        Show();
    }

    private void Show()
    {
        if (!IsActive || Target is not { } label)
            return;
        var hidden = Math.Max(0, _lines.Count - LinesShown);
        var first = (int)MathF.Round(hidden * position);
        label.text = string.Join('\n', _lines.Skip(first).Take(LinesShown));
        scrollBar?.Follow(first, LinesShown, _lines.Count);
    }
}

using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui.Pages;

/// <summary>
/// Shows a page on a sheet of paper. Its template has a text and two links, which are copied for the parts of the page: the first
/// link looks different, because it is the main one.
/// </summary>
public sealed class PageSheet : Component
{
    public Widget paper = null!;
    public Label title = null!;
    public Panel view = null!;
    public Table list = null!;
    public Label text = null!;
    public Button firstLink = null!;
    public Button link = null!;

    /// <summary>The space around the paper, and what its list leaves free above for the title and below.</summary>
    public int margin = 24;
    public int head = 130;
    public int foot = 40;

    /// <summary>The alpha of texts and links while they are faded.</summary>
    private const float FadedAlpha = 0.35f;

    private float _maxHeight;

    /// <summary>Fades the texts and links, but not the paper behind them.</summary>
    public bool IsFaded { set => view.alpha = value ? FadedAlpha : 1; }

    public void Fill(Page page, Action<string> follow)
    {
        foreach (var old in list.Owner.Children.ToArray())
        {
            if (old != text.Owner && old != firstLink.Owner && old != link.Owner)
                old.DestroyNow();
        }
        title.text = page.Title;
        var hasLink = false;
        for (var i = 0; i < page.Parts.Count; i++)
        {
            var part = page.Parts[i];
            var sample = part.Link is null ? text.Owner : hasLink ? link.Owner : firstLink.Owner;
            hasLink |= part.Link is not null;
            Add(part, sample, follow).Name = $"Part {i + 1}";
        }
        list.Reposition();
        Fit();
        view.Get<ScrollView>()!.ResetPosition();
    }

    /// <summary>Sets how much stays free above and below the sheet, in interface units.</summary>
    public void Place(float above, float below)
    {
        _maxHeight = UIBaseProcess.DesignHeight - above - below - 2 * margin;
        Transform.LocalPosition = new(0, (below - above) / 2, 0);
        Fit();
    }

    /// <summary>Makes the paper as high as its content, if there is room.</summary>
    private void Fit()
    {
        var written = WidgetTools.CalculateRelativeWidgetBounds(list.Owner).Size.Y + 2 * list.padding.Y;
        paper.height = (int)MathF.Min(_maxHeight, head + written + foot);
        view.clipSize = view.clipSize with { Y = paper.height - head - foot };
        view.clipCenter = new(0, (foot - head) / 2f);
    }

    private SceneObject Add(PagePart part, SceneObject sample, Action<string> follow)
    {
        var made = sample.Clone(list.Owner);
        made.Active = true;
        made.GetBelow<Label>()!.text = part.Text;
        if (part.Link is { } target)
            made.Get<Button>()!.onClick.Set(() => follow(target));
        return made;
    }
}

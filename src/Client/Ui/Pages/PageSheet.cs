using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui.Pages;

/// <summary>The paper that a page is written on. Its template brings one text and two links, which are copied: the first link of a page is the thing to press.</summary>
public sealed class PageSheet : Component
{
    public Widget paper = null!;
    public Label title = null!;
    public Panel view = null!;
    public Table list = null!;
    public Label text = null!;
    public Button firstLink = null!;
    public Button link = null!;

    /// <summary>What stays free around the paper, and what its list leaves to the title and at the foot.</summary>
    public int margin = 24;
    public int head = 130;
    public int foot = 40;

    private float _room;

    public void Fill(Page page, Action<string> follow)
    {
        foreach (var old in list.Owner.Children.ToArray())
        {
            if (old != text.Owner && old != firstLink.Owner && old != link.Owner)
                old.DestroyNow();
        }
        title.text = page.Title;
        var leads = false;
        for (var i = 0; i < page.Parts.Count; i++)
        {
            var part = page.Parts[i];
            var sample = part.Link is null ? text.Owner : leads ? link.Owner : firstLink.Owner;
            leads |= part.Link is not null;
            Add(part, sample, follow).Name = $"Part {i + 1}";
        }
        list.Reposition();
        Fit();
        view.Get<ScrollView>()!.ResetPosition();
    }

    /// <summary>Leaves so many units of the interface free above and below.</summary>
    public void Place(float above, float below)
    {
        _room = UIBaseProcess.DesignHeight - above - below - 2 * margin;
        Transform.LocalPosition = new(0, (below - above) / 2, 0);
        Fit();
    }

    /// <summary>Makes the sheet as high as what is written on it, if there is room.</summary>
    private void Fit()
    {
        var written = WidgetTools.CalculateRelativeWidgetBounds(list.Owner).Size.Y + 2 * list.padding.Y;
        paper.height = (int)MathF.Min(_room, head + written + foot);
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

using Zvk.Client.Ui.RichText;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Order;

/// <summary>
/// Sets the depths of panels and widgets by their order in the object tree: what stands further down in a template lies on top.
/// </summary>
public static class UIDepthAdjust
{
    /// <summary>Numbers the panels of an object that was put into a window, beginning one above the panel around it.</summary>
    public static void UpdatePanelDepth(SceneObject place)
    {
        var isWindow = place.Get<UILuaWindow>() is not null;
        if ((isWindow ? place.Get<Panel>() : place.GetAbove<Panel>()) is not { } from)
            return;
        var depth = isWindow ? from.depth - 1 : from.depth;
        foreach (var panel in place.GetAllBelow<Panel>(includeInactive: true))
            panel.depth = ++depth;
    }

    /// <summary>Numbers all widgets of the panel that the object lies in.</summary>
    public static void UpdateDepthImpl(SceneObject place)
    {
        if (place.GetAbove<Panel>() is { } panel)
            UpdateDepthRecursively(panel.Owner, new(0));
        else if (place.GetAbove<Widget>() is { } widget)
            UpdateDepthRecursively(widget.Owner, new(widget.depth));
        else
            UpdateDepthRecursively(place, new(0));
    }

    private static void UpdateDepthRecursively(SceneObject place, UpdateDepthContext context)
    {
        foreach (var child in place.Children)
        {
            if (child.Get<Panel>() is not null)
            {
                UpdateDepthRecursively(child, new(0));
                continue;
            }
            var delimiter = child.Get<AutoDepthDelimiter>();
            if (child.Get<UIHtmlLabel>() is { } text)
            {
                context.MoveNext();
                MoveDepths(text, context.CurrentDepth - text.depth);
            }
            else if (delimiter is null)
            {
                context.MoveNext();
                SetDepth(child, context);
                UpdateDepthRecursively(child, context);
            }
            else if (delimiter.m_mode == AutoDepthDelimiter.Mode.Delimit)
            {
                SetDepth(child, context);
                UpdateDepthRecursively(child, context.Fork());
            }
        }
    }

    private static void SetDepth(SceneObject place, UpdateDepthContext context)
    {
        if (place.Get<Widget>() is { } widget)
            widget.depth = context.CurrentDepth;
    }

    /// <summary>Moves all parts of a rich text by the same amount, so that they keep their order.</summary>
    private static void MoveDepths(UIHtmlLabel text, int by)
    {
        foreach (var widget in text.Owner.GetAllBelow<Widget>(includeInactive: true))
            widget.depth += by;
    }

    /// <summary>
    /// The depth that a walk through the tree has reached. Subtrees with a delimiter all begin at the same depth; what follows
    /// them lies above the highest of them.
    /// </summary>
    private sealed class UpdateDepthContext(int startDepth)
    {
        private readonly List<UpdateDepthContext> _forks = [];

        public int CurrentDepth { get; private set; } = startDepth;

        private int MaxMergedDepth => _forks.Aggregate(CurrentDepth, static (highest, fork) => Math.Max(highest, fork.MaxMergedDepth));

        public void MoveNext()
        {
            CurrentDepth = MaxMergedDepth + 1;
            _forks.Clear();
        }

        public UpdateDepthContext Fork()
        {
            var fork = new UpdateDepthContext(CurrentDepth);
            _forks.Add(fork);
            return fork;
        }
    }
}

using Zvk.Client.Ui.RichText;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Order;

/// <summary>Numbers panels and widgets by their place in the tree: what stands further down in a template lies on top.</summary>
public static class UIDepthAdjust
{
    /// <summary>Numbers the panels of an object that was put into a window, from the window's own panel on.</summary>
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
                Lift(text, context.CurrentDepth - text.depth);
            }
            else if (delimiter is null)
            {
                context.MoveNext();
                Number(child, context);
                UpdateDepthRecursively(child, context);
            }
            else if (delimiter.m_mode == AutoDepthDelimiter.Mode.Delimit)
            {
                Number(child, context);
                UpdateDepthRecursively(child, context.Fork());
            }
        }
    }

    private static void Number(SceneObject place, UpdateDepthContext context)
    {
        if (place.Get<Widget>() is { } widget)
            widget.depth = context.CurrentDepth;
    }

    /// <summary>The parts of a rich text keep their order among themselves.</summary>
    private static void Lift(UIHtmlLabel text, int by)
    {
        foreach (var widget in text.Owner.GetAllBelow<Widget>(includeInactive: true))
            widget.depth += by;
    }

    /// <summary>
    /// Where a walk has come to. What lies behind delimiters is numbered side by side, all from the same depth; what
    /// follows goes on above the highest of them.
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

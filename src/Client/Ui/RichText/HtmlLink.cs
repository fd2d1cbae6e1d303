/*
 * Turns a scene object into a link by adding the components that a tap needs, and strips them off
 * again. Apply uses components that are already there, so it sets the href anew each time.
 */
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Drag;
using Zvk.Widgets.Events;

namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>Makes the text and pictures inside of it react to a tap.</summary>
    public sealed class HtmlLink : PoolableObject
    {
        private string? _href;

        public override void OnAcquire() => _href = null;

        public override void OnRelease() { }

        public void Parse(HtmlChunkTag tag) => _href = tag.GetAttr("href");

        public void Apply(SceneObject place)
        {
            var link = place.GetOrAdd<UIHtmlLink>();
            link.href = _href;
            place.GetOrAdd<BoxCollider2D>();
            // The collider must have been added by now, and the widget should have its final size.
            place.Get<Widget>()?.FitCollider();
            place.GetOrAdd<EventTrigger>().onClick.Add(link.ClickEvent);
            // A link can still be dragged to scroll the text.
            place.GetOrAdd<DragScrollView>();
        }

        /// <summary>
        /// Components that are missing are passed over, so this also works on an object that was
        /// never a link.
        /// </summary>
        public static void Remove(SceneObject place)
        {
            place.Get<UIHtmlLink>()?.DestroyNow();
            place.Get<BoxCollider2D>()?.DestroyNow();
            place.Get<EventTrigger>()?.DestroyNow();
            place.Get<DragScrollView>()?.DestroyNow();
        }
    }
}

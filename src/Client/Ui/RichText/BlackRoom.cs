using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>
    /// Keeps the widgets of a text for reuse: one object for each kind holds the unused ones, and another those that the layout has taken
    /// but not yet placed. All of them are inactive and scaled to 0, so that they don't count when the window is measured.
    /// </summary>
    private sealed class BlackRoom
    {
        private readonly SceneObject _waiting;
        private readonly Dictionary<Type, SceneObject> _unused;

        public BlackRoom(SceneObject owner)
        {
            var place = FindOrCreate(owner, nameof(BlackRoom));
            place.Active = false;
            place.Transform.LocalScale = Vector3.Zero;
            _waiting = FindOrCreate(place, "Object");
            _unused = new Type[] { typeof(Label), typeof(SpriteWidget), typeof(Widget) }.ToDictionary(static type => type, type => FindOrCreate(place, type.Name));
        }

        public T Acquire<T>(string name) where T : Widget, new()
        {
            var unused = _unused[typeof(T)];
            // The collider of a link follows the size of its widget.
            var widget = unused.Children.Count > 0 ? unused.Children[0].Get<T>()! : WidgetTools.AddChild(unused).Add<T>(static made => made.autoResizeCollider = true);
            widget.Owner.SetParent(_waiting, keepWorldPose: false);
            widget.Owner.Name = name;
            widget.Transform.LocalPose = Pose.Origin;
            return widget;
        }

        public void Recycle(Widget widget)
        {
            var place = widget.Owner;
            if (place.Components.Count > 1)
                HtmlLink.Remove(place);
            // Otherwise each change of a property would lay out the old text again.
            if (widget is Label label)
                label.text = "";
            place.SetParent(_unused[widget.GetType()], keepWorldPose: false);
        }

        /// <summary>Takes back all widgets below an object, and those that were never placed.</summary>
        public void RecycleBelow(SceneObject place)
        {
            RecycleChildren(place);
            RecycleChildren(_waiting);
        }

        public void RecycleWhole(Widget box)
        {
            RecycleChildren(box.Owner);
            Recycle(box);
        }

        private void RecycleChildren(SceneObject place)
        {
            // Always the first child, because removing that one needs no search.
            for (var left = place.Children.Count; left > 0; left--)
                RecycleWhole(place.Children[0].Get<Widget>()!);
        }
    }
}

using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>
    /// Where the parts of a text rest until the next layout takes them again: an object for each kind, and one in which parts wait to
    /// be placed. All of it is inactive and of no size, so whoever measures the window never meets it.
    /// </summary>
    private sealed class BlackRoom
    {
        private readonly SceneObject _waiting;
        private readonly Dictionary<Type, SceneObject> _resting;

        public BlackRoom(SceneObject owner)
        {
            var place = FindOrCreate(owner, nameof(BlackRoom));
            place.Active = false;
            place.Transform.LocalScale = Vector3.Zero;
            _waiting = FindOrCreate(place, "Object");
            _resting = new Type[] { typeof(Label), typeof(SpriteWidget), typeof(Widget) }.ToDictionary(static type => type, type => FindOrCreate(place, type.Name));
        }

        public T Acquire<T>(string name) where T : Widget, new()
        {
            var resting = _resting[typeof(T)];
            // New ones keep the area of a link as large as themselves.
            var widget = resting.Children.Count > 0 ? resting.Children[0].Get<T>()! : WidgetTools.AddChild(resting).Add<T>(static made => made.autoResizeCollider = true);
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
            // Else each new setting would lay its old text out once more.
            if (widget is Label label)
                label.text = "";
            place.SetParent(_resting[widget.GetType()], keepWorldPose: false);
        }

        /// <summary>What lies below the place, and what was never placed.</summary>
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
            // Always the first: it is found at once when it leaves.
            for (var left = place.Children.Count; left > 0; left--)
                RecycleWhole(place.Children[0].Get<Widget>()!);
        }
    }
}

using Zvk.Widgets.Events;

namespace Zvk.Widgets.Controls;

/// <summary>Shows its children only while the player uses one of the chosen devices.</summary>
public sealed class ShowControlScheme : Component
{
    public bool mouse;
    public bool touch;
    public bool controller = true;

    protected override void OnFrame()
    {
        var isShown = EventCamera.controlScheme switch
        {
            ControlScheme.Mouse => mouse,
            ControlScheme.Touch => touch,
            _ => controller,
        };
        for (var i = 0; i < Owner.Children.Count; i++)
            Owner.Children[i].Active = isShown;
    }
}

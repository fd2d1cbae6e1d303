using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Physics;
using Zvk.Engine.Platform;
using Zvk.Widgets;

namespace Zvk.Client.Ui;

/// <summary>Shows a help text in the player's language when it is clicked.</summary>
public sealed class HelpButton : DelegatedBehaviour
{
    public string m_localiztionKey = "";

    protected override void OnCreated()
    {
        if (Get<Widget>() is not { } widget)
        {
            Log.Error($"The help button {Name} has no widget to be clicked on", this);
            return;
        }
        // Not a BoxCollider2D: a disabled part of a window disables those, and help is needed there most of all.
        Owner.GetOrAdd<BoxCollider>().IsTrigger = true;
        widget.FitCollider();
        UIWindowHelp.BindButtonEvent(Owner, _ => MessageWindow.ShowMessage.Broadcast(Text), "");
    }

    private string Text => LocaleManager.Instance?.GetString(m_localiztionKey, Owner) ?? m_localiztionKey;
}

using Zvk.Client.Core.Managers;

namespace Zvk.Client.Ui.RichText;

/// <summary>Words or a picture of a rich text that can be tapped. Scripts hear "OnLinkClick" with what the link names.</summary>
public sealed class UIHtmlLink : DelegatedBehaviour
{
    public string? href;

    public void ClickEvent() => BroadcastGameEvent("OnLinkClick", href);
}

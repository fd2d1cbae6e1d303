using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;

namespace Zvk.Client.Ui.RichText;

/// <summary>Words or a picture of a rich text that can be tapped.</summary>
public sealed class UIHtmlLink : DelegatedBehaviour
{
    public string? href;

    /// <summary>For scripts: they hear what the link names.</summary>
    internal static readonly NamedEvent<string?> OnLinkClick = new("OnLinkClick");

    public void ClickEvent() => OnLinkClick.Broadcast(href);
}

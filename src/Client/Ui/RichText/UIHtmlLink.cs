using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;

namespace Zvk.Client.Ui.RichText;

/// <summary>A link in a rich text. It lies on each label and picture inside of the link's tag.</summary>
public sealed class UIHtmlLink : DelegatedBehaviour
{
    public string? href;

    /// <summary>Tells scripts the target of the link that was tapped.</summary>
    internal static readonly NamedEvent<string?> OnLinkClick = new("OnLinkClick");

    public void ClickEvent() => OnLinkClick.Broadcast(href);
}

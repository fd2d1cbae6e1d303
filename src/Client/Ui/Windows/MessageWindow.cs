using Zvk.Client.Core.Events;

namespace Zvk.Client.Ui.Windows;

/// <summary>The events by which C# and scripts ask the window "Messages" to show something to the player.</summary>
internal static class MessageWindow
{
    /// <summary>Shows a text with one button. The callback gets "OK" when the player has closed it.</summary>
    public static readonly NamedEvent<string?, Action<string>> ShowMessageOK = new("ShowMessageOK");

    /// <summary>Asks a question. The callback gets "YES" or "NO".</summary>
    public static readonly NamedEvent<string, Action<string>> ShowMessageYesNo = new("ShowMessageYesNo");

    /// <summary>Shows a line that disappears by itself.</summary>
    public static readonly NamedEvent<string?> ShowHintText = new("ShowHintText");

    /// <summary><see cref="ShowMessageOK"/> without a callback.</summary>
    public static NamedEvent<string> ShowMessage => new(ShowMessageOK.Name);
}

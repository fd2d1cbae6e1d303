using Zvk.Client.Core.Events;

namespace Zvk.Client.Ui.Windows;

/// <summary>What the script of the window "Messages" shows to the player, whoever raises it.</summary>
internal static class MessageWindow
{
    /// <summary>A text with one button. The callback gets "OK" when it has been read.</summary>
    public static readonly NamedEvent<string?, Action<string>> ShowMessageOK = new("ShowMessageOK");

    /// <summary>The callback gets "YES", or something else.</summary>
    public static readonly NamedEvent<string, Action<string>> ShowMessageYesNo = new("ShowMessageYesNo");

    /// <summary>A line that needs no answer.</summary>
    public static readonly NamedEvent<string?> ShowHintText = new("ShowHintText");

    /// <summary><see cref="ShowMessageOK"/> for those who don't wait until it has been read.</summary>
    public static NamedEvent<string> ShowMessage => new(ShowMessageOK.Name);
}

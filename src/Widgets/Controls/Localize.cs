using Zvk.Widgets.Labels;

namespace Zvk.Widgets.Controls;

/// <summary>Shows a text of the player's language on the label of its object, or in its field while nothing is written there.</summary>
public sealed class Localize : Component
{
    public string key = "";

    /// <summary>Gives the text of a key; the game sets it at start.</summary>
    public static Func<string, string>? Source { get; set; }

    /// <summary>Shows the text anew, after another language was chosen.</summary>
    public void Refresh()
    {
        if (key == "" || Source is null)
            return;
        Get<Label>()?.text = Source(key);
        Get<InputField>()?.defaultText = Source(key);
    }

    protected override void OnEnabled() => Refresh();
}

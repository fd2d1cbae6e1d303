using Zvk.Widgets.Labels;

namespace Zvk.Widgets.Controls;

/// <summary>Shows a localised text on the label of its object. In an input field it is the placeholder.</summary>
public sealed class Localize : Component
{
    public string key = "";

    /// <summary>Finds the text for a key. The game sets it at start.</summary>
    public static Func<string, string>? Source { get; set; }

    /// <summary>Sets the text again. To be called after the language has changed.</summary>
    public void Refresh()
    {
        if (key == "" || Source is null)
            return;
        var label = Get<Label>();
        if (Owner.GetAbove<InputField>() is { } field && (label is null || field.label == label))
            field.defaultText = Source(key);
        else
            label?.text = Source(key);
    }

    protected override void OnEnabled() => Refresh();
}

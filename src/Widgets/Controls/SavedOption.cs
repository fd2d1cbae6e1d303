using System.Globalization;

namespace Zvk.Widgets.Controls;

/// <summary>Saves the player's setting of the control on its object, and restores it when the game runs again.</summary>
public sealed class SavedOption : Component
{
    public string keyName = "";

    /// <summary>Reads a saved option by its key. The game sets this and <see cref="Write"/> at start.</summary>
    public static Func<string, string?>? Read { get; set; }

    public static Action<string, string>? Write { get; set; }

    protected override void OnStart()
    {
        if (keyName == "")
            return;
        if (Read?.Invoke(keyName) is { } saved)
            Restore(saved);
        Get<Toggle>()?.onChange.Add(Save);
        Get<PopupList>()?.onChange.Add(Save);
        Get<ProgressBar>()?.onChange.Add(Save);
        Get<InputField>()?.onChange.Add(Save);
    }

    private void Restore(string saved)
    {
        Get<Toggle>()?.value = saved == "1";
        Get<PopupList>()?.value = saved;
        if (Get<ProgressBar>() is { } bar && float.TryParse(saved, CultureInfo.InvariantCulture, out var share))
            bar.value = share;
        Get<InputField>()?.value = saved;
    }

    private void Save()
    {
        var option = Get<Toggle>() is { } toggle ? toggle.value ? "1" : "0"
            : Get<PopupList>()?.value ?? Get<ProgressBar>()?.value.ToString(CultureInfo.InvariantCulture) ?? Get<InputField>()?.value;
        if (option is not null)
            Write?.Invoke(keyName, option);
    }
}

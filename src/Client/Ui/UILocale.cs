using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui;

/// <summary>Writes a text of the player's language on the label of its object, once.</summary>
public sealed class UILocale : Component
{
    /// <summary>The text's key.</summary>
    public string mlocaleString = "";

    public Label? mLabel { get; private set; }

    protected override void OnCreated() => mLabel = Get<Label>();

    protected override void OnStart()
    {
        if (mlocaleString == "" || mLabel is null)
            GameDebug.LogWarning("UILocale should not use empty locale string", this);
        else if (LocaleManager.Instance is { } texts)
            mLabel.text = texts.GetString(mlocaleString.Trim(), Owner);
    }
}

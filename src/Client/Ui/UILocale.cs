using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui;

/// <summary>Sets the label of its object to a text in the player's language, once.</summary>
public sealed class UILocale : Component
{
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

using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui;

/// <summary>A text with mark-up.</summary>
public class UIHtmlLabel : Label;

using Zvk.Client.Core;

namespace Zvk.Client.Ui;

/// <summary>A window whose behaviour is a script.</summary>
public class UILuaWindow : DelegatedBehaviour;

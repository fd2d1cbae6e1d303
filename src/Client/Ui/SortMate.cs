using System.Numerics;
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Ui;

/// <summary>The settings that a window gives the shared sort bar. What they mean is up to the bar's script.</summary>
public sealed class SortMate : DelegatedBehaviour
{
    /// <summary>The window that the settings belong to; by default the one around this object.</summary>
    public UILuaWindow? uiLuaWindow;

    public int tabIndex;
    public bool reverse = true;
    public SortType type = SortType.NoType;
    public List<int> ids = [];
    public string contextName = "";
    public bool smallIcon;
    public Vector3 togglePosition;
    public bool advancedMode;
    public bool kind;
    public bool tags1;
    public bool tags2;
    public bool showName;
    public bool showGroup;
    public bool showEquip;

    protected override void OnCreated() => uiLuaWindow = uiLuaWindow.Alive() ?? Owner.GetAbove<UILuaWindow>();

    protected override void OnEnabled()
    {
        if (uiLuaWindow.IsAlive())
            uiLuaWindow.SortMate = this;
    }
}

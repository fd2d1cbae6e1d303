using System.Numerics;
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Ui;

/// <summary>What a window sets the shared sort bar to. The bar's script gives the switches their meaning.</summary>
public sealed class SortMate : DelegatedBehaviour
{
    /// <summary>The window it lies in unless another one is named.</summary>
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

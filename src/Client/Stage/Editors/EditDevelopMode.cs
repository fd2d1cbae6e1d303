using Zvk.Client.Content;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Text;
using Zvk.Widgets.Motion;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// Marks a scene as a developer's editor: its cameras draw straight to the window, and the game opens no windows. In the scene "UIEdit" it
/// plays the tweens with which windows appear; the key 1 plays them again.
/// </summary>
public sealed class EditDevelopMode : Component
{
    private const string PanelFont = "Dependencies/Font/DefaultFont";

    private const string WidgetScene = "UIEdit";

    /// <summary>The group of the tweens to play.</summary>
    public int uiGroup = 100;

    protected override void OnCreated()
    {
        GameGlobal.g_EditMode = true;
        GameGlobal.InitGlobal();
        Panels.Font = ResourceManager.Instance?.GetResourceByType<Font>(PanelFont);
    }

    protected override void OnStart()
    {
        // That scene has its own widgets, at one unit per pixel. The camera of the game's interface would show them a hundred times as
        // large.
        if (Scenes.Current == WidgetScene)
            UIBaseProcess.Instance?.GetCamera()?.Enabled = false;
        PlayUIAnim();
    }

    protected override void OnFrame()
    {
        if (Keyboard.WasPressed(Key.Digit1))
            PlayUIAnim();
    }

    public void PlayUIAnim()
    {
        if (Scenes.Current != WidgetScene)
            return;
        foreach (var tween in World.FindComponents<Tween>(includeInactive: true).Where(tween => tween.group == uiGroup))
        {
            tween.Enabled = false;
            tween.ResetToBeginning();
            tween.PlayForward();
        }
    }
}

using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Controls;

/// <summary>Calls a list of callbacks when it is clicked.</summary>
public class Button : ButtonColor
{
    public CallbackList onClick = new();

    /// <summary>The button whose callbacks are running, if any.</summary>
    public static Button? current { get; private set; }

    public void OnClick()
    {
        if (!isEnabled)
            return;
        var outer = current;
        current = this;
        onClick.Run();
        current = outer;
    }
}

/// <summary>A button with a sprite for each state. A state without one shows the normal sprite.</summary>
public sealed class ImageButton : Button
{
    public string normalSprite = "";
    public string hoverSprite = "";
    public string pressedSprite = "";
    public string disabledSprite = "";

    public ImageButton() => hover = pressed = disabledColor = Color.White;

    protected override void Show(ButtonState next, bool instant)
    {
        base.Show(next, instant);
        if ((target.Alive() ?? Owner).Get<SpriteWidget>() is not { } sprite)
            return;
        if (normalSprite == "")
            normalSprite = sprite.spriteName;
        var name = next switch
        {
            ButtonState.Hover => hoverSprite,
            ButtonState.Pressed => pressedSprite,
            ButtonState.Disabled => disabledSprite,
            _ => "",
        };
        sprite.spriteName = name == "" ? normalSprite : name;
    }
}

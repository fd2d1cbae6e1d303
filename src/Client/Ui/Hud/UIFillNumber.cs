using System.Globalization;
using Zvk.Engine.Objects;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.Hud;

/// <summary>Writes on a label how far a sprite is filled: in whole tenths, times a factor.</summary>
public sealed class UIFillNumber : Component
{
    public Label? label;
    public SpriteWidget? sprite;
    public int factor = 1;

    private int? _shown;

    protected override void OnFrame()
    {
        if (!label.IsAlive() || !sprite.IsAlive())
            return;
        var number = (int)MathF.Floor(sprite.fillAmount * 10) * factor;
        if (number == _shown)
            return;
        _shown = number;
        label.text = number.ToString(CultureInfo.InvariantCulture);
    }
}

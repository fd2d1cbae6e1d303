using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Widgets.Controls;

namespace Zvk.Client.Ui;

/// <summary>A number to know the object by, for those without a button's colours, which bring one of their own.</summary>
public sealed class UIButtonId : Component
{
    public uint uid = uint.MaxValue;

    protected override void OnCreated()
    {
        if (Get<ButtonColor>() is not null)
            GameDebug.LogError("Debug", $"UIButtonId is useless on {Name}: its {nameof(ButtonColor)} has an id already", this);
    }
}

using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Widgets.Controls;

namespace Zvk.Client.Ui;

/// <summary>Gives an object a number by which scripts know it. An object with a <see cref="ButtonColor"/> has one there already.</summary>
public sealed class UIButtonId : Component
{
    public uint uid = uint.MaxValue;

    protected override void OnCreated()
    {
        if (Get<ButtonColor>() is not null)
            GameDebug.LogError("Debug", $"UIButtonId is useless on {Name}: its {nameof(ButtonColor)} has an id already", this);
    }
}

using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Order;

/// <summary>Sets the depths of all widgets in its panel by their order in the object tree, once.</summary>
public sealed class AutoDepth : Component
{
    public void AdjustDepth() => UIDepthAdjust.UpdateDepthImpl(Owner);

    protected override void OnStart() => AdjustDepth();
}

namespace Zvk.Client.Core.Filters;

/// <summary>A blur as if the camera flew into the picture.</summary>
public sealed class RadialScaleBlur : RadialBlur
{
    private protected override bool Spins => false;
}

namespace Zvk.Client.Stage.Filters;

/// <summary>As if one flew into the picture.</summary>
public sealed class RadialScaleBlur : RadialBlur
{
    private protected override bool Spins => false;
}

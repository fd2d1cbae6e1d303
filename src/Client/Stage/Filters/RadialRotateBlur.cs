namespace Zvk.Client.Stage.Filters;

/// <summary>As if the picture spun.</summary>
public sealed class RadialRotateBlur : RadialBlur
{
    private protected override bool Spins => true;
}

namespace Zvk.Client.Core.Filters;

/// <summary>A blur as if the picture spun.</summary>
public sealed class RadialRotateBlur : RadialBlur
{
    private protected override bool Spins => true;
}

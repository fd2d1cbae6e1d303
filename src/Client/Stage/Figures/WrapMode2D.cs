namespace Zvk.Client.Stage.Figures;

/// <summary>What an animation of frames does at its end.</summary>
public enum WrapMode2D
{
    Once = 0,
    Loop = 1,
}

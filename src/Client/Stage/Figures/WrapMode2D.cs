namespace Zvk.Client.Stage.Figures;

/// <summary>What frames do at their end.</summary>
public enum WrapMode2D
{
    Once = 0,
    Loop = 1,
}

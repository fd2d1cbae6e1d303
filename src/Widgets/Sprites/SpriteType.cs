namespace Zvk.Widgets.Sprites;

/// <summary>How a picture fills its widget.</summary>
public enum SpriteType
{
    /// <summary>Stretched as a whole.</summary>
    Simple,

    /// <summary>Corners keep their size, sides stretch along, the middle both ways.</summary>
    Sliced,

    /// <summary>Repeated from the lower left corner.</summary>
    Tiled,

    /// <summary>As much of it as the fill amount says.</summary>
    Filled,

    /// <summary>Sliced, with a choice for each of the parts.</summary>
    Advanced,
}

[Flags]
public enum SpriteFlip
{
    None = 0,
    X = 1,
    Y = 2,
    Both = 3,
}

/// <summary>What a filled picture is uncovered along. The round ones turn clockwise about the middle, a side or a corner.</summary>
public enum FillDirection
{
    Horizontal,
    Vertical,
    Radial90,
    Radial180,
    Radial360,
}

public enum SpritePart
{
    Hidden,
    Stretched,
    Tiled,
}

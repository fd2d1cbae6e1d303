namespace Zvk.Widgets.Sprites;

/// <summary>How a picture fills its widget.</summary>
public enum SpriteType
{
    /// <summary>Stretched as a whole.</summary>
    Simple,

    /// <summary>The corners keep their size, the sides stretch along their length, the centre in both directions.</summary>
    Sliced,

    /// <summary>Repeated from the lower left corner.</summary>
    Tiled,

    /// <summary>Only the share that <see cref="BasicSprite.fillAmount"/> says is shown.</summary>
    Filled,

    /// <summary>Like <see cref="Sliced"/>, with a choice for the centre and each side.</summary>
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

/// <summary>
/// How a filled picture grows. The radial ones turn clockwise around its centre (360), the middle of its lower side (180) or its lower left
/// corner (90).
/// </summary>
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

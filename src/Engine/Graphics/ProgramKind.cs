namespace Zvk.Engine.Graphics;

/// <summary>Where a shader's geometry comes from.</summary>
internal enum ProgramKind
{
    /// <summary>Merged quads: values and places of textures lie in the vertices.</summary>
    Quads,

    /// <summary>One mesh: everything is a uniform.</summary>
    Mesh,

    /// <summary>One triangle that covers the target.</summary>
    FullPicture,
}

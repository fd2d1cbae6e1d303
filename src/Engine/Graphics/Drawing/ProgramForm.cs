namespace Zvk.Engine.Graphics.Drawing;

/// <summary>Where a shader's geometry comes from.</summary>
internal enum ProgramKind
{
    /// <summary>Merged quads: the vertices contain the material's values and the slots of the textures.</summary>
    Quads,

    /// <summary>One mesh: the material's values are uniforms.</summary>
    Mesh,

    /// <summary>A single triangle that covers the whole render target, as filters draw it.</summary>
    FullPicture,
}

/// <summary>
/// A variant in which a shader is compiled. Simple draws use simpler variants: without a graphics card, a picture takes half the time without
/// the paint modes, and a third with a single texture.
/// </summary>
internal readonly record struct ProgramForm(
    ProgramKind Kind, int Pass, int Keywords, bool ManyTextures = false, bool HasClips = false, bool HasModes = false);

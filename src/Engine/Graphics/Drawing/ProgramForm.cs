namespace Zvk.Engine.Graphics.Drawing;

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

/// <summary>
/// What a shader is compiled for. Draws that need less get a form that does less: where there is no graphics card,
/// a picture takes half the time without the paint modes and a third with a single texture.
/// </summary>
internal readonly record struct ProgramForm(
    ProgramKind Kind, int Pass, int Keywords, bool ManyTextures = false, bool HasClips = false, bool HasModes = false);

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// Where a quad finds its textures and its clip area among those of its merged draw. One byte for each, as the shader
/// reads them: packed by hand, since four fields would cost every sprite a detour through memory.
/// </summary>
internal readonly struct QuadSlots
{
    private readonly uint _bytes;

    private QuadSlots(uint bytes) => _bytes = bytes;

    /// <summary>For a quad that has no other texture and no clip area.</summary>
    public static QuadSlots Of(byte mainTexture) => new(mainTexture);

    /// <summary>The shader's own textures, numbered from 0: there are two at the most.</summary>
    public QuadSlots WithTexture(int number, byte slot) => new(_bytes | (uint)slot << (number + 1) * 8);

    public QuadSlots WithClip(int area) => new(_bytes | (uint)area << 24);
}

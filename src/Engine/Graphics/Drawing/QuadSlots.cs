namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// The slots of a quad's textures and of its clip area in the merged draw, one byte each, as the shader reads them. They are packed into one
/// number, since four fields would cost every sprite a detour through memory.
/// </summary>
internal readonly struct QuadSlots
{
    private readonly uint _bytes;

    private QuadSlots(uint bytes) => _bytes = bytes;

    /// <summary>The slots of a quad with no other texture and no clip area.</summary>
    public static QuadSlots Of(byte mainTexture) => new(mainTexture);

    /// <summary>Adds one of the shader's additional textures, which are numbered from 0: there are two at most.</summary>
    public QuadSlots WithTexture(int number, byte slot) => new(_bytes | (uint)slot << (number + 1) * 8);

    public QuadSlots WithClip(int area) => new(_bytes | (uint)area << 24);
}

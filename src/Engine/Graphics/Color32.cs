/*
 * Converts between float colours and four-byte ones through implicit operators: channels are
 * scaled to 255 and rounded one way, and divided by 255 the other.
 */
using System.Runtime.InteropServices;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>A colour as pictures and vertices store it: four bytes.</summary>
[StructLayout(LayoutKind.Sequential)]
public readonly record struct Color32(byte R, byte G, byte B, byte A = 255)
{
    public static Color32 White => new(255, 255, 255);

    public static implicit operator Color32(Color color) => new(Byte(color.R), Byte(color.G), Byte(color.B), Byte(color.A));
    public static implicit operator Color(Color32 color) => new(color.R / 255f, color.G / 255f, color.B / 255f, color.A / 255f);

    /// <summary>
    /// Adding 0.5 makes the truncating cast round: 0.5 gives 128.
    /// </summary>
    private static byte Byte(float part) => (byte)(Math.Clamp(part, 0, 1) * 255 + 0.5f);
}

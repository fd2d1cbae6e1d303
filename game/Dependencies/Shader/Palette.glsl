// Draws figures. Each pixel is the number of a colour, and each row of the palette is a look. What figures hold is an ordinary picture,
// marked by a negative row: with one shader for both, a whole fight is drawn together.
#pragma value _PaletteIndex 0
#pragma value _AddColor 0 0 0
#pragma value _TintColor 1 1 1 1
#pragma texture _PaletteTex white
#pragma texture _MaskTex black
#pragma keyword SMOOTH_ON

// The highest value of a colour: 1, or more if a filter lets bright areas glow.
uniform vec4 _Brightest;

#define LOOK(palette, at) pixel(palette, vec2((pixel(_MainTex, at).r * 255.0 + 0.5) / 256.0, (_PaletteIndex + 0.5) / sizeOf(palette).y))

#ifdef SMOOTH_ON
#define DRESSED blended(look, _MainTex)
#else
#define DRESSED look(uv)
#endif

#pragma pass Main

vec4 look(vec2 at) { return LOOK(_PaletteTex, at); }

vec4 paint()
{
    vec4 dressed = _PaletteIndex < 0.0 ? pixel(_MainTex, uv) : DRESSED;
    dressed *= color * vec4(_TintColor.rgb * _TintColor.a, _TintColor.a);
    return vec4(min(dressed.rgb + _AddColor * dressed.a, dressed.a * _Brightest.x), dressed.a);
}

#pragma pass Mask off
// Draws the parts of a figure that shine by themselves, from a second palette. The figure's tint doesn't change them.

vec4 look(vec2 at) { return LOOK(_MaskTex, at); }

vec4 paint() { return vec4(DRESSED.rgb * color.a, 0.0); }

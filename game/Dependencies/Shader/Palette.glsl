// Figures: each pixel is the number of a colour, each row of the palette a look.
#pragma value _PaletteIndex 0
#pragma value _AddColor 0 0 0 0
#pragma texture _PaletteTex white
#pragma texture _MaskTex black
#pragma keyword SMOOTH_ON

// 1, or more where a filter makes bright things glow.
uniform vec4 _Brightest;

#define NUMBER(at) (pixel(_MainTex, at).r * 255.0 + 0.5) / 256.0
#define LOOK(palette, at) pixel(palette, vec2(NUMBER(at), row))

#ifdef SMOOTH_ON
// Four neighbours get their colours first, and are blended then.
#define DRESS(palette) mix( \
    mix(LOOK(palette, first), LOOK(palette, first + vec2(next.x, 0.0)), part.x), \
    mix(LOOK(palette, first + vec2(0.0, next.y)), LOOK(palette, first + next), part.x), part.y)
#else
#define DRESS(palette) LOOK(palette, uv)
#endif

#define PREPARE(palette) \
    float row = (_PaletteIndex + 0.5) / sizeOf(palette).y; \
    vec2 next = 1.0 / sizeOf(_MainTex); \
    vec2 part = fract(uv / next - 0.5); \
    vec2 first = uv - part * next;

#pragma pass Main

vec4 paint()
{
    PREPARE(_PaletteTex)
    vec4 dressed = DRESS(_PaletteTex) * color;
    return vec4(min(dressed.rgb + _AddColor.rgb * dressed.a, dressed.a * _Brightest.x), dressed.a);
}

#pragma pass Mask off
// A second palette of what shines by itself, whatever colour the figure is tinted in.

vec4 paint()
{
    PREPARE(_MaskTex)
    return vec4(DRESS(_MaskTex).rgb * color.a, 0.0);
}

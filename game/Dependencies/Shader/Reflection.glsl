// The frame of a figure, as wet ground gives it back: in its own colours, and gone where its head would be.
#pragma value _Direction 0 0 0 0
#pragma value _BaseY 0
#pragma value _ScaleX 1
#pragma value _SpriteHeight 4
#pragma value _PaletteIndex 0
#pragma texture _PaletteTex white
#pragma keyword SMOOTH_ON

#ifdef VERTEX
vec3 place(vec3 position)
{
    float height = stance.y - _BaseY;
    v_color *= clamp(1.0 - height / _SpriteHeight, 0.0, 1.0);
    return position + vec3(_Direction.x, 0.0, _Direction.z) * (height * stance.x * _ScaleX);
}
#else

vec4 look(vec2 at)
{
    return pixel(_PaletteTex, vec2((pixel(_MainTex, at).r * 255.0 + 0.5) / 256.0, (_PaletteIndex + 0.5) / sizeOf(_PaletteTex).y));
}

vec4 paint()
{
#ifdef SMOOTH_ON
    vec2 next = 1.0 / sizeOf(_MainTex);
    vec2 part = fract(uv / next - 0.5);
    vec2 first = uv - part * next;
    return color * mix(
        mix(look(first), look(first + vec2(next.x, 0.0)), part.x),
        mix(look(first + vec2(0.0, next.y)), look(first + next), part.x), part.y);
#else
    return color * look(uv);
#endif
}
#endif

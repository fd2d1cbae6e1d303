// The reflection of a figure on wet ground: upside down below its feet, in its own colours, and fading towards the head. The sprite
// lies flat on the ground.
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
    float size = abs(stance.x) * _ScaleX;
    return position + vec3(_Direction.x * height * stance.x * _ScaleX, -stance.y * size, stance.y * size);
}
#else

vec4 look(vec2 at)
{
    return pixel(_PaletteTex, vec2((pixel(_MainTex, at).r * 255.0 + 0.5) / 256.0, (_PaletteIndex + 0.5) / sizeOf(_PaletteTex).y));
}

vec4 paint()
{
#ifdef SMOOTH_ON
    return color * blended(look, _MainTex);
#else
    return color * look(uv);
#endif
}
#endif

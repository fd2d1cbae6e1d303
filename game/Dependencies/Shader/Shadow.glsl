// The frame of a figure as its shadow on the ground, which leans away from the light. Numbers from 64 on are solid colours.
#pragma value _Direction 0 0 0 0
#pragma value _BaseY 0
#pragma value _ScaleX 1
#pragma keyword SMOOTH_ON

#ifdef VERTEX
vec3 place(vec3 position)
{
    return position + vec3(_Direction.x, 0.0, _Direction.z) * ((stance.y - _BaseY) * stance.x * _ScaleX);
}
#else

float solid(vec2 at) { return step(63.5 / 255.0, pixel(_MainTex, at).r); }

vec4 paint()
{
#ifdef SMOOTH_ON
    return color * blended(solid, _MainTex);
#else
    return color * solid(uv);
#endif
}
#endif

// A drawing of the sky. It fills the picture of a camera with the angle of _Height, goes on to both sides, and ends in its first and last row.
#pragma blend off
#pragma value _Height 0.53171

vec4 paint()
{
    vec2 size = sizeOf(_MainTex);
    vec2 at = normal.xy / max(normal.z, 0.001) / _Height / 2.0;
    return pixel(_MainTex, vec2(0.5 + at.x * size.y / size.x, 0.5 + at.y));
}

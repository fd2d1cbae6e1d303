// Draws the sky from one drawing, which is as high as the camera's picture. It repeats to both sides. _Height is the tangent of half the camera's angle.
#pragma blend off
#pragma value _Height 0.53171

vec4 paint()
{
    vec2 size = sizeOf(_MainTex);
    vec2 at = normal.xy / max(normal.z, 0.001) / _Height / 2.0;
    return pixel(_MainTex, vec2(0.5 + at.x * size.y / size.x, 0.5 + at.y));
}

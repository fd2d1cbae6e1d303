// For sprites, widgets, particles, lines and trails. The modes are those of PaintMode.

vec4 paint()
{
    vec4 texel = pixel(_MainTex, uv);
    vec4 painted = texel * color;
    int paintMode = int(mode.x);
    if (paintMode == 0)
        return painted;
    if (paintMode == 1)
        return vec4(mix(vec3(dot(painted.rgb, vec3(0.299, 0.587, 0.114))), painted.rgb, mode.y), painted.a);
    if (paintMode == 2)
        return color * texel.a;
    if (paintMode == 3)
        return vec4(min(texel.rgb * color.a + color.rgb * texel.a, painted.a), painted.a);
    return vec4(painted.rgb, 0.0);
}

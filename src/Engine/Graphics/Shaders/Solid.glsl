// For opaque meshes, without lighting. Pixels that are more than half transparent are left out.
#pragma queue 2000
#pragma blend off

vec4 paint()
{
    vec4 texel = pixel(_MainTex, uv) * color;
    if (texel.a < 0.5)
        discard;
    return vec4(texel.rgb / texel.a, 1.0);
}

#pragma blend off

vec4 paint()
{
    vec4 texel = pixel(_MainTex, uv);
    return vec4(max(texel.a - texel.rgb, 0.0), texel.a);
}

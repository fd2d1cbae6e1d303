#pragma blend off

vec4 paint()
{
    vec4 texel = pixel(_MainTex, uv);
    return vec4(vec3(dot(texel.rgb, vec3(0.299, 0.587, 0.114))), texel.a);
}

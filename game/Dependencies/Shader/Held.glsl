// What figures hold: it fades and flashes with them.
#pragma value _TintColor 1 1 1 1
#pragma value _AddColor 0 0 0 0

// 1, or more where a filter makes bright things glow.
uniform vec4 _Brightest;

vec4 paint()
{
    vec4 texel = pixel(_MainTex, uv) * color * vec4(_TintColor.rgb * _TintColor.a, _TintColor.a);
    return vec4(min(texel.rgb + _AddColor.rgb * texel.a, texel.a * _Brightest.x), texel.a);
}

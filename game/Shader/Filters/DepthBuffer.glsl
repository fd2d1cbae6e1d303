// How far away things are: black is near, white is far.
#pragma value _DepthRange 0.3 1000 0
#pragma blend off

uniform sampler2D _DepthTex;

vec4 paint()
{
    float depth = texture(_DepthTex, uv).r;
    float near = _DepthRange.x;
    float far = _DepthRange.y;
    // Perspective keeps most of its numbers for what is near.
    float away = _DepthRange.z > 0.5 ? depth : near * depth / (far - depth * (far - near));
    return vec4(vec3(away), 1.0);
}

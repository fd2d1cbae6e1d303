// Shows the depth of each pixel: black is near, white is far.
#pragma value _DepthRange 0.3 1000 0
#pragma blend off

uniform sampler2D _DepthTex;

vec4 paint()
{
    float depth = texture(_DepthTex, uv).r;
    float near = _DepthRange.x;
    float far = _DepthRange.y;
    // A perspective camera stores depth with more precision near by. This converts it back to an even scale.
    float away = _DepthRange.z > 0.5 ? depth : near * depth / (far - depth * (far - near));
    return vec4(vec3(away), 1.0);
}

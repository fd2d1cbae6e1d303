// The shadow of a figure on the ground, which points away from the light. Only colours from number 64 on are solid and cast a shadow.
#pragma value _Direction 0 0 0 0
#pragma value _BaseY 0
#pragma value _ScaleX 1
// The lower and the upper edge of the frame, above the feet.
#pragma value _Rise 0 4
#pragma keyword SMOOTH_ON

#ifdef VERTEX
out float v_height;

vec3 place(vec3 position)
{
    v_height = stance.y;
    return position + vec3(_Direction.x, 0.0, _Direction.z) * ((stance.y - _BaseY) * stance.x * _ScaleX);
}
#else
in float v_height;

float solid(vec2 at) { return step(63.5 / 255.0, pixel(_MainTex, at).r); }

#ifdef SMOOTH_ON
// The camera is low, so each pixel covers many rows of the frame: this takes the mean of six. Rows outside of _Rise belong to other frames.
float covered()
{
    vec2 across = dFdx(uv);
    vec2 away = dFdy(uv);
    float higher = dFdy(v_height);
    float sum = 0.0;
    for (int i = 0; i < 6; i++)
    {
        vec2 off = vec2(fract(float(i) * 0.382 + 0.2), (float(i) + 0.5) / 6.0) - 0.5;
        float height = v_height + higher * off.y;
        sum += solid(uv + across * off.x + away * off.y) * step(_Rise.x, height) * step(height, _Rise.y);
    }
    return sum / 6.0;
}

vec4 paint() { return color * covered(); }
#else
vec4 paint() { return color * solid(uv); }
#endif
#endif

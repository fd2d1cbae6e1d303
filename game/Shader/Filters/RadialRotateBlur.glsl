// As if the picture spun about the centre.
#pragma value _BlurStrength 0.5
#pragma value _BlurDistance 0.5
#pragma value _Center 0.5 0.5 0 0
#pragma keyword QUALITY_LOW
#pragma keyword QUALITY_MEDIUM
#pragma keyword QUALITY_HIGH
#pragma blend off

#if defined(QUALITY_HIGH)
#define STEPS 24
#elif defined(QUALITY_MEDIUM)
#define STEPS 16
#else
#define STEPS 10
#endif

vec4 paint()
{
    vec2 size = sizeOf(_MainTex);
    vec2 away = (uv - _Center.xy) * size;
    vec4 smeared = vec4(0.0);
    for (int i = 0; i < STEPS; i++)
    {
        float angle = (float(i) / float(STEPS - 1) - 0.5) * _BlurDistance * 0.3;
        vec2 turned = vec2(away.x * cos(angle) - away.y * sin(angle), away.x * sin(angle) + away.y * cos(angle));
        smeared += pixel(_MainTex, _Center.xy + turned / size);
    }
    return mix(pixel(_MainTex, uv), smeared / float(STEPS), clamp(_BlurStrength * 8.0 * length(away) / size.y, 0.0, 1.0));
}

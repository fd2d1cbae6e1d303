// As if one flew toward the centre: the more, the farther away from it.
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
    vec2 way = (_Center.xy - uv) * _BlurDistance * 0.3;
    vec4 smeared = vec4(0.0);
    for (int i = 0; i < STEPS; i++)
        smeared += pixel(_MainTex, uv + way * (float(i) / float(STEPS)));
    return mix(pixel(_MainTex, uv), smeared / float(STEPS), clamp(_BlurStrength * 4.0 * length(way) / 0.15, 0.0, 1.0));
}

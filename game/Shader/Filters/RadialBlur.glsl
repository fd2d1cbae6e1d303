// Blurs towards the centre, as in fast flight, or around it with SPINS. The blur grows with the distance from the centre.
#pragma value _BlurStrength 0.5
#pragma value _BlurDistance 0.5
#pragma value _Center 0.5 0.5 0 0
#pragma keyword SPINS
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
    float far = _BlurDistance * 0.3;
    vec2 size = sizeOf(_MainTex);
    vec2 away = (uv - _Center.xy) * size;
    vec4 smeared = vec4(0.0);
    for (int i = 0; i < STEPS; i++)
    {
#if defined(SPINS)
        float angle = (float(i) / float(STEPS - 1) - 0.5) * far;
        vec2 seen = vec2(away.x * cos(angle) - away.y * sin(angle), away.x * sin(angle) + away.y * cos(angle));
#else
        vec2 seen = away * (1.0 - far * float(i) / float(STEPS));
#endif
        smeared += pixel(_MainTex, _Center.xy + seen / size);
    }
#if defined(SPINS)
    float share = _BlurStrength * 8.0 * length(away) / size.y;
#else
    float share = _BlurStrength * 4.0 * far * length(away / size) / 0.15;
#endif
    return mix(pixel(_MainTex, uv), smeared / float(STEPS), clamp(share, 0.0, 1.0));
}

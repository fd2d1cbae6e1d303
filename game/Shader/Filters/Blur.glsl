// Blurs a picture, and adds the glow of bright areas to it, in four passes. The blur runs across first, then upward.
#pragma value _BlurDistance 1
#pragma value _BrightnessThreshold 1
#pragma value _BloomIntensive 1
#pragma value _BloomThreshold 0.5
#pragma value _BloomExposure 0.1
#pragma texture _OriginalTex black
#pragma keyword QUALITY_LOW
#pragma keyword QUALITY_MEDIUM
#pragma keyword QUALITY_HIGH
#pragma blend off

vec4 pair(vec2 way, float far) { return pixel(_MainTex, uv + way * far) + pixel(_MainTex, uv - way * far); }

// The weights of a bell curve. Each sample lies between two pixels, so that the texture returns a mix of both.
vec4 blur(vec2 way)
{
    way *= _BlurDistance / sizeOf(_MainTex);
#if defined(QUALITY_HIGH)
    return pixel(_MainTex, uv) * 0.19648 + pair(way, 1.41176) * 0.29691 + pair(way, 3.29412) * 0.09447 + pair(way, 5.17647) * 0.01038;
#elif defined(QUALITY_MEDIUM)
    return pixel(_MainTex, uv) * 0.22703 + pair(way, 1.38462) * 0.31622 + pair(way, 3.23077) * 0.07027;
#else
    return pixel(_MainTex, uv) * 0.375 + pair(way, 1.2) * 0.3125;
#endif
}

float brightness(vec4 texel) { return max(texel.r, max(texel.g, texel.b)); }

#pragma pass Across
vec4 paint() { return blur(vec2(1.0, 0.0)); }

#pragma pass Upward
vec4 paint() { return blur(vec2(0.0, 1.0)); }

#pragma pass Together
// Adds the glow. Weak glow fades out, and areas that are bright already gain little.
vec4 paint()
{
    vec4 original = pixel(_OriginalTex, uv);
    vec4 light = pixel(_MainTex, uv);
    vec3 glow = light.rgb * _BloomIntensive * smoothstep(0.0, max(_BloomThreshold, 0.001), brightness(light));
    vec3 room = mix(max(1.0 - original.rgb, 0.0), vec3(1.0), _BloomExposure);
    return vec4(original.rgb + glow * room, original.a);
}

#pragma pass Bright
vec4 paint()
{
    vec4 texel = pixel(_MainTex, uv);
    float bright = brightness(texel);
    return texel * (max(bright - _BrightnessThreshold, 0.0) / max(bright, 0.001));
}

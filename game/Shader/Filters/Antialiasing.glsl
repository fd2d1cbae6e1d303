// Finds edges by their brightness, and blurs them along their own direction.
#pragma value _EdgeThresholdMin 0.05
#pragma value _EdgeThreshold 0.2
#pragma value _EdgeSharpness 4
#pragma blend off

float light(vec4 texel) { return dot(texel.rgb, vec3(0.299, 0.587, 0.114)); }

vec4 both(vec2 way) { return (pixel(_MainTex, uv + way) + pixel(_MainTex, uv - way)) * 0.5; }

vec4 paint()
{
    vec2 next = 1.0 / sizeOf(_MainTex);
    vec4 texel = pixel(_MainTex, uv);
    float here = light(texel);
    // The brightness at the corners of the pixel, each the mean of four pixels.
    float lowLeft = light(pixel(_MainTex, uv - next * 0.5));
    float highRight = light(pixel(_MainTex, uv + next * 0.5));
    float lowRight = light(pixel(_MainTex, uv + next * vec2(0.5, -0.5)));
    float highLeft = light(pixel(_MainTex, uv + next * vec2(-0.5, 0.5)));
    float darkest = min(here, min(min(lowLeft, highRight), min(lowRight, highLeft)));
    float brightest = max(here, max(max(lowLeft, highRight), max(lowRight, highLeft)));
    if (brightest - darkest < max(_EdgeThresholdMin, brightest * _EdgeThreshold))
        return texel;

    vec2 slope = vec2(lowRight + highRight - lowLeft - highLeft, highLeft + highRight - lowLeft - lowRight);
    vec2 edge = normalize(vec2(-slope.y, slope.x) + 0.0001);
    vec4 near = both(edge * next * 0.5);
    // Edges that are nearly horizontal or vertical have long steps, so pixels farther away count as well.
    float reach = min(2.0, 1.0 / (min(abs(edge.x), abs(edge.y)) * _EdgeSharpness + 0.0001));
    vec4 far = (near + both(edge * next * reach)) * 0.5;
    float found = light(far);
    return found < darkest || found > brightest ? near : far;
}

in vec2 v_uv;
in vec4 v_color;
out vec4 result;

uniform vec3 _CameraPosition;

#define uv v_uv
#define color v_color

#if defined(MODES) && !defined(STANCE)
flat in vec2 v_mode;
#define mode v_mode
#else
#define mode vec2(0.0)
#endif

// Added to the mipmap level: picks the one whose texels are half a pixel to a pixel wide, so that none is skipped and nothing is blurred.
#define SHARP -0.5

#ifdef QUADS
#ifdef TEXTURES
flat in ivec3 v_slots;
#define slots v_slots
#else
#define slots ivec3(0)
#endif
#define _MainTex slots.x
#ifdef PACKED
flat in vec4 v_packed0;
flat in vec4 v_packed1;
#define packed0 v_packed0
#define packed1 v_packed1
#endif
#ifdef CLIPS
in vec4 v_clip01;
in vec4 v_clip23;
flat in vec4 v_steep01;
flat in vec4 v_steep23;
#endif

#ifndef TEXTURES
uniform sampler2D _Texture0;
vec4 pixel(int slot, vec2 at) { return texture(_Texture0, at, SHARP); }
vec2 sizeOf(int slot) { return vec2(textureSize(_Texture0, 0)); }
#elif defined(SOFTWARE)
// The software renderer would read the textures of all branches of a condition, but only one by index. Graphics cards need the condition
// below, since they draw pixels of several triangles in one step.
uniform sampler2D _Textures[TEXTURES];
vec4 pixel(int slot, vec2 at) { return texture(_Textures[slot], at, SHARP); }
vec2 sizeOf(int slot) { return vec2(textureSize(_Textures[slot], 0)); }
#else
uniform sampler2D _Texture0;
uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform sampler2D _Texture3;
uniform sampler2D _Texture4;
uniform sampler2D _Texture5;
uniform sampler2D _Texture6;
uniform sampler2D _Texture7;
#define LOW(get) (slot < 2 ? slot == 0 ? get(_Texture0) : get(_Texture1) : slot == 2 ? get(_Texture2) : get(_Texture3))
#define HIGH(get) (slot < 6 ? slot == 4 ? get(_Texture4) : get(_Texture5) : slot == 6 ? get(_Texture6) : get(_Texture7))
#define CHOOSE(get) (slot < 4 ? LOW(get) : HIGH(get))
#define TEXEL(source) texture(source, at, SHARP)
#define SIZE(source) textureSize(source, 0)
vec4 pixel(int slot, vec2 at) { return CHOOSE(TEXEL); }
vec2 sizeOf(int slot) { return vec2(CHOOSE(SIZE)); }
#endif
#else
in vec3 v_normal;
#define normal v_normal
uniform sampler2D _MainTex;
vec4 pixel(sampler2D source, vec2 at) { return texture(source, at, SHARP); }
vec2 sizeOf(sampler2D source) { return vec2(textureSize(source, 0)); }
#endif

#ifdef MESH
in vec2 v_lightUv;
uniform sampler2D _LightMap;
#define lightMap texture(_LightMap, v_lightUv)
#else
#define lightMap vec4(0.0)
#endif

// The points for blended(): the four texels around uv or, where a pixel covers more, four points spread over it. These form a tilted square,
// so that a vertical edge crosses them one after the other.
bool isSmall(vec2 size)
{
    vec2 texels = fwidth(uv) * size;
    return max(texels.x, texels.y) > 2.0;
}

vec2 samplePoint(vec2 size, float x, float y)
{
    vec2 spread = uv + fwidth(uv) * vec2(0.25 * x + 0.125 * y, 0.25 * y - 0.125 * x);
    vec2 around = (floor(uv * size + 0.5) + 0.5 * vec2(x, y)) / size;
    return isSmall(size) ? spread : around;
}

vec2 blendWeights(vec2 size) { return isSmall(size) ? vec2(0.5) : fract(uv * size - 0.5); }

#define blendedRow(get, size, y) mix(get(samplePoint(size, -1.0, y)), get(samplePoint(size, 1.0, y)), blendWeights(size).x)
#define blended(get, source) mix(blendedRow(get, sizeOf(source), -1.0), blendedRow(get, sizeOf(source), 1.0), blendWeights(sizeOf(source)).y)

//CODE//

void main()
{
    result = paint();
#ifdef CLIPS
    vec4 inside = clamp((1.0 - abs(v_clip01)) * v_steep01, 0.0, 1.0) * clamp((1.0 - abs(v_clip23)) * v_steep23, 0.0, 1.0);
    result *= inside.x * inside.y * inside.z * inside.w;
#endif
}

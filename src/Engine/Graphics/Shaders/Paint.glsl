in vec2 v_uv;
in vec4 v_color;
out vec4 result;

uniform vec3 _CameraPosition;

#define uv v_uv
#define color v_color

#ifdef QUADS
flat in vec2 v_mode;
flat in ivec3 v_slots;
#define mode v_mode
#define slots v_slots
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

uniform sampler2D _Texture0;
#if TEXTURES > 1
uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform sampler2D _Texture3;
uniform sampler2D _Texture4;
uniform sampler2D _Texture5;
uniform sampler2D _Texture6;
uniform sampler2D _Texture7;

// The slot is the same all over a triangle.
vec4 pixel(int slot, vec2 at)
{
    if (slot < 4)
    {
        if (slot < 2)
            return slot == 0 ? texture(_Texture0, at) : texture(_Texture1, at);
        return slot == 2 ? texture(_Texture2, at) : texture(_Texture3, at);
    }
    if (slot < 6)
        return slot == 4 ? texture(_Texture4, at) : texture(_Texture5, at);
    return slot == 6 ? texture(_Texture6, at) : texture(_Texture7, at);
}

vec2 sizeOf(int slot)
{
    ivec2 size = slot == 0 ? textureSize(_Texture0, 0) : slot == 1 ? textureSize(_Texture1, 0)
        : slot == 2 ? textureSize(_Texture2, 0) : slot == 3 ? textureSize(_Texture3, 0)
        : slot == 4 ? textureSize(_Texture4, 0) : slot == 5 ? textureSize(_Texture5, 0)
        : slot == 6 ? textureSize(_Texture6, 0) : textureSize(_Texture7, 0);
    return vec2(size);
}
#else
vec4 pixel(int slot, vec2 at) { return texture(_Texture0, at); }
vec2 sizeOf(int slot) { return vec2(textureSize(_Texture0, 0)); }
#endif
#else
in vec3 v_normal;
#define mode vec2(0.0)
#define normal v_normal
uniform sampler2D _MainTex;
vec4 pixel(sampler2D source, vec2 at) { return texture(source, at); }
vec2 sizeOf(sampler2D source) { return vec2(textureSize(source, 0)); }
#endif

//CODE//

void main()
{
    result = paint();
#ifdef CLIPS
    vec4 inside = clamp((1.0 - abs(v_clip01)) * v_steep01, 0.0, 1.0) * clamp((1.0 - abs(v_clip23)) * v_steep23, 0.0, 1.0);
    result *= inside.x * inside.y * inside.z * inside.w;
#endif
}

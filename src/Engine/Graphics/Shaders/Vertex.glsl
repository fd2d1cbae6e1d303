layout(location = 0) in vec3 a_position;
layout(location = 1) in vec2 a_uv;
layout(location = 2) in vec4 a_color;

uniform mat4 _ViewProjection;
uniform vec3 _CameraPosition;

out vec2 v_uv;
out vec4 v_color;

#ifdef QUADS
layout(location = 4) in uvec4 a_slots;
#ifdef TEXTURES
flat out ivec3 v_slots;
#endif
#ifdef STANCE
layout(location = 3) in vec2 stance;
#elif defined(MODES)
layout(location = 3) in vec2 a_mode;
flat out vec2 v_mode;
#endif
#ifdef PACKED
layout(location = 5) in vec4 packed0;
layout(location = 6) in vec4 packed1;
flat out vec4 v_packed0;
flat out vec4 v_packed1;
#endif
#ifdef CLIPS
uniform vec4 _Clips[CLIPS * 3];
out vec4 v_clip01;
out vec4 v_clip23;
flat out vec4 v_steep01;
flat out vec4 v_steep23;
#endif
#else
layout(location = 3) in vec3 a_normal;
uniform mat4 _World;
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
out vec3 v_normal;
#define stance vec2(1.0, 0.0)
#ifdef MESH
layout(location = 4) in vec2 a_lightUv;
uniform vec4 _LightMap_ST;
out vec2 v_lightUv;
#endif
#endif

#ifdef PLACES
//CODE//
#endif

#ifdef CLIPS
// Sets the vertex's position in a clip area (−1 to 1 is inside) and the steepness of its faded edges. Then area becomes the one around it.
void clipTo(inout int area, vec4 position, out vec2 inside, out vec2 steep)
{
    inside = vec2(0.0);
    steep = vec2(1.0);
    if (area == 0)
        return;
    int row = (area - 1) * 3;
    inside = vec2(dot(_Clips[row], position), dot(_Clips[row + 1], position));
    steep = _Clips[row + 2].xy;
    area = int(_Clips[row + 2].z);
}
#endif

void main()
{
#ifdef FULLPICTURE
    v_uv = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    v_color = vec4(1.0);
    v_normal = mat3(_World) * vec3(v_uv * 2.0 - 1.0, 1.0);
    gl_Position = vec4(v_uv * 2.0 - 1.0, 0.0, 1.0);
#else
    vec3 position = a_position;
#ifdef MESH
    position = (_World * vec4(position, 1.0)).xyz;
    v_normal = mat3(_World) * a_normal;
    v_uv = a_uv * _MainTex_ST.xy + _MainTex_ST.zw;
    v_color = a_color * _Color;
    v_lightUv = a_lightUv * _LightMap_ST.xy + _LightMap_ST.zw;
#else
    v_uv = a_uv;
    v_color = a_color;
#ifdef TEXTURES
    v_slots = ivec3(a_slots.xyz);
#endif
#if defined(MODES) && !defined(STANCE)
    v_mode = a_mode;
#endif
#ifdef PACKED
    v_packed0 = packed0;
    v_packed1 = packed1;
#endif
#endif
    v_color.rgb *= v_color.a;
#ifdef PLACES
    position = place(position);
#endif
#ifdef CLIPS
    int area = int(a_slots.w);
    clipTo(area, vec4(position, 1.0), v_clip01.xy, v_steep01.xy);
    clipTo(area, vec4(position, 1.0), v_clip01.zw, v_steep01.zw);
    clipTo(area, vec4(position, 1.0), v_clip23.xy, v_steep23.xy);
    clipTo(area, vec4(position, 1.0), v_clip23.zw, v_steep23.zw);
#endif
    gl_Position = _ViewProjection * vec4(position, 1.0);
#endif
}

// For the scenery: ambient light, a light map, and fog.
uniform vec4 _Fog;

#ifdef VERTEX
out float v_fog;

vec3 place(vec3 position)
{
    float away = (_ViewProjection * vec4(position, 1.0)).w;
    float thick = away * _Fog.y;
    v_fog = _Fog.x < 0.5 ? 0.0
        : _Fog.x < 1.5 ? clamp((away - _Fog.y) / max(_Fog.z - _Fog.y, 0.001), 0.0, 1.0)
        : 1.0 - exp(_Fog.x < 2.5 ? -thick : -thick * thick);
    return position;
}
#else
in float v_fog;
uniform vec4 _AmbientLight;
uniform vec4 _FogColor;

vec4 paint()
{
    vec4 painted = pixel(_MainTex, uv) * color;
    vec4 light = lightMap;
    painted.rgb = painted.rgb * _AmbientLight.rgb * (1.0 - light.a) + light.rgb * painted.a;
    painted.rgb = mix(painted.rgb, _FogColor.rgb * painted.a, v_fog);
    return painted;
}
#endif

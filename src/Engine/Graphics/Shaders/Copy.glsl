// One picture over another, as it is.
#pragma blend off

vec4 paint() { return pixel(_MainTex, uv); }

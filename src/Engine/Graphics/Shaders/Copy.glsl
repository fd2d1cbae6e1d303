// Copies a picture unchanged.
#pragma blend off

vec4 paint() { return pixel(_MainTex, uv); }

// Mixes in the earlier frames, so that moving objects leave a fading trail.
#pragma value _BlurAmount 0.5
#pragma texture _AccumulatedTex black
#pragma blend off

vec4 paint() { return mix(pixel(_MainTex, uv), pixel(_AccumulatedTex, uv), _BlurAmount); }

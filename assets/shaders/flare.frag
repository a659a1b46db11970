// A lamp as the eye sees it: a core, a soft disc and a thin horizontal line.
#shader "Flare"
#vertex flare.vert
#blend over
#include frame.glsl
in vec2 uv;
flat in float seen;
out vec4 result;
uniform vec4 _Color = vec4(1);
uniform float _Strength = 1;
uniform float _Core = 1;                // 0: objects behind it keep their shape

void main() {
  float r = length(uv), core = _Core * (1.0 - smoothstep(0.02, 0.16, r)), halo = pow(max(0.0, 1.0 - r), 3.0) * 0.4;
  float line = exp(-abs(uv.y) * 60.0) * pow(max(0.0, 1.0 - abs(uv.x)), 2.0) * 0.6;
  result = vec4((_Color.rgb * (halo + line + core) + core * dot(_Color.rgb, vec3(0.3))) * seen * _Strength, 0.0);
}

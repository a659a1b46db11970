// A car that is only a memory: its outline in light, with a grid that runs over it.
#shader "Kovra/CarPaintGhost"
#blend over
#include light.glsl
out vec4 result;
uniform vec4 _GhostColor = vec4(0.3, 0.7, 1, 1);
uniform sampler2D _GhostTex;
uniform vec4 _GhostTex_ST = vec4(4, 4, 0, 0);
uniform float _GhostScroll = 0.5;
uniform float _GhostSin = 1;

void main() {
  vec3 toEye = normalize(eye - place);
  float rim = 1.0 - abs(dot(toEye, normalize(facing))), wave = 0.75 + 0.25 * sin(moment * 3.0 + uv.x * 12.0 * _GhostSin);
  vec2 at = uv * _GhostTex_ST.xy + _GhostTex_ST.zw + vec2(moment * _GhostScroll, 0);
#ifdef HAS_GhostTex
  float grid = texture(_GhostTex, at).r;
#else
  vec2 line = abs(fract(at * 4.0) - 0.5);
  float grid = smoothstep(0.44, 0.5, max(line.x, line.y));
#endif
  result = vec4(_GhostColor.rgb * (rim * rim * 1.4 + grid * 0.35 + 0.08) * wave * _GhostColor.a, 0.12 * _GhostColor.a);
}

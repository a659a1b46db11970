#shader "Kovra/UI/Shine Border"
#vertex interface.vert
#blend over
#include interface.glsl
uniform float _RotationSpeed = 10;                     // turns per minute
uniform float _Seconds = 0;
uniform sampler2D _ShineTex;
void main() {
  float angle = _Seconds * _RotationSpeed * 0.104719755;
  vec2 way = vec2(sin(angle), cos(angle)), p = element - 0.5;
#ifdef HAS_ShineTex
  float light = texture(_ShineTex, vec2(dot(p, vec2(way.y, -way.x)), dot(p, way)) + 0.5).r;
#else
  float light = pow(max(dot(normalize(p + 1e-5), way), 0), 6);
#endif
  vec4 c = Tinted(Texel());
  Finish((c * 0.35 + vec4(vec3(c.a), c.a) * light * 0.65) * Visible());
}

// Streaks that run along a bar, in two layers. The strength sets how many.
#shader "Interface/Speed Lines"
#vertex interface.vert
#blend over
#include interface.glsl
uniform float _RealTime = 0, _Speed1 = 20, _Speed2 = 20, _StrengthBoost = 0;

float Chance(float n) { return fract(sin(n * 91.345) * 47453.5453); }
float Streaks(vec2 p, float rows, float speed) {
  float row = floor(p.y * rows), luck = Chance(row + rows);
  float along = fract(p.x * (0.6 + luck) - _RealTime * speed * 0.06 * (0.7 + 0.6 * luck) + luck * 7.0);
  return smoothstep(0.55, 0.95, along) * step(along, 0.97) * (1.0 - smoothstep(0.2, 0.5, abs(fract(p.y * rows) - 0.5)));
}

void main() {
  vec4 c = Tinted(Texel()) * Visible();
  float light = Streaks(element, 5.0, _Speed1) * 0.5 + Streaks(element, 9.0, _Speed2 * 1.4) * 0.5;
  Finish(vec4(c.rgb, 0) * light * (0.35 + 0.45 * _StrengthBoost));
}

// A ring on the road where an attack will hit. It closes in, glows when the target is fixed, and burns after the shot.
#shader "AttackMarker"
#blend over
#keywords STANDS
#include frame.glsl
in vec3 place, facing;
in vec2 uv;
out vec4 result;
uniform vec4 _Color = vec4(1, 0.1, 0.12, 1);
uniform float _MarkerState = 0;         // 0 searches, 1 locked on, 2 given up, 3 fired
uniform float _MarkerTime = 0;          // seconds in that state

float Ring(float r, float at, float width) { return 1.0 - smoothstep(width * 0.3, width, abs(r - at)); }

#ifdef STANDS  // the light above the road, which is visible to low cameras too
void main() {
  float aside = abs(uv.x * 2.0 - 1.0), sure = step(0.5, _MarkerState) * step(_MarkerState, 1.5) + step(2.5, _MarkerState);
  float gone = _MarkerState > 1.5 && _MarkerState < 2.5 ? 0.0 : 1.0;
  float edge = (1.0 - smoothstep(0.9, 1.0, aside)) * (0.45 + 0.55 * pow(aside, 6.0)), rise = 1.0 - uv.y;
  float pulse = mix(0.7, 0.85 + 0.15 * sin(time * 26.0), sure);
  float away = distance(place, eye) / max(Lens() / 1.1, 1.0);  // apparent distance through a long lens
  float near = smoothstep(10.0, 32.0, away);  // close players need to see the road
  float cover = edge * rise * rise * pulse * gone * near;
  result = vec4(_Color.rgb * cover * 2.2, cover * 0.9);
}
#else
void main() {
  vec2 at = uv * 2.0 - 1.0;
  float r = length(at), angle = atan(at.y, at.x), sure = step(0.5, _MarkerState);
  float closing = mix(0.62 + 0.3 * fract(-time * 1.6), 0.8, sure);
  float gaps = mix(step(0.25, fract(angle * 0.6366198 + time * 0.5)), 1.0, sure);
  float light = Ring(r, 0.92, 0.08) + Ring(r, closing, 0.05) * gaps + Ring(r, 0.22, 0.03) * sure;
  float cross = step(abs(abs(at.x) - abs(at.y)), 0.035) * step(0.3, r) * step(r, 0.62) * sure;
  float pulse = mix(1.0, 0.65 + 0.35 * sin(time * 26.0), sure);
  float gone = _MarkerState > 1.5 && _MarkerState < 2.5 ? max(0.0, 1.0 - _MarkerTime * 3.0) : 1.0;
  float cover = (light + cross + (0.22 + 0.16 * sure) * (1.0 - smoothstep(0.9, 1.0, r))) * step(r, 1.0) * gone;
  result = vec4(_Color.rgb * min(cover, 1.0) * pulse * 1.5, min(cover, 1.0));
}
#endif

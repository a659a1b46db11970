// Light that rises out of something open in slow rays, and fades at the top.
#shader "Shine"
#blend over
#include frame.glsl
in vec2 uv;
out vec4 result;
uniform vec4 _Color = vec4(1);
uniform float _Strength = 1;

void main() {
  float high = uv.y, aside = (uv.x * 2.0 - 1.0) / mix(0.6, 1.0, high);                 // it widens towards the top
  float rays = 0.45 + 0.8 * Cloud(vec2(aside * 4.0 + time * 0.25, 3.0)) * Cloud(vec2(aside * 9.0 - time * 0.4, 8.0));
  float cover = (1.0 - smoothstep(0.35, 1.0, abs(aside))) * smoothstep(0.0, 0.05, high) * (1.0 - high) * (1.0 - high) * rays;
  result = vec4(_Color.rgb * cover * _Strength, 0.0);
}

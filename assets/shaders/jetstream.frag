// Burning air that streams back from a car's nose: strands of light that are brightest at the edges.
#shader "Jetstream"
#blend over
#include frame.glsl
in vec3 place, facing;
in vec2 uv;                             // around the car, from nose to tail
out vec4 result;
uniform vec4 _Color = vec4(1, 0.36, 0.06, 1);
uniform vec4 _Strands = vec4(0.7, 0.55, 0.3, 1);        // light that the strands add
uniform float _Strength = 1;

void main() {
  float edge = 1.0 - abs(dot(normalize(eye - place), normalize(facing)));
  float round = uv.x * 6.2831853, along = uv.y * 5.0 - time * 9.0;
  float strands = 0.5 + 0.5 * sin(round * 7.0 + sin(along * 1.3 + round * 3.0) * 1.6);
  strands *= 0.55 + 0.45 * sin(along + round * 5.0 + sin(round * 11.0) * 2.0);
  float length = smoothstep(0.0, 0.1, uv.y) * (1.0 - uv.y);
  float light = (edge * edge * 1.5 + 0.12) * (0.35 + strands * strands * 2.2) * length * _Strength;
  result = vec4((_Color.rgb + _Strands.rgb * strands * edge) * light * 3.2, 0.0);
}

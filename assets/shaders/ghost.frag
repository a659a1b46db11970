// Glass with a grid on it, and a bright outline.
#shader "Ghost"
#blend over
#include light.glsl
out vec4 result;
uniform vec4 _Color = vec4(0.3, 0.7, 1, 1);

void main() {
  float rim = 1.0 - abs(dot(normalize(eye - place), normalize(facing)));
  vec2 line = abs(fract(uv * 16.0 + vec2(time, 0)) - 0.5);
  result = vec4(_Color.rgb * (rim * rim * 1.4 + 0.35 * smoothstep(0.44, 0.5, max(line.x, line.y)) + 0.08), 0.12);
}

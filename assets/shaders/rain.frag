// Streaks of rain around a camera. See rain.vert.
#shader "Rain"
#vertex rain.vert
#blend over
#include frame.glsl
in vec2 uv;                             // -1 to 1 across, 0 to 1 along the streak
flat in vec4 light;                     // colour and opacity
out vec4 result;

void main() {
  float cover = light.a * (1.0 - abs(uv.x)) * uv.y * (1.0 - uv.y) * 4.0;
  result = vec4(light.rgb * cover, cover * 0.5);
}

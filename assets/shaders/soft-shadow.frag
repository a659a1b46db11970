// A car's soft shadow as a flat surface below it, for pictures without a ground.
#shader "Soft Shadow"
#blend over
#include frame.glsl
in vec2 uv;
out vec4 result;
uniform vec4 _Color = vec4(0, 0, 0, 0.8);

void main() { result = vec4(_Color.rgb, 1.0) * (SoftBox(uv - 0.5) * _Color.a); }

// Keeps what is brighter than `least`, and spreads it along `way`.
#shader "Blur"
#vertex screen.vert
in vec2 screen;
out vec4 result;
uniform sampler2D picture;
uniform vec4 way;
uniform float least;

void main() {
  vec2 at = screen * 0.5 + 0.5;
  vec3 sum = vec3(0);
  float weights = 0.0;
  for (int i = -6; i <= 6; ++i) {
    float w = exp(-float(i * i) / 14.0);
    sum += max(min(texture(picture, at + way.xy * float(i)).rgb, vec3(6.0)) - least, 0.0) * w;
    weights += w;
  }
  result = vec4(sum / weights, 1.0);
}

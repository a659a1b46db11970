// Keeps what is brighter than `threshold`, and blurs it along `direction`.
#shader "Blur"
#vertex screen.vert
#wide
in vec2 screen;
out vec4 result;
uniform sampler2D picture;
uniform vec4 direction;                 // step to the next pixel
uniform float threshold;                // 0: the input is the result of an earlier pass, which stores square roots to fit into bytes

vec3 Bright(vec2 at) {
  vec3 light = texture(picture, at).rgb;
  return threshold > 0.0 ? max(min(light, vec3(6.0)) - threshold, 0.0) : light * light * 6.0;
}

void main() {
  // Sampled between two pixels, so that each look-up returns the mean of both.
  vec2 at = screen * 0.5 + 0.5, a = direction.xy * 1.41, b = direction.xy * 3.3, c = direction.xy * 5.2;
  vec3 sum = Bright(at) * 0.164 + (Bright(at + a) + Bright(at - a)) * 0.263 + (Bright(at + b) + Bright(at - b)) * 0.12 + (Bright(at + c) + Bright(at - c)) * 0.035;
  result = vec4(sqrt(sum / 6.0), 1.0);
}

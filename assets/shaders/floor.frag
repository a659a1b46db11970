// A polished floor. What stands on it shows through upside down, more so at a flat angle.
#shader "Polished Floor"
#blend over
#include light.glsl
out vec4 result;
uniform vec4 _Color = vec4(0.105, 0.105, 0.112, 1);
uniform float _Polish = 0.3;

void main() {
  vec3 toEye = eye - place, normal = normalize(facing);
  float far = length(toEye), flat_ = 1.0 - clamp(dot(toEye / far, normal), 0.0, 1.0);
  vec3 colour = _Color.rgb * (sunColour * max(dot(normal, sunWay), 0.0) * Lit() + ambientUp + Lights(normal, vec3(0, 1, 0), 0.0));
  float clear = (0.05 + _Polish * flat_ * flat_ * flat_ * flat_) * (1.0 - smoothstep(14.0, 30.0, far));
  result = vec4(Fog(Grade(colour), -toEye / far, far) * (1.0 - clear), 1.0 - clear);
}

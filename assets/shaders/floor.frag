// A polished floor. It shows the upside-down image of what stands on it, stronger at a flat angle.
#shader "Polished Floor"
#blend over
#include light.glsl
out vec4 result;
uniform vec4 _Color = vec4(0.105, 0.105, 0.112, 1);
uniform float _Polish = 0.3;
uniform vec4 _Middle = vec4(0);         // centre of the turntable, in world space

void main() {
  vec3 toEye = eye - place, normal = normalize(facing), ground = _Color.rgb;
  float far = length(toEye), flat_ = 1.0 - clamp(dot(toEye / far, normal), 0.0, 1.0), clear = 0.05 + _Polish * flat_ * flat_ * flat_ * flat_;
#ifdef IN_HALL
  // Sealed concrete slabs, with the ring of a turntable in the middle.
  vec2 at = place.xz - _Middle.xz, slab = abs(fract(at / 4.0 + 0.5) - 0.5) * 4.0;
  float soft = 0.008 + far * 0.0012, ring = abs(length(at) - 3.0);
  ground *= 0.34 * (0.75 + 0.35 * Cloud(at * 1.3) + 0.15 * Cloud(at * 6.0));
  ground *= 1.0 - 0.5 * (1.0 - smoothstep(0.01 - soft, 0.01 + soft, min(slab.x, slab.y))) * min(0.012 / soft, 1.0);
  ground *= 1.0 - 0.7 * (1.0 - smoothstep(0.025 - soft, 0.025 + soft, ring));
  clear += 0.03 + 0.22 * flat_ * flat_ * flat_;
#else
  clear *= 1.0 - smoothstep(14.0, 30.0, far);
#endif
  vec3 colour = ground * (sunColour * max(dot(normal, sunDirection), 0.0) * Lit() + ambientUp + Lights(normal, vec3(0, 1, 0), 0.0));
  result = vec4(Fog(Grade(colour), -toEye / far, far) * (1.0 - clear), 1.0 - clear);
}

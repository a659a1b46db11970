#include frame.glsl
layout(location = 0) in vec3 position;  // of a unit square
uniform mat4 model;                     // the z axis is the direction in which the lamp shines
out vec2 uv;
flat out float seen;

void main() {
  vec3 lamp = model[3].xyz, toEye = eye - lamp;
  float far = length(toEye);
  uv = position.xy * 2.0;
  // Distant lamps shrink less than objects do. With a long lens, their size follows the distance at which they appear.
  float closer = min(2.0 / Lens(), 1.0);
  float size = length(model[0].xyz) * (0.6 + far * closer * 0.03) * 0.5;
  seen = clamp(dot(toEye, model[2].xyz) / (far * max(length(model[2].xyz), 1e-6)) * 1.6 - 0.1, 0.0, 1.0);
  // The whole flare is either hidden or visible.
  vec4 middle = viewProjection * vec4(lamp, 1.0);
  ivec2 pixel = ivec2(clamp(middle.xy / max(middle.w, 0.01) * 0.5 + 0.5, 0.0, 0.999) * resolution);
  seen *= step(middle.w - 0.35, Metres(texelFetch(depths, pixel, 0).r)) * step(0.0, middle.w);
  gl_Position = viewProjection * vec4(lamp + (cameraRight * uv.x + cameraUp * uv.y) * size, 1.0);
  gl_Position.z = seen > 0.0 ? -gl_Position.w * 0.9999 : -2.0 * gl_Position.w;         // never clipped by other objects; not drawn if hidden
}

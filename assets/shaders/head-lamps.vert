#include frame.glsl
layout(location = 0) in vec3 position;  // of a cube around what is reached
uniform mat4 model;
out vec3 place;
flat out mat4 toBox;

// As projector.vert, but as narrow and low as the beam is where it begins: what lies beside it or below it is none of its business.
void main() {
  float far = position.y + 0.5;
  vec3 corner = vec3(position.x * (0.4 + 0.6 * far), position.y, min(position.z, 0.5 * far));
  vec4 world = model * vec4(corner, 1.0);
  place = world.xyz;
  toBox = inverse(model);
  gl_Position = view * world;
}

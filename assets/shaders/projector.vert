#include frame.glsl
layout(location = 0) in vec3 position;  // of a cube around what is reached
uniform mat4 model;
out vec3 place;
flat out mat4 toBox;

void main() {
  vec4 world = model * vec4(position, 1.0);
  place = world.xyz;
  toBox = inverse(model);
  gl_Position = view * world;
}

#include frame.glsl
layout(location = 0) in vec3 position;  // corners of a cube around the reach of the projector
uniform mat4 model;
out vec3 place;
flat out mat4 toBox;

void main() {
  vec4 world = model * vec4(position, 1.0);
  place = world.xyz;
  toBox = inverse(model);
  gl_Position = viewProjection * world;
}

#include frame.glsl
layout(location = 0) in vec3 position;  // corners of a cube around the lit area
uniform mat4 model;
out vec3 place;
flat out mat4 toBox;

// Like projector.vert, but narrow and low near the car, so that pixels outside the beam cost nothing.
void main() {
  float far = position.y + 0.5;
  vec3 corner = vec3(position.x * (0.4 + 0.6 * far), position.y, min(position.z, 0.5 * far));
  vec4 world = model * vec4(corner, 1.0);
  place = world.xyz;
  toBox = inverse(model);
  gl_Position = viewProjection * world;
}

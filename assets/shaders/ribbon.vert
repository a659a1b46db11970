#include frame.glsl
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 band;      // side from -1 to 1, length in m, strength
layout(location = 2) in vec4 colour;
out vec3 place;
out vec4 grain, tint;
void main() {
  place = position;
  grain = band;
  tint = colour;
  gl_Position = viewProjection * vec4(position, 1.0);
}

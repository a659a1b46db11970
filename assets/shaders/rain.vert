// Each streak falls along a tube around the camera, against its z axis, and starts over at the end.
#include frame.glsl
layout(location = 0) in vec3 position;  // xy: position across the tube in m; z: start along the tube, from 0 to 1
layout(location = 6) in vec2 texturePlace;
uniform mat4 model;
uniform float _Scale = 1;               // size of the tube, from 1 to 10: long and wide at speed
uniform float _Fallen = 0;              // how far the rain has fallen along the tube, from 0 to 1
uniform float _Length = 1;
uniform float _Intensity = 1;
out vec2 uv;
flat out vec4 light;

void main() {
  uv = texturePlace;
  float reach = 5.0 + _Scale * 1.1, spread = 0.7 + _Scale * 0.03;
  float along = fract(position.z - _Fallen) * 2.0 - 1.0;
  vec3 head = vec3(position.xy * spread, along * reach), way = mat3(model) * vec3(0, 0, 1);
  vec3 place = (model * vec4(head, 1.0)).xyz, toEye = eye - place;
  float far = length(toEye), wide = 0.007, least = far * 1.7 / resolution.y;  // never thinner than a pixel, only fainter
  float thin = min(1.0, wide / least);
  wide = max(wide, least);
  place += way * (uv.y * _Length * 0.24) + normalize(cross(way, toEye)) * uv.x * wide;
  vec3 near = Lamps(place);
  light = vec4(ambientUp * 1.5 + sunColour * 0.3 + near * 2.0, 0.75 * thin * _Intensity * (1.0 - smoothstep(0.7, 1.0, abs(along))) * smoothstep(0.9, 2.2, far));
  gl_Position = viewProjection * vec4(place, 1.0);
}

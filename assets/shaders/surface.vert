#include frame.glsl
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;
layout(location = 3) in vec4 light;
layout(location = 4) in vec4 detail;
layout(location = 6) in vec2 texturePlace;

uniform mat4 model;

out vec3 place, facing, tint, inShadow;
centroid out vec4 lamps;
out vec4 grain;
out vec2 uv;

void main() {
  vec4 world = model * vec4(position, 1.0);
  place = world.xyz;
  facing = mat3(model) * normal;
  tint = ToLinear(colour.rgb);
  lamps = light;
  grain = detail;
  uv = texturePlace;
  // Shadows are looked up a little off the surface, so that it doesn't shade itself.
  vec3 off = facing * ((0.09 + shadowBias.y) * inversesqrt(max(dot(facing, facing), 1e-12))) + sunDirection * shadowBias.x;
  inShadow = (shadowView * (world + vec4(off, 0.0))).xyz * 0.5 + 0.5;
#if defined(PLAIN) || defined(LEAVES)   // narrows posts, trunks and flags near the camera: see ThinNearCamera in Thinning.h
  vec3 fromAxis = mat3(model) * vec3(detail.x, 0.0, detail.y) * step(detail.w, -0.5);
  float soon = min(8.0 * length(fromAxis), 5.0);          // m; wide things such as flags start earlier
  float above = detail.w < -1.5 ? 4.0 * max(world.y - eye.y - 0.5, 0.0) : 0.0;  // drivers below a tree see all of it
  vec2 way = world.xz - fromAxis.xz - eye.xz;
  world.xyz -= fromAxis * clamp((7.0 + soon - length(vec3(way, above))) / 4.5, 0.0, 1.0);
#endif
  gl_Position = viewProjection * world;
}

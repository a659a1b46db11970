#include frame.glsl
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;
layout(location = 3) in vec4 light;
layout(location = 4) in vec4 detail;
layout(location = 6) in vec2 texturePlace;

uniform mat4 model;
uniform vec4 _FallenPosts = vec4(1e6);  // where two of them stood: x and z
uniform vec4 _FallenPostsBefore = vec4(1e6);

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
  // Looked up a little off the face, so that it doesn't shade itself.
  vec3 off = facing * ((0.09 + shadowBias.y) * inversesqrt(max(dot(facing, facing), 1e-12))) + sunWay * shadowBias.x;
  inShadow = (shadowView * (world + vec4(off, 0.0))).xyz * 0.5 + 0.5;
#if defined(PLAIN) || defined(LEAVES) || defined(GLOW)   // see ThinOut in PieceMaker.h, and MarkPost in Posts.h
  float isPost = step(detail.w, -0.5), isPole = isPost * step(-1.5, detail.w);
  vec3 fromAxis = mat3(model) * vec3(detail.x, 0.0, detail.y);
  vec2 foot = world.xz - fromAxis.xz;
  float soon = min(8.0 * length(detail.xy), 5.0);         // m earlier: a flag hides more than a lamp post
  world.xyz -= fromAxis * (isPole * clamp((7.0 + soon - distance(foot, eye.xz)) / 4.5, 0.0, 1.0));
  vec4 last = abs(_FallenPosts - foot.xyxy), before = abs(_FallenPostsBefore - foot.xyxy);
  vec4 apart = vec4(last.xz, before.xz) + vec4(last.yw, before.yw);
  world.xyz *= 1.0 - isPost * step(min(min(apart.x, apart.y), min(apart.z, apart.w)), 0.1);
#endif
  gl_Position = view * world;
}

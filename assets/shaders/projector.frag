// A soft shadow or a picture, projected onto the surfaces that face the projector.
#shader "Projector"
#vertex projector.vert
#blend over
#volume
#include frame.glsl
in vec3 place;
flat in mat4 toBox;
out vec4 result;
uniform vec4 _Color = vec4(0, 0, 0, 0.85);
uniform sampler2D _ShadowTex;
uniform sampler2D _FalloffTex;          // opacity by distance from the projector, from left to right

// Returns the vector from the surface at this pixel to the one at the next pixel, on the side where the depth differs less.
// Across an edge, it would belong to another surface, and bright dots would surround every car.
vec3 Along(ivec2 next, float solid, vec3 ray, vec3 turn) {
  ivec2 pixel = ivec2(gl_FragCoord.xy);
  float after = Metres(texelFetch(depths, pixel + next, 0).r), before = Metres(texelFetch(depths, pixel - next, 0).r);
  return abs(after - solid) < abs(before - solid) ? (ray + turn) * after - ray * solid : ray * solid - (ray - turn) * before;
}

void main() {
  float solid = Metres(texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r);
  vec3 ray = (place - eye) / Metres(gl_FragCoord.z), wall = eye + ray * solid;
  vec3 at = (toBox * vec4(wall, 1.0)).xyz, deep = vec3(toBox[0].z, toBox[1].z, toBox[2].z);
  vec3 aside = Along(ivec2(1, 0), solid, ray, dFdx(ray)), up = Along(ivec2(0, 1), solid, ray, dFdy(ray));
  float facing = abs(dot(normalize(cross(aside, up)), normalize(deep)));
#ifdef HAS_ShadowTex
  vec4 picture = texture(_ShadowTex, at.xy + 0.5);
#else
  vec4 picture = vec4(1, 1, 1, SoftBox(at.xy));
#endif
#ifdef HAS_FalloffTex
  picture.a *= texture(_FalloffTex, vec2(at.z + 0.5, 0.5)).a;
#else
  picture.a *= 1.0 - smoothstep(0.6, 1.0, at.z + 0.5);
#endif
  if (any(greaterThan(abs(at), vec3(0.5)))) discard;     // after the textures are read, since graphics cards need the neighbouring pixels to choose the mipmap level
  float cover = picture.a * _Color.a * smoothstep(0.4, 0.7, facing);
  result = vec4(picture.rgb * _Color.rgb * cover, cover);
}

// A soft shadow, or a picture, on whatever faces the projector.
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
uniform sampler2D _FalloffTex;          // by the share of the way, from left to right

void main() {
  float solid = Metres(texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r);
  vec3 wall = eye + (place - eye) * (solid / Metres(gl_FragCoord.z));
  vec3 at = (toBox * vec4(wall, 1.0)).xyz, deep = vec3(toBox[0].z, toBox[1].z, toBox[2].z);
  float facing = abs(dot(normalize(cross(dFdx(wall), dFdy(wall))), normalize(deep)));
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
  if (any(greaterThan(abs(at), vec3(0.5)))) discard;     // not before the textures are read, or cards lose which copy they need
  float cover = picture.a * _Color.a * smoothstep(0.4, 0.7, facing);
  result = vec4(picture.rgb * _Color.rgb * cover, cover);
}

// Bands along points: lines, skid marks, trails of light.
#shader "Line"
#vertex ribbon.vert
#blend over
#keywords RUBBER SHINES
#include frame.glsl
in vec3 place;
in vec4 grain, tint;
out vec4 result;
uniform vec4 _Color = vec4(1);

void main() {
  float far = Metres(gl_FragCoord.z), behind = Metres(texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r) - far;
  if (behind < -0.02 - far * 0.012) discard;
  float side = abs(grain.x), body = 1.0 - smoothstep(0.8, 1.0, side);
#ifdef SHINES
  body = pow(max(0.0, 1.0 - side), 1.5);
#endif
#ifdef RUBBER
  // Two treads, worn where the rubber skipped.
  float worn = Cloud(vec2(grain.x * 3.0, grain.y * 1.1)) * 0.5 + Cloud(vec2(grain.x * 9.0, grain.y * 0.4)) * 0.5;
  body = (1.0 - smoothstep(0.75, 1.0, side)) * (1.0 - 0.3 * (1.0 - smoothstep(0.04, 0.14, side))) * (0.72 + 0.4 * worn);
#endif
  float cover = clamp(body * grain.z * tint.a * _Color.a, 0.0, 1.0);
#ifdef SHINES
  result = vec4(tint.rgb * _Color.rgb * cover, 0.0);
#else
  result = vec4(tint.rgb * _Color.rgb * cover, cover);
#endif
}

// Combines the samples of each pixel by how bright they will look. A plain mean of the light would let a single bright sample
// win, which leaves steps along edges.
#shader "Samples"
#vertex screen.vert
layout(location = 0) out vec4 result;
#ifdef SEPARATE_LAMPS
layout(location = 1) out vec4 paint;
uniform sampler2DMS albedo;
#endif
uniform sampler2DMS picture, depths;
uniform float count, exposure;

void main() {
  ivec2 at = ivec2(gl_FragCoord.xy);
  vec4 sum = vec4(0);                     // sum of weighted colours, and of opacities
  float weight = 0.0;
  for (int i = 0; i < int(count); ++i) {
    vec4 one = texelFetch(picture, at, i);
    float dark = 1.0 / (1.0 + dot(one.rgb, vec3(2.0, 4.0, 0.7)) * exposure);      // light x looks about as bright as x / (0.15 + x)
    sum += vec4(one.rgb * dark, one.a);
    weight += one.a * dark;
  }
  float cover = sum.a / count;
  result = vec4(sum.rgb * (cover / max(weight, 1e-4)), cover);
#ifdef SEPARATE_LAMPS
  paint = texelFetch(albedo, at, 0);
#endif
  gl_FragDepth = texelFetch(depths, at, 0).r;
}

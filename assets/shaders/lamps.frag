// Adds the light of moving lamps to opaque objects near them, for software rendering. Otherwise each pixel of these objects would
// loop over all lamps.
#shader "Lamps"
#vertex projector.vert
#blend add
#volume
#wide
#keywords WET
#include frame.glsl
#include lamp.glsl
in vec3 place;
out vec4 result;
uniform sampler2D albedo;               // colours before lighting; alpha: how strongly a road reflects
uniform float first, last;              // lamps in this box

void main() {
  ivec2 pixel = ivec2(gl_FragCoord.xy);
  vec3 at = eye + (place - eye) * (Metres(texelFetch(depths, pixel, 0).r) / Metres(gl_FragCoord.z)), way = at - eye;
  vec3 normal = normalize(cross(dFdx(at), dFdy(at)));
  // At an edge, where a neighbour lies far behind, the normal would be arbitrary.
  normal = abs(dot(normal, way)) < 0.02 * length(way) ? -normalize(way) : dot(normal, way) > 0.0 ? -normal : normal;
  vec4 paint = texelFetch(albedo, pixel, 0);
  vec3 sum = vec3(0), mirror = reflect(normalize(way), normal);
  for (int i = int(first); i < int(last); ++i) sum += LampLight(i, at, normal, mirror, paint.a);
  float thick = max(length(way) - fogStart, 0.0) * fogDensity;
  result = vec4(paint.rgb * sum * (1.0 - (1.0 - exp(-thick * sqrt(sqrt(thick)))) * maxFog), 0.0);
}

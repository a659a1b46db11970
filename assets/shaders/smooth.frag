// Steps along edges are mixed with the pixels beyond, where no samples did it.
#shader "Smooth"
#vertex screen.vert
in vec2 screen;
out vec4 result;
uniform sampler2D picture;

float Bright(vec4 shown) { return dot(shown.rgb, vec3(0.3, 0.59, 0.11)); }

void main() {
  vec2 size = vec2(textureSize(picture, 0)), at = (screen * 0.5 + 0.5) * size;
  // Two neighbours are in the same block of four, which derivatives know.
  ivec2 p = ivec2(at), side = (ivec2(gl_FragCoord.xy) & 1) * 2 - 1, last = ivec2(size) - 1;
  vec4 here = texelFetch(picture, p, 0);
  float m = Bright(here);
  vec2 within = m - vec2(dFdx(m), dFdy(m)) * vec2(side), beyond;
  beyond.x = Bright(texelFetch(picture, ivec2(clamp(p.x + side.x, 0, last.x), p.y), 0));
  beyond.y = Bright(texelFetch(picture, ivec2(p.x, clamp(p.y + side.y, 0, last.y)), 0));
  vec2 low = min(beyond, within), high = max(beyond, within), rise = (beyond - within) * vec2(side);
  float least = min(m, min(low.x, low.y)), most = max(m, max(high.x, high.y));

  // Looked up along the edge, near by and further off. Only a loop saves work without a card; its first round is always run.
  vec2 way = vec2(-rise.y, rise.x), steep = abs(way);
  way = clamp(way / (min(steep.x, steep.y) + max((beyond.x + beyond.y + within.x + within.y) * 0.03, 0.008)), -8.0, 8.0) / size;
  at /= size;
  int rounds = most - least > 0.06 * most + 0.02 ? 4 : 1, i = 0;
  vec4 near = vec4(0), all = vec4(0);
  float share = 0.1667;
  do {
    all += texture(picture, at + way * share);
    if (i == 1) near = all * 0.5;
    share = i == 1 ? 0.5 : -share;
  } while (++i < rounds);
  all *= 0.25;
  float seen = Bright(all);
  result = rounds == 1 ? here : seen < least || seen > most ? near : all;
}

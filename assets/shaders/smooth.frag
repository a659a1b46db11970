// Smooths edges where there is no multisampling, by mixing the pixels along a step: the longer the step, the gentler the slope.
#shader "Smooth"
#vertex screen.vert
#keywords MARKS
in vec2 screen;
out vec4 result;
uniform sampler2D picture;

float Bright(vec4 shown) { return dot(shown.rgb, vec3(0.3, 0.59, 0.11)); }
vec4 Between(vec2 at) { return textureLod(picture, at / vec2(textureSize(picture, 0)), 0.0); }  // at: position in pixels

void main() {
  vec2 size = vec2(textureSize(picture, 0)), at = (screen * 0.5 + 0.5) * size;
  // Derivatives give two neighbours, which are in the same block of four.
  ivec2 p = ivec2(at), side = (ivec2(gl_FragCoord.xy) & 1) * 2 - 1, last = ivec2(size) - 1;
  result = texelFetch(picture, p, 0);
  float m = Bright(result);
  vec2 within = m - vec2(dFdx(m), dFdy(m)) * vec2(side), beyond;
  beyond.x = Bright(texelFetch(picture, ivec2(clamp(p.x + side.x, 0, last.x), p.y), 0));
  beyond.y = Bright(texelFetch(picture, ivec2(p.x, clamp(p.y + side.y, 0, last.y)), 0));
  vec2 far = abs(beyond - m), near = abs(within - m), steep = max(far, near);
  bool isStep = max(steep.x, steep.y) > 0.08 * m + 0.04;

#ifdef MARKS
  gl_FragDepth = isStep ? 1.0 : 0.0;    // the second pass skips all other pixels
#else
  bool lies = steep.y >= steep.x, isBeyond = lies ? far.y >= near.y : far.x >= near.x;
  float other = lies ? (isBeyond ? beyond.y : within.y) : (isBeyond ? beyond.x : within.x);
  vec2 across = (lies ? vec2(0, side.y) : vec2(side.x, 0)) * (isBeyond ? 1.0 : -1.0), along = lies ? vec2(1, 0) : vec2(0, 1);
  // Finds the ends of the border between the two rows of pixels, on both sides.
  vec2 from = at + across * 0.5;
  float border = (m + other) * 0.5, least = abs(other - m) * 0.25;
  vec4 off = vec4(Bright(Between(from + along * 1.5)), Bright(Between(from - along * 1.5)), Bright(Between(from + along * 4.0)),
      Bright(Between(from - along * 4.0))) - border;
  bvec4 ends = greaterThan(abs(off), vec4(least));
  float ahead = ends.x ? 1.0 : ends.z ? 3.0 : 6.0, back = ends.y ? 1.0 : ends.w ? 3.0 : 6.0;
  float end = ahead < back ? (ends.x ? off.x : off.z) : (ends.y ? off.y : off.w);
  // This row fades into the other one towards the end where that one takes over.
  float share = (end < 0.0) != (m < border) ? 0.5 - min(ahead, back) / (ahead + back) : 0.0;
  float alone = min(abs(within.x + within.y + beyond.x + beyond.y - 4.0 * m) * 0.25 / max(max(steep.x, steep.y), 0.01), 1.0);  // single dots and thin lines
  if (isStep) result = Between(at + across * max(share, alone * alone * 0.4));
#endif
}

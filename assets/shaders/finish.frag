// Turns light into the displayed picture: halo, exposure, tone mapping, colour scheme.
#shader "Finish"
#vertex finish.vert
#wide
#keywords RUSH CUTOUT
#include frame.glsl
in vec2 screen;
out vec4 result;
uniform sampler2D picture, halo;

flat in vec3 ownShare, greyShare, lift; // of the colour scheme: see finish.vert
flat in vec3 edge;                      // how much darker the picture gets towards its corners; more in a boost, and less in blue
flat in float exposure, rush, streaks;  // rush: from 0 to 1.35 at full speed; streaks: brightness of the speed lines

// The direction as a share of a full turn, from 0 to 1. In software, the built-in atan takes three times as long.
float Turn(vec2 way) {
  vec2 a = abs(way);
  float t = (a.x - a.y) / (a.x + a.y + 1e-6), t2 = t * t, turn = 0.125 - t * (0.158416 + t2 * (0.012529 * t2 - 0.045945));
  turn = way.x < 0.0 ? 0.5 - turn : turn;
  return 0.5 + (way.y < 0.0 ? -turn : turn);
}

// Thin bright lines that run outwards. They leave the middle free, less of it at higher speed.
float Streaks(vec2 p) {
  float angle = Turn(p), far = length(p), sum = 0.0;
  for (int layer = 0; layer < 2; ++layer) {
    float lanes = angle * (70.0 + 50.0 * float(layer)), lane = floor(lanes), seed = Hash(vec2(lane + 300.0 * float(layer), 7.0));
    float across = abs(lanes - lane - 0.5) * far * 2.0, runs = seed * 9.0 + time * (2.5 + seed), run = fract(runs);
    float behind = far * 1.75 - run * 2.2, inner = 0.76 - 0.14 * rush + 0.3 * fract(seed * 31.0);
    float line = (1.0 - smoothstep(0.05, 0.22, across)) * smoothstep(0.0, 0.55, behind) * smoothstep(0.0, 0.5, far - inner);
    sum += line * step(0.62, fract(seed * 77.0 + (runs - run) * 0.37));
  }
  return sum;
}

// The lowest quality has the largest pixels, and no time to smooth edges properly: each pixel takes a share of its neighbours.
// Derivatives give two of them, which are in the same block of four; the third lies beyond the corner of the block.
vec3 Softened(vec3 own, ivec2 p) {
  ivec2 side = (ivec2(gl_FragCoord.xy) & 1) * 2 - 1;
  vec3 beyond = texelFetch(picture, clamp(p + side, ivec2(0), ivec2(resolution) - 1), 0).rgb;
  return own + 0.13 * (beyond - own - dFdx(own) * float(side.x) - dFdy(own) * float(side.y));
}

void main() {
  vec2 at = screen * 0.5 + 0.5;
  ivec2 p = ivec2(at * resolution);
  vec4 light = texelFetch(picture, p, 0);
  vec3 c = light.rgb;
#ifdef NO_HALO
#ifndef CUTOUT                          // already smooth
#ifndef IN_HALL                         // smoothed by smooth.frag
  c = Softened(c, p);
#endif
#endif
#endif
#ifdef RUSH
  vec2 from = screen - vec2(0.0, 0.05);
#ifndef NO_BLUR
  float pull = rush * 0.09 * smoothstep(0.45, 1.3, length(from * vec2(1.0, 0.9)));
  // One look-up for every 4 pixels of the blur, up to 9. In software, only a loop saves work; its first round always runs.
  vec2 way = from * -0.5 * pull;
  // Each pixel starts at another point, and at another one in the next frame. Otherwise a thin post would be seen nine times.
  int rounds = int(min(length(way * resolution) / 4.0, 8.0)) + 1, i = 0;
  float begin = fract(52.98292 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))) + time * 37.1);
  do c += min(textureLod(picture, at + way * ((float(++i) - begin) / float(rounds)), 0.0).rgb, vec3(1.4));     // limited, since a lamp would leave dots
  while (i < rounds);
  c /= float(rounds + 1);
  // Neighbours start at different points, so the mean of two has twice the look-ups and less of a pattern.
  vec2 run = way * resolution, side = vec2(ivec2(gl_FragCoord.xy) & 1) * 2.0 - 1.0;
  float far = dot(run, run);
  vec2 share = run * run * (0.5 * smoothstep(4.0, 64.0, far) / max(far, 1.0)) * side;
  c -= dFdx(c) * share.x;
  c -= dFdy(c) * share.y;
#endif
  c += vec3(0.75, 0.88, 1.0) * Streaks(from * vec2(1.0, 0.8)) * streaks;
#endif
#ifndef NO_HALO
  vec3 shine = texture(halo, at).rgb;   // see blur.frag
  c += shine * shine * (6.0 * 0.55);
#endif
  c *= exposure * (1.0 - edge * dot(screen, screen));
#ifdef CUTOUT
  // The colours of partly covered pixels are multiplied by their opacity.
  float cover = light.a > 0.004 ? light.a : 1.0;
  c /= cover;
#endif
  // Tone mapping, c * (2.51 * c + 0.03) / (c * (2.43 * c + 0.59) + 0.14), followed by the power of 1 / 2.2. This approximates
  // both, with an error of at most 2 of 255 steps and a third of the roots and divisions.
  vec3 root = sqrt(max(c, 0.0));
  c = clamp((root * (root * 6.58 - 0.165) - 0.0059) / (root * (root * 6.537 - 0.439) + 1.0), 0.0, 1.0);
  c = clamp(c * ownShare + greyShare * dot(c, vec3(0.3, 0.59, 0.11)) + lift, 0.0, 1.0);
#ifdef CUTOUT
  result = vec4(c * cover, light.a);
#else
  result = vec4(c, 1.0);
#endif
}

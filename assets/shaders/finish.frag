// From light to what is shown: halo, exposure, film, and the last tones of the scheme.
#shader "Finish"
#vertex finish.vert
#wide
#keywords RUSH CUTOUT
#include frame.glsl
in vec2 screen;
out vec4 result;
uniform sampler2D picture, halo;

uniform float _OLZblur;                 // up to 25 at full speed
flat in vec3 ownShare, greyShare, lift; // of the scheme: see finish.vert
flat in float exposure;

// Thin bright lines that run outwards, and leave the middle to the driver.
float Streaks(vec2 p) {
  float angle = atan(p.y, p.x) / 6.2832 + 0.5, far = length(p), sum = 0.0;
  for (int layer = 0; layer < 2; ++layer) {
    float lanes = 70.0 + 50.0 * float(layer), lane = floor(angle * lanes), seed = Hash(vec2(lane + 300.0 * float(layer), 7.0));
    float across = abs(fract(angle * lanes) - 0.5) * far * 2.0, run = fract(seed * 9.0 + moment * (2.5 + seed));
    float head = run * 2.2, tail = head - far * 0.75 - 0.15, inner = 0.62 + 0.3 * fract(seed * 31.0);
    float line = (1.0 - smoothstep(0.05, 0.22, across)) * smoothstep(tail - 0.35, tail + 0.2, far - 0.5) * smoothstep(inner, inner + 0.5, far);
    sum += line * step(0.62, fract(seed * 77.0 + floor(seed * 9.0 + moment * (2.5 + seed)) * 0.37));
  }
  return sum;
}

void main() {
  vec2 at = screen * 0.5 + 0.5;
  vec4 light = texelFetch(picture, ivec2(at * pixels), 0);
  vec3 c = light.rgb;
#ifdef RUSH
  float rush = smoothstep(0.5, 1.0, _OLZblur / 25.0);
  vec2 from = screen - vec2(0.0, 0.05);
#ifndef NO_BLUR
  float pull = rush * 0.09 * smoothstep(0.45, 1.3, length(from * vec2(1.0, 0.9)));
  // One look-up for every 4 pixels of its way, up to 9. Only a loop saves work without a card; its first round is always run.
  vec2 way = from * -0.5 * pull;
  // Each pixel begins elsewhere on its way, and elsewhere again in the next picture: or a thin post would be seen nine times.
  int rounds = int(min(length(way * pixels) / 4.0, 8.0)) + 1, i = 0;
  float begin = fract(52.98292 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))) + moment * 37.1);
  do c += min(textureLod(picture, at + way * ((float(++i) - begin) / float(rounds)), 0.0).rgb, vec3(1.4));     // a lamp would leave dots
  while (i < rounds);
  c /= float(rounds + 1);
#endif
  c += vec3(0.75, 0.88, 1.0) * Streaks(from * vec2(1.0, 0.8)) * rush * 0.35 / exposure;
#endif
#ifndef NO_HALO
  vec3 shine = texture(halo, at).rgb;   // see blur.frag
  c += shine * shine * (6.0 * 0.55);
#endif
  c *= exposure * (1.0 - 0.08 * dot(screen, screen));
#ifdef CUTOUT
  // The colours of what is partly there were multiplied by its cover.
  float cover = light.a > 0.004 ? light.a : 1.0;
  c /= cover;
#endif
  c = c * (2.51 * c + 0.03) / (c * (2.43 * c + 0.59) + 0.14);
  // As shown: the power of 1 / 2.2, from roots.
  vec3 half_ = sqrt(clamp(c, 0.0, 1.0)), quarter = sqrt(half_);
  c = 0.585122 * half_ + 0.783140 * quarter - 0.368263 * sqrt(quarter);
  c = clamp(c * ownShare + greyShare * dot(c, vec3(0.3, 0.59, 0.11)) + lift, 0.0, 1.0);
#ifdef CUTOUT
  result = vec4(c * cover, light.a);
#else
  result = vec4(c, 1.0);
#endif
}

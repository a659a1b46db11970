// A car's paint: two colours, a decal, and the tones that the colour scheme gives cars.
#shader "Kovra/CarPaintHigh", "Kovra/CarPaintHigh_UI", "Kovra/CarPaintLow", "Kovra/VF_Shadows_CarPaint", "Kovra/CarPaintGhost"
#include light.glsl
#include car.glsl
layout(location = 0) out vec4 result;
#ifdef SEPARATE_LAMPS
layout(location = 1) out vec4 paint;    // see lamps.frag
#endif
uniform vec4 _MainColor = vec4(1);
uniform vec4 _SpecColor = vec4(1);      // colour at a glancing angle
uniform float _Flop = 0.5;              // how early it appears
uniform sampler2D _MainTex;             // a pattern that darkens the paint: carbon, camouflage
uniform vec4 _MainTex_ST = vec4(1, 1, 0, 0);
uniform sampler2D _DecalMap;
uniform vec4 _DecalMap_ST = vec4(1, 1, 0, 0);
uniform float _DecalPower;              // above 1, the edges of the decal are sharper
uniform float _DecalChannel;            // 1: both flanks show the same part of the picture; 0, 2: one sheet from sill to sill, over the roof
uniform float _Reflection = 1;
uniform float _InvincibleGlow;
uniform vec4 _GlobalCarDiffuseMultiplier = vec4(1);
uniform float _GlobalCarDiffuseBoost;
uniform float _GlobalCarReflectionMultiplier = 1;
uniform float _CarLightMapPower = 0.5;  // share of the lamps along the road
uniform vec4 _GhostColor;               // colour of the lines that run over the car of a recorded driver
uniform sampler2D _GhostTex;
uniform vec4 _GhostTex_ST = vec4(25, 25, 0, 0);
uniform float _GhostScroll = 2;
uniform float _GhostSin = 5;            // frequency of the light wave along the car

void main() {
  vec3 toEye = eye - place, normal = normalize(facing);
  float far = length(toEye), sky = lamps.a, rim = 1.0 - abs(dot(toEye / far, normal));
  // Seams between panels are dark. Where a seam is thinner than a pixel, it would be a row of dots. So it fades, and without
  // multisampling it also gets the gloss of the paint.
  const float seam = 0.013;             // metres
  const vec3 painted = vec3(1, 0.7, 0.3);
  // Panels with a colour of their own have a clear coat, unlike seams.
  float own = step(0.01, grain.x) * step(tint.g, 0.99);
  float drawn = max(own, min(seam / max(length(fwidth(place)), 1e-4), 1.0));
  vec3 shade = mix(vec3(1), tint, drawn * drawn), finish = mix(painted, grain.xyz, samples > 1.0 ? 1.0 : drawn * drawn);
  finish.x *= _Reflection * _GlobalCarReflectionMultiplier;
  vec3 way = -toEye / far, base = shade * mix(_MainColor.rgb, _SpecColor.rgb, min(rim * rim * _Flop, 1.0));
#ifdef HAS_MainTex
  base *= ToLinear(texture(_MainTex, uv.yx * _MainTex_ST.xy + _MainTex_ST.zw).rgb);
#endif
  base = mix(base, tint, own);
  shade = mix(shade, vec3(1), own);
#ifdef HAS_DecalMap
  // uv.x: from nose to tail; uv.y: from the middle of the car to its right, where the flank begins at 0.155. See DecalMapping.h.
  // DecalPainting.cpp paints for the positions of middle line and shoulders that follow from this.
  float aside = abs(uv.y), across = _DecalChannel != 1.0 ? 0.5 - uv.y : aside < 0.1525 ? 0.75 + uv.y : 0.665 - aside;
  vec4 decal = texture(_DecalMap, vec2(across, uv.x) * _DecalMap_ST.xy + _DecalMap_ST.zw);
  base = mix(base, ToLinear(decal.rgb) * shade, clamp((decal.a - 0.5) * _DecalPower + 0.5, 0.0, 1.0));
#endif
  base = max(base, mix(0.034, 0.008, own) * shade);  // never fully black, so that black cars keep a visible shape
  base *= _GlobalCarDiffuseMultiplier.rgb * (1.0 + _GlobalCarDiffuseBoost);
  // Lamps along the road hang above it: roofs are bright, flanks in half light.
  float above = normal.y * 0.5 + 0.5;
  vec3 near = (lamps.rgb * 4.0 * _CarLightMapPower + _NearLight.rgb) * mix(0.25, 1.0, above * above) + Lights(normal, vec3(0, 1, 0), 0.0);
  vec3 colour = CarColour(base, normal, way, near, Lit() * smoothstep(0.0, 0.6, sky), sky, finish);
  float glow = _InvincibleGlow;
#ifdef HAS_GhostTex
  // Only where a light glides over the lines, from nose to tail.
  float wave = smoothstep(0.3, 1.0, sin(uv.x * _GhostSin - time * _GhostScroll));
  float line = texture(_GhostTex, uv * _GhostTex_ST.xy + _GhostTex_ST.zw - vec2(time * _GhostScroll, 0)).r;
  colour = mix(colour, _GhostColor.rgb, 0.3 * line * wave);
  glow += 0.08 + 0.14 * wave;
#endif
  colour += vec3(0.5, 0.8, 1.2) * glow * (0.2 + rim * rim * 2.0);
  result = vec4(Fog(Grade(colour), way, far), 1.0);
#ifdef SEPARATE_LAMPS
  paint = vec4(base * (1.0 + 0.5 * finish.y), 0.0);
#endif
}

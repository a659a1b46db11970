// How sun, shade, lamps and air fall on a solid face.
#include frame.glsl
#include lamp.glsl
in vec3 place, facing, tint, inShadow;
centroid in vec4 lamps;                 // or edges would sparkle: long faces have light far beyond them
in vec4 grain;
in vec2 uv;

uniform vec4 _NearLight;                // of the lamps that cars are passing

// Of the thing that is drawn: how many of the moving lights may reach it; how dark shadows are on it.
uniform float lampsHere, shadowsHere;

// Share of the sun that comes through.
float Lit() {
#ifdef HARD_SHADOWS
#if defined(FACADE) || defined(SHOP)
  float lit = 1.0;                      // only cars throw shadows then, and these stay on the street
#else
  float lit = texture(shadowMap, inShadow);
#endif
#else
  vec3 off = vec3(vec2(0.7, 0.45) / float(textureSize(shadowMap, 0).x), 0.0);
  float lit = (texture(shadowMap, inShadow - off) + texture(shadowMap, inShadow + off)) * 0.5;
#ifndef NO_LAMPS                        // with a card: no steps along its edge
  vec3 aside = vec3(-off.y, off.x, 0.0) * 1.8;
  lit = lit * 0.5 + (texture(shadowMap, inShadow - aside) + texture(shadowMap, inShadow + aside)) * 0.25;
#endif
#endif
  vec2 rim = abs(inShadow.xy - 0.5) * 2.0;
  float inside = 1.0 - smoothstep(0.85, 0.99, max(rim.x, rim.y));
  return 1.0 - (1.0 - lit) * inside * shadowsHere;
}

// Moving lights
vec3 Lights(vec3 normal, vec3 mirror, float polish) {
  vec3 sum = vec3(0);
#ifndef NO_LAMPS
  for (int i = 0; i < int(lampsHere); ++i) sum += LampLight(i, place, normal, mirror, polish);
#endif
  return sum;
}

// Dark and bright colours are drawn towards the tones of the scheme.
vec3 Grade(vec3 colour) {
  float luma = dot(colour, vec3(0.3, 0.59, 0.11));
  float dark = darkTone.a * (1.0 - smoothstep(0.0, 1.0, luma * toneRims.x)), bright = brightTone.a * smoothstep(0.0, 1.0, luma - toneRims.y);
  return mix(mix(colour, darkTone.rgb, dark), brightTone.rgb * luma, bright);
}

// Air thickens with distance and settles low, round the player's car, however high the camera is. What is very bright pierces it.
vec3 Fog(vec3 colour, vec3 way, float far) {
  float depth = max(far - fogStart, 0.0) * fogThickness * mix(1.0, 0.55, smoothstep(0.0, 60.0, place.y - fogFloor));
  // 1 - exp(-pow(depth, 1.25)), within a hundredth
  float fog = (1.0 - 1.0 / (1.0 + depth * (0.5825 + depth * (0.7423 + depth * (0.0741 + depth * 0.33))))) * fogMost;
#ifdef GLOW
  fog *= 0.6;
#else
  fog *= 1.0 - 0.4 * smoothstep(fogLumaGate, fogLumaGate + 2.0, dot(colour, vec3(0.3, 0.59, 0.11)));
#endif
  float up = max(way.y, 0.0) * 0.5 + 0.005;
  return mix(colour, Air(vec3(way.x, up, way.z) * inversesqrt(1.0 - way.y * way.y + up * up)), fog);
}

// How sun, shadows, lamps and air affect opaque surfaces.
#include frame.glsl
#include lamp.glsl
in vec3 place, facing, tint, inShadow;
centroid in vec4 lamps;                 // centroid, because long faces extrapolate to strong light beyond their edges, which would sparkle
in vec4 grain;
in vec2 uv;

uniform vec4 _NearLight;                // light from the lamps that cars are passing

// For the current object: how many moving lamps can reach it, and how dark shadows on it are.
uniform float lampsHere, shadowsHere;

// Returns the share of sunlight, from 0 (in shadow) to 1.
float Lit() {
#ifdef HARD_SHADOWS
#if defined(FACADE) || defined(SHOP)
  float lit = 1.0;                      // only cars cast shadows at this quality, and these stay on the street
#else
  float lit = texture(shadowMap, inShadow);
#endif
#else
  vec3 off = vec3(vec2(0.7, 0.45) / float(textureSize(shadowMap, 0).x), 0.0);
  float lit = (texture(shadowMap, inShadow - off) + texture(shadowMap, inShadow + off)) * 0.5;
#ifndef NO_LAMPS                        // with a graphics card: no steps along the edge of a shadow
  vec3 aside = vec3(-off.y, off.x, 0.0) * 1.8;
  lit = lit * 0.5 + (texture(shadowMap, inShadow - aside) + texture(shadowMap, inShadow + aside)) * 0.25;
#endif
#endif
  vec2 rim = abs(inShadow.xy - 0.5) * 2.0;
  float inside = 1.0 - smoothstep(0.85, 0.99, max(rim.x, rim.y));
  return 1.0 - (1.0 - lit) * inside * shadowsHere;
}

// Light of all moving lamps.
vec3 Lights(vec3 normal, vec3 mirror, float polish) {
  vec3 sum = vec3(0);
#ifndef NO_LAMPS
  for (int i = 0; i < int(lampsHere); ++i) sum += LampLight(i, place, normal, mirror, polish);
#endif
  return sum;
}

// Shifts dark and bright colours to the tones of the colour scheme.
vec3 Grade(vec3 colour) {
  float luma = dot(colour, vec3(0.3, 0.59, 0.11));
  float dark = darkTone.a * (1.0 - smoothstep(0.0, 1.0, luma * toneLimits.x)), bright = brightTone.a * smoothstep(0.0, 1.0, luma - toneLimits.y);
  return mix(mix(colour, darkTone.rgb, dark), brightTone.rgb * luma, bright);
}

// Fog thickens with the distance and settles near the height of the player's car, however high the camera is. Very bright colours
// pierce it.
vec3 Fog(vec3 colour, vec3 way, float far) {
  float depth = max(far - fogStart, 0.0) * fogDensity * mix(1.0, 0.55, smoothstep(0.0, 60.0, place.y - fogFloor));
  // 1 - exp(-pow(depth, 1.25)), with an error below 0.01
  float fog = (1.0 - 1.0 / (1.0 + depth * (0.5825 + depth * (0.7423 + depth * (0.0741 + depth * 0.33))))) * maxFog;
#ifdef GLOW
  fog *= 0.6;
#else
  fog *= 1.0 - 0.4 * smoothstep(fogLumaGate, fogLumaGate + 2.0, dot(colour, vec3(0.3, 0.59, 0.11)));
#endif
  float up = max(way.y, 0.0) * 0.5 + 0.005;
  return mix(colour, Air(vec3(way.x, up, way.z) * inversesqrt(1.0 - way.y * way.y + up * up)), fog);
}

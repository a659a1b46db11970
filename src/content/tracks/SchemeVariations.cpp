// Variations of light and clouds between days at the same hour and in the same weather. The numbers of lights and clouds have no
// common factor, so every light occurs with all clouds.
#include "content/tracks/Scheme.h"

namespace content {
namespace {

// A variation of the light, which changes the usual values of a colour scheme. The sun is never so close to the road's end that the
// player always drives into it, nor so far aside that walls shade the road.
struct LightVariation {
  float yaw;  // direction of the sun in degrees; 0 is straight ahead

  // Factors on the usual values
  float elevation;               // of the sun
  Vector3 sun, skyHigh, skyLow;  // colours
  float sunHaze;                 // glow round the sun
  float fog;                     // density
  float shade;                   // light in the shade
};
constexpr LightVariation lights[] = {
    // Clear and cool
    {.yaw = 148,
        .elevation = 1.5f,
        .sun = {1, 1.04f, 1.1f},
        .skyHigh = {.7f, .85f, 1.1f},
        .skyLow = {.72f, .9f, 1.2f},
        .sunHaze = .8f,
        .fog = .6f,
        .shade = 1.2f},
    // Rosy
    {.yaw = -28,
        .elevation = 1.5f,
        .sun = {1.04f, .86f, .92f},
        .skyHigh = {1.12f, .88f, 1.1f},
        .skyLow = {1.05f, .82f, .98f},
        .sunHaze = 1,
        .fog = 1,
        .shade = 1.4f},
    // Pale
    {.yaw = -146,
        .elevation = 1.7f,
        .sun = {.95f, 1.02f, 1.15f},
        .skyHigh = {1.5f, 1.35f, 1.15f},
        .skyLow = {.95f, 1.1f, 1.25f},
        .sunHaze = .6f,
        .fog = 1.4f,
        .shade = 1},
    // Amber
    {.yaw = 42,
        .elevation = 1,
        .sun = {1.08f, .9f, .7f},
        .skyHigh = {1.4f, 1.05f, .75f},
        .skyLow = {1.1f, .9f, .65f},
        .sunHaze = 1.2f,
        .fog = 1.6f,
        .shade = 1},
};
constexpr size_t lightCount = std::size(lights) + 1;  // includes the usual light, which comes first

struct CloudVariation {
  float cover;     // factor on the cloud cover
  float rotation;  // degrees; 0 is across the road
  Vector2 size;    // factors on the clouds' size: along them, and across
  // Thresholds of the clouds' noise: at their rim, and at full thickness
  float rim, full;
};
constexpr CloudVariation clouds[] = {
    {.cover = 1, .rotation = 0, .size = {1, 1}, .rim = .46f, .full = .78f},            // streaks
    {.cover = .25f, .rotation = 25, .size = {1.6f, 1}, .rim = .5f, .full = .9f},       // hardly any clouds
    {.cover = 1.5f, .rotation = 0, .size = {.42f, 1.2f}, .rim = .5f, .full = .64f},    // heaps
    {.cover = 1.2f, .rotation = 90, .size = {1.3f, 1.2f}, .rim = .44f, .full = .74f},  // streaks along the road
    {.cover = 1.3f, .rotation = 35, .size = {.2f, .55f}, .rim = .46f, .full = .7f},    // many small clouds
    {.cover = 1.4f, .rotation = 0, .size = {1.5f, 2.4f}, .rim = .2f, .full = .72f},    // a veil
};
static_assert(lightCount * std::size(clouds) == daysThatDiffer);

// strength: 0 to 1
void TintAir(const LightVariation& light, float strength, Scheme& scheme) {
  const auto tint = [&](Vector3& color, Vector3 factor) { color *= Lerp(Vector3One, factor, strength); };
  const float hazeFactor = scheme.IsOvercast() ? 2.2f : 1;
  tint(scheme.sunColor, light.sun);
  tint(scheme.sunHaze, light.sun * light.sunHaze * hazeFactor);
  tint(scheme.skyHigh, light.skyHigh);
  // The sky overhead stays cooler than the light below it, or the whole picture would turn brown.
  scheme.skyHigh.b = std::max(scheme.skyHigh.b, scheme.skyHigh.r * 1.3f);
  tint(scheme.skyLow, light.skyLow);
  tint(scheme.ambientUp, Lerp(Vector3One, light.skyHigh, .3f) * light.shade);
}

void ApplyLight(int day, Scheme& scheme) {
  const size_t number = size_t(day) % lightCount;
  if (number == 0) return;  // the usual light
  const LightVariation& light = lights[number - 1];
  if (scheme.IsOvercast()) {  // clouds hide the sun, so its direction stays
    TintAir(light, /*strength=*/1, scheme);
    scheme.fogDensity *= std::min(light.fog, 1.f);  // only less fog, since overcast skies have enough
    return;
  }

  constexpr float maxElevation = 60;          // degrees
  constexpr float lowSun = 20, highSun = 36;  // degrees of elevation between which tints get weaker
  constexpr float minStrength = .4f;
  const float elevation = std::asin(scheme.sunDirection.y) * Rad2Deg;
  scheme.sunDirection = Euler(-std::min(elevation * light.elevation, maxElevation), light.yaw, 0) * Vector3Forward;
  TintAir(light, Lerp(1.f, minStrength, InverseLerp(lowSun, highSun, elevation)), scheme);
  scheme.fogDensity *= light.fog;
}

void ApplyClouds(int day, Scheme& scheme) {
  const CloudVariation& variation = clouds[size_t(day) % std::size(clouds)];
  scheme.clouds = std::min(scheme.clouds * variation.cover, 1.f);

  const float turn = variation.rotation * Deg2Rad;
  const Vector2 along(std::cos(turn), std::sin(turn)), across(-along.y, along.x);
  scheme.cloudTransform = Vector4(along / variation.size.x, across / variation.size.y);

  const Vector2 noiseOffset(float(day) * 1.7f, float(day) * .9f);  // another part of the noise each day
  scheme.cloudThresholds = {variation.rim, variation.full, noiseOffset.x, noiseOffset.y};
}

}  // namespace

Scheme OnDay(Scheme scheme, int day) {
  ApplyLight(day, scheme);
  ApplyClouds(day, scheme);
  return scheme;
}

}  // namespace content

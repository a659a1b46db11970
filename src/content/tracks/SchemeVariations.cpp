// Variations of light and clouds between days at the same hour and in the same weather. The numbers of lights and clouds have no
// common factor, so every light occurs with all clouds.
#include "content/tracks/Scheme.h"

namespace content {
namespace {

// A variation of the light, which changes the usual values of a colour scheme. The sun is never so close to the road's end that the
// player always drives into it, nor so far aside that walls shade the road.
struct LightVariation {
  float yaw;           // direction of the sun in degrees; 0 is straight ahead
  float heightFactor;  // factor on the sun's height in the sky
  // Factors on the colours of the sun and the sky, the glow round the sun, the density of the fog, and the light in the shade
  Vector3 sun, skyHigh, skyLow;
  float sunHaze, fog, shade;
};
constexpr LightVariation lights[] = {
    {.yaw = 148,  // clear and cool
        .heightFactor = 1.5f,
        .sun = {1, 1.04f, 1.1f},
        .skyHigh = {.7f, .85f, 1.1f},
        .skyLow = {.72f, .9f, 1.2f},
        .sunHaze = .8f,
        .fog = .6f,
        .shade = 1.2f},
    {.yaw = -28,  // rosy
        .heightFactor = 1.5f,
        .sun = {1.04f, .86f, .92f},
        .skyHigh = {1.12f, .88f, 1.1f},
        .skyLow = {1.05f, .82f, .98f},
        .sunHaze = 1,
        .fog = 1,
        .shade = 1.4f},
    {.yaw = -146,  // pale
        .heightFactor = 1.7f,
        .sun = {.95f, 1.02f, 1.15f},
        .skyHigh = {1.5f, 1.35f, 1.15f},
        .skyLow = {.95f, 1.1f, 1.25f},
        .sunHaze = .6f,
        .fog = 1.4f,
        .shade = 1},
    {.yaw = 42,  // amber
        .heightFactor = 1,
        .sun = {1.08f, .9f, .7f},
        .skyHigh = {1.4f, 1.05f, .75f},
        .skyLow = {1.1f, .9f, .65f},
        .sunHaze = 1.2f,
        .fog = 1.6f,
        .shade = 1},
};
constexpr size_t lightCount = std::size(lights) + 1;  // includes the usual light, which comes first

struct CloudVariation {
  float cover, rotation;               // factor on the cloud cover; degrees, 0 is across the road
  Vector2 size;                        // factors on the clouds' size: along them, and across
  float edgeThreshold, fullThreshold;  // thresholds of their noise: at the rim, and at full thickness
};
constexpr CloudVariation clouds[] = {
    // cover, rotation, size, thresholds
    {1, 0, {1, 1}, .46f, .78f},            // streaks
    {.25f, 25, {1.6f, 1}, .5f, .9f},       // hardly any clouds
    {1.5f, 0, {.42f, 1.2f}, .5f, .64f},    // heaps
    {1.2f, 90, {1.3f, 1.2f}, .44f, .74f},  // streaks along the road
    {1.3f, 35, {.2f, .55f}, .46f, .7f},    // many small clouds
    {1.4f, 0, {1.5f, 2.4f}, .2f, .72f},    // a veil
};
static_assert(lightCount * std::size(clouds) == daysThatDiffer);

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

void ApplyLight(const LightVariation& light, Scheme& scheme) {
  if (scheme.IsOvercast()) {  // clouds hide the sun, so its direction stays
    TintAir(light, 1, scheme);
    scheme.fogDensity *= std::min(light.fog, 1.f);  // only less fog, since overcast skies have enough
    return;
  }
  constexpr float maxHeight = 60;  // degrees
  // Heights of the sun in degrees: up to the first, the tint applies in full; from the second on, only to 40 %.
  constexpr float redSun = 20, whiteSun = 36;
  const float height = std::asin(scheme.sunDirection.y) * Rad2Deg;
  scheme.sunDirection = Euler(-std::min(height * light.heightFactor, maxHeight), light.yaw, 0) * Vector3Forward;
  TintAir(light, Lerp(1.f, .4f, InverseLerp(redSun, whiteSun, height)), scheme);
  scheme.fogDensity *= light.fog;
}

}  // namespace

Scheme OnDay(Scheme scheme, int day) {
  const size_t light = size_t(day) % lightCount;
  if (light > 0) ApplyLight(lights[light - 1], scheme);
  const CloudVariation& sky = clouds[size_t(day) % std::size(clouds)];
  scheme.clouds = std::min(scheme.clouds * sky.cover, 1.f);
  const float turn = sky.rotation * Deg2Rad;
  const Vector2 along(std::cos(turn), std::sin(turn)), across(-along.y, along.x);
  scheme.cloudTransform = Vector4(along / sky.size.x, across / sky.size.y);
  const Vector2 noiseOffset(float(day) * 1.7f, float(day) * .9f);  // another part of the noise each day
  scheme.cloudThresholds = {sky.edgeThreshold, sky.fullThreshold, noiseOffset.x, noiseOffset.y};
  return scheme;
}

}  // namespace content

// Variations of light and clouds between days at the same hour and in the same weather. The numbers of lights and clouds have no
// common factor, so every light occurs with all clouds.
#include "content/tracks/Scheme.h"

namespace content {
namespace {

// Factors on the scheme's usual values, except for the sun's direction: never so close to the road's end that the player always
// drives into the sun, nor so far aside that walls shade the road.
struct LightVariation {
  float yaw, heightFactor;  // of the sun: degrees, 0 is straight ahead; factor on its height
  Vector3 sun, skyHigh, skyLow;
  float haze, fog, shade;  // glow round the sun, density of the fog, and light in the shade
};
constexpr LightVariation lights[] = {
    {},                                                                                           // as usual
    {148, 1.5f, {1, 1.04f, 1.1f}, {.7f, .85f, 1.1f}, {.72f, .9f, 1.2f}, .8f, .6f, 1.2f},          // clear and cool
    {-28, 1.5f, {1.04f, .86f, .92f}, {1.12f, .88f, 1.1f}, {1.05f, .82f, .98f}, 1, 1, 1.4f},       // rosy
    {-146, 1.7f, {.95f, 1.02f, 1.15f}, {1.5f, 1.35f, 1.15f}, {.95f, 1.1f, 1.25f}, .6f, 1.4f, 1},  // pale
    {42, 1, {1.08f, .9f, .7f}, {1.4f, 1.05f, .75f}, {1.1f, .9f, .65f}, 1.2f, 1.6f, 1},            // amber
};

struct CloudVariation {
  float cover, rotation;               // factor on the cloud cover; degrees, 0 is across the road
  Vector2 size;                        // along the clouds, and across
  float edgeThreshold, fullThreshold;  // thresholds of their noise: at the rim, and at full thickness
};
constexpr CloudVariation clouds[] = {
    {1, 0, {1, 1}, .46f, .78f},            // streaks
    {.25f, 25, {1.6f, 1}, .5f, .9f},       // hardly any
    {1.5f, 0, {.42f, 1.2f}, .5f, .64f},    // heaps
    {1.2f, 90, {1.3f, 1.2f}, .44f, .74f},  // streaks along the road
    {1.3f, 35, {.2f, .55f}, .46f, .7f},    // many small ones
    {1.4f, 0, {1.5f, 2.4f}, .2f, .72f},    // a veil
};
static_assert(std::size(lights) * std::size(clouds) == daysThatDiffer);

void ApplyLight(const LightVariation& light, Scheme& scheme) {
  const float height = std::asin(scheme.sunDirection.y) * Rad2Deg;
  const bool isGrey = scheme.shadows <= .3f;  // clouds hide the sun, so such days only differ by the colour of the air
  if (!isGrey) scheme.sunDirection = Euler(-std::min(height * light.heightFactor, 60.f), light.yaw, 0) * Vector3Forward;
  const float strength = isGrey ? 1 : Lerp(1.f, .4f, InverseLerp(20, 36, height));  // a high sun is white
  const auto tint = [&](Vector3& color, Vector3 factor) { color *= Lerp(Vector3One, factor, strength); };
  tint(scheme.sunColor, light.sun);
  tint(scheme.sunHaze, light.sun * light.haze * (isGrey ? 2.2f : 1));
  tint(scheme.skyHigh, light.skyHigh);
  // The sky overhead stays cooler than the light below it, or the whole picture would turn brown.
  scheme.skyHigh.b = std::max(scheme.skyHigh.b, scheme.skyHigh.r * 1.3f);
  tint(scheme.skyLow, light.skyLow);
  tint(scheme.ambientUp, Lerp(Vector3One, light.skyHigh, .3f) * light.shade);
  scheme.fogDensity *= isGrey ? std::min(light.fog, 1.f) : light.fog;
}

}  // namespace

Scheme OnDay(Scheme scheme, int day) {
  if (const size_t light = size_t(day) % std::size(lights)) ApplyLight(lights[light], scheme);
  const CloudVariation& sky = clouds[size_t(day) % std::size(clouds)];
  scheme.clouds = std::min(scheme.clouds * sky.cover, 1.f);
  const float turn = sky.rotation * Deg2Rad;
  const Vector2 along(std::cos(turn), std::sin(turn)), across(-along.y, along.x);
  scheme.cloudTransform = Vector4(along / sky.size.x, across / sky.size.y);
  scheme.cloudThresholds = {sky.edgeThreshold, sky.fullThreshold, float(day) * 1.7f, float(day) * .9f};
  return scheme;
}

}  // namespace content

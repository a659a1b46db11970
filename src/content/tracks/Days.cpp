// Variations of light and clouds between days at the same hour and in the same weather. The numbers of lights and clouds have no
// common factor, so every light occurs with all clouds.
#include "content/tracks/Scheme.h"

namespace content {
namespace {

// Factors on the scheme's usual values, except for the sun's direction: never so close to the road's end that the player always
// drives into the sun, nor so far aside that walls shade the road.
struct Light {
  float aside, height;  // degrees, 0 is straight ahead
  Vector3 sun, skyHigh, skyLow;
  float haze, fog, shade;
};
constexpr Light lights[] = {
    {},                                                                                           // as usual
    {148, 1.5f, {1, 1.04f, 1.1f}, {.7f, .85f, 1.1f}, {.72f, .9f, 1.2f}, .8f, .6f, 1.2f},          // clear and cool
    {-28, 1.5f, {1.04f, .86f, .92f}, {1.12f, .88f, 1.1f}, {1.05f, .82f, .98f}, 1, 1, 1.4f},       // rosy
    {-146, 1.7f, {.95f, 1.02f, 1.15f}, {1.5f, 1.35f, 1.15f}, {.95f, 1.1f, 1.25f}, .6f, 1.4f, 1},  // pale
    {42, 1, {1.08f, .9f, .7f}, {1.4f, 1.05f, .75f}, {1.1f, .9f, .65f}, 1.2f, 1.6f, 1},            // amber
};

struct Clouds {
  float share, turned;  // turned: degrees, 0 is across the road
  Vector2 size;         // along the clouds, and across
  float from, to;       // thresholds of their noise: at the rim, and at full thickness
};
constexpr Clouds clouds[] = {
    {1, 0, {1, 1}, .46f, .78f},            // streaks
    {.25f, 25, {1.6f, 1}, .5f, .9f},       // hardly any
    {1.5f, 0, {.42f, 1.2f}, .5f, .64f},    // heaps
    {1.2f, 90, {1.3f, 1.2f}, .44f, .74f},  // streaks along the road
    {1.3f, 35, {.2f, .55f}, .46f, .7f},    // many small ones
    {1.4f, 0, {1.5f, 2.4f}, .2f, .72f},    // a veil
};
static_assert(std::size(lights) * std::size(clouds) == daysThatDiffer);

void Shine(const Light& light, Scheme& on) {
  const float height = std::asin(on.sunWay.y) * Rad2Deg;
  const bool isGrey = on.shadows <= .3f;  // clouds hide the sun, so such days only differ by the colour of the air
  if (!isGrey) on.sunWay = Euler(-std::min(height * light.height, 60.f), light.aside, 0) * Vector3Forward;
  const float strength = isGrey ? 1 : Lerp(1.f, .4f, InverseLerp(20, 36, height));  // a high sun is white
  const auto tint = [&](Vector3& colour, Vector3 by) { colour *= Lerp(Vector3One, by, strength); };
  tint(on.sunColour, light.sun);
  tint(on.sunHaze, light.sun * light.haze * (isGrey ? 2.2f : 1));
  tint(on.skyHigh, light.skyHigh);
  on.skyHigh.b = std::max(on.skyHigh.b, on.skyHigh.r * 1.3f);  // cooler than the light below, or the whole picture turns brown
  tint(on.skyLow, light.skyLow);
  tint(on.ambientUp, Lerp(Vector3One, light.skyHigh, .3f) * light.shade);
  on.fogThickness *= isGrey ? std::min(light.fog, 1.f) : light.fog;
}

}  // namespace

Scheme OnDay(Scheme scheme, int day) {
  if (const size_t light = size_t(day) % std::size(lights)) Shine(lights[light], scheme);
  const Clouds& sky = clouds[size_t(day) % std::size(clouds)];
  scheme.clouds = std::min(scheme.clouds * sky.share, 1.f);
  const float turn = sky.turned * Deg2Rad;
  const Vector2 along(std::cos(turn), std::sin(turn)), across(-along.y, along.x);
  scheme.cloudLay = Vector4(along / sky.size.x, across / sky.size.y);
  scheme.cloudRim = {sky.from, sky.to, float(day) * 1.7f, float(day) * .9f};
  return scheme;
}

}  // namespace content

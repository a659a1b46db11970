// The colour schemes of all hours and weathers. SchemeResources.cpp makes them available to races.
#include "content/tracks/Scheme.h"
#include <stdexcept>
#include "content/tracks/Brush.h"

namespace content {

// Returns a colour as linear light.
static Vector3 Rgb(uint32_t color, float strength = 1) { return LinearLight(color) * strength; }

// Returns the direction towards the sun. yaw, elevation: degrees; a yaw of 0 is straight ahead, a positive one to the right
static Vector3 Sun(float yaw, float elevation) { return Euler(-elevation, yaw, 0) * Vector3Forward; }

Hour UsualHour(Area area) {
  switch (area) {
    case Area::River:
    case Area::RaisedFreeway: return Hour::Dusk;
    case Area::Docks: return Hour::HighCloud;
    case Area::Downtown: return Hour::Night;
    case Area::Industry: return Hour::Smog;
    case Area::Mountain:
    case Area::Ice: return Hour::Snow;
    case Area::Tunnel:
    case Area::Bunker:
    case Area::Cave: return Hour::Tunnel;
    default: return Hour::Day;
  }
}

static Scheme UsualSchemeOf(Hour hour) {
  switch (hour) {
    case Hour::Dusk:  // low sun, warm haze
      return {.sunDirection = Sun(30, 16),
          .sunColor = Rgb(0xFFBC78, 3.6f),
          .sunHaze = Rgb(0xFF9A4A, .9f),
          .skyHigh = Rgb(0x3F6CA6, .9f),
          .skyLow = Rgb(0xF2B98C, .85f),
          .clouds = .7f,
          .ambientUp = Rgb(0x8FA6D6, .75f),
          .ambientDown = Rgb(0xB08C6C, .33f),
          .fogDensity = .0016f,
          .maxFog = .9f,
          .litWindows = .55f,
          .wet = .1f,
          .exposure = .92f,
          .saturation = 1.08f,
          .contrast = 1.08f};
    case Hour::Day:  // clear, with the sun behind the player
      return {.sunDirection = Sun(-154, 36),
          .sunColor = Rgb(0xFFE6C0, 3.1f),
          .sunHaze = Rgb(0xFFE2B0, .3f),
          .skyHigh = Rgb(0x2470CC, .95f),
          .skyLow = Rgb(0xC6DCEC, .95f),
          .clouds = .6f,
          .ambientUp = Rgb(0x9CC0EC, .8f),
          .ambientDown = Rgb(0xC8A878, .4f),
          .fogDensity = .0011f,
          .maxFog = .9f,
          .litWindows = 0,
          .wet = .02f,
          .exposure = .78f,
          .saturation = 1.1f,
          .contrast = 1.08f};
    case Hour::HighCloud:  // a veiled sun, dry roads
      return {.sunDirection = Sun(52, 24),
          .sunColor = Rgb(0xFFE2B4, 2.5f),
          .sunHaze = Rgb(0xFFDCA0, .5f),
          .skyHigh = Rgb(0x5F86A8, .85f),
          .skyLow = Rgb(0xD6D2C4, .82f),
          .clouds = .9f,
          .ambientUp = Rgb(0xB4C8D6, .95f),
          .ambientDown = Rgb(0x8C9490, .4f),
          .fogDensity = .0015f,
          .maxFog = .88f,
          .litWindows = .2f,
          .wet = .15f,
          .exposure = .9f};
    case Hour::Smog:  // a low sun behind brown haze
      return {.sunDirection = Sun(34, 18),
          .sunColor = Rgb(0xFFB878, 2.7f),
          .sunHaze = Rgb(0xFF9C48, .7f),
          .skyHigh = Rgb(0x74848A, .75f),
          .skyLow = Rgb(0xD8B080, .72f),
          .clouds = .3f,
          .ambientUp = Rgb(0x9CA8AC, .7f),
          .ambientDown = Rgb(0x8C7058, .35f),
          .fogDensity = .0026f,
          .maxFog = .93f,
          .litWindows = .5f,
          .wet = .06f,
          .exposure = .95f};
    case Hour::Snow:  // a low sun over snow, blue shade
      return {.sunDirection = Sun(56, 19),
          .sunColor = Rgb(0xFFE2C4, 2.5f),
          .sunHaze = Rgb(0xFFD0A0, .45f),
          .skyHigh = Rgb(0x3F78B8, .85f),
          .skyLow = Rgb(0xB8CEE4, .8f),
          .clouds = .5f,
          .ambientUp = Rgb(0x7FA6E0, .65f),
          .ambientDown = Rgb(0x8098C0, .35f),
          .fogDensity = .0015f,
          .maxFog = .76f,
          .litWindows = .2f,
          .wet = .08f,
          .exposure = .8f};
    case Hour::Night:  // moonlight, and all windows lit
      return {.sunDirection = Sun(-25, 22),
          .sunColor = Rgb(0x9AB0F0, .45f),
          .sunHaze = Rgb(0xFF8060, .25f),
          .shadows = .4f,
          .skyHigh = Rgb(0x10183C, .9f),
          .skyLow = Rgb(0x6A4A74, .7f),
          .clouds = .4f,
          .ambientUp = Rgb(0x5C78BC, .7f),
          .ambientDown = Rgb(0x6A5068, .35f),
          .fogDensity = .0022f,
          .maxFog = .9f,
          .litWindows = 1,
          .wet = .3f,
          .exposure = 1.15f};
    case Hour::Tunnel:  // only lamps
      return {.sunDirection = Sun(0, 80),
          .sunColor = Vector3(0),
          .sunHaze = Vector3(0),
          .skyHigh = Rgb(0x30241C, .5f),
          .skyLow = Rgb(0x5C4430, .5f),
          .clouds = 0,
          .ambientUp = Rgb(0x9A9084, 1.6f),
          .ambientDown = Rgb(0x7A7068, 1.6f),
          .fogDensity = .0026f,
          .maxFog = .95f,
          .litWindows = 1,
          .wet = .15f,
          .exposure = 1.1f};
    case Hour::Showroom:  // evening light over a wide floor
      return {.sunDirection = Sun(118, 24),
          .sunColor = Rgb(0xFFDCB4, 3),
          .sunHaze = Rgb(0xFF9C58, .7f),
          .skyHigh = Rgb(0x56608C, .8f),
          .skyLow = Rgb(0xE8B894, .85f),
          .clouds = 0,
          .ambientUp = Rgb(0xA0ACCC, .7f),
          .ambientDown = Rgb(0x9C8070, .3f),
          .fogDensity = .035f,
          .maxFog = 1,
          .fogStart = 21,
          .litWindows = 0,
          .wet = 0,
          .exposure = .9f};
    case Hour::Rain:  // an overcast sky, bright only at the horizon, which the road reflects; all lamps are on
      return {.sunDirection = Sun(16, 38),
          .sunColor = Rgb(0xC4D2E0, .5f),
          .sunHaze = Rgb(0xFFDCAC, .34f),
          .shadows = .2f,
          .skyHigh = Rgb(0x4A5866, .62f),
          .skyLow = Rgb(0x93A6B4, .78f),
          .clouds = .5f,
          .ambientUp = Rgb(0x8E98A2, .8f),
          .ambientDown = Rgb(0x50585F, .36f),
          .fogDensity = .0036f,
          .maxFog = .93f,
          .litWindows = .75f,
          .wet = .5f,
          .exposure = 1.05f,
          .saturation = 1.1f,
          .contrast = 1.1f,
          .carPaint = .15f};
    case Hour::Snowfall:  // white air that hides everything far away, blue shade
      return {.sunDirection = Sun(24, 30),
          .sunColor = Rgb(0xE4ECF8, .8f),
          .sunHaze = Rgb(0xFFE0C0, .22f),
          .shadows = .3f,
          .skyHigh = Rgb(0x7C92AC, .75f),
          .skyLow = Rgb(0xC2D0E0, .8f),
          .clouds = .3f,
          .ambientUp = Rgb(0x98B0D0, .85f),
          .ambientDown = Rgb(0x7088B0, .42f),
          .fogDensity = .0046f,
          .maxFog = .93f,
          .litWindows = .6f,
          .wet = .14f,
          .snowOnRoad = .8f,
          .exposure = .92f,
          .saturation = 1.1f,
          .contrast = 1.1f,
          .carPaint = .15f};
    case Hour::Frost:  // a clear day with a high sun, over snow
      return {.sunDirection = Sun(132, 40),
          .sunColor = Rgb(0xFFF2DC, 2.7f),
          .sunHaze = Rgb(0xFFE8C8, .25f),
          .skyHigh = Rgb(0x1F66C4, .9f),
          .skyLow = Rgb(0xBADAF2, .9f),
          .clouds = .5f,
          .ambientUp = Rgb(0x6C9CF0, .72f),
          .ambientDown = Rgb(0x88A4D0, .36f),
          .fogDensity = .0011f,
          .maxFog = .72f,
          .litWindows = 0,
          .wet = .05f,
          .exposure = .66f,
          .saturation = 1.06f,
          .contrast = 1.06f};
    case Hour::Twilight:  // the last red behind the mountains
      return {.sunDirection = Sun(14, 8),
          .sunColor = Rgb(0xFF8E62, 1.7f),
          .sunHaze = Rgb(0xFF7A40, .95f),
          .skyHigh = Rgb(0x22407C, .8f),
          .skyLow = Rgb(0xF0A898, .72f),
          .clouds = .8f,
          .ambientUp = Rgb(0x5E7AC4, .8f),
          .ambientDown = Rgb(0x5468A4, .42f),
          .fogDensity = .0019f,
          .maxFog = .82f,
          .litWindows = .9f,
          .wet = .12f,
          .exposure = 1,
          .carPaint = .15f};
    case Hour::Tropics:  // white light, greenish haze from the sea
      return {.sunDirection = Sun(-40, 44),
          .sunColor = Rgb(0xFFF0CC, 3.1f),
          .sunHaze = Rgb(0xFFE8B0, .3f),
          .skyHigh = Rgb(0x1C86C0, .95f),
          .skyLow = Rgb(0xC4EAE4, .95f),
          .clouds = .7f,
          .ambientUp = Rgb(0x98CCE0, .8f),
          .ambientDown = Rgb(0xC0B080, .4f),
          .fogDensity = .0012f,
          .maxFog = .88f,
          .litWindows = 0,
          .wet = .03f,
          .exposure = .82f,
          .saturation = 1.08f};
    case Hour::Count: break;
  }
  throw std::invalid_argument("no such hour");
}

Scheme SchemeOf(Area area, Hour hour) {
  Scheme scheme = UsualSchemeOf(hour);
  const auto setEvenLight = [&](uint32_t sky, uint32_t light, float brightness) {  // below ground, all directions look the same
    scheme.skyHigh = scheme.skyLow = Rgb(sky, .5f);
    scheme.ambientUp = scheme.ambientDown = Rgb(light, brightness);
  };
  switch (area) {
    case Area::Cave:
      if (hour == Hour::Tunnel) setEvenLight(0x2A3350, 0x6070A0, 3.6f);
      break;
    case Area::Bunker:
      if (hour == Hour::Tunnel) setEvenLight(0x5A6670, 0x8C98A4, 1.05f);
      break;
    case Area::Tunnel:  // dark and cool between the lamps
      setEvenLight(0x1E4A62, 0x5C90B4, .8f);
      scheme.wet = .6f;
      break;
    case Area::Ice:
      scheme.sunDirection = Sun(-36, 15);  // over the open water
      scheme.wet = .3f;
      break;
    case Area::RaisedFreeway:
      if (hour != Hour::Dusk) break;
      scheme.skyHigh = Rgb(0x4A4F9A, .85f);
      scheme.skyLow = Rgb(0xF49A8A, .85f);
      scheme.sunHaze = Rgb(0xFF7A50, .9f);
      break;
    default: break;
  }
  return scheme;
}

}  // namespace content

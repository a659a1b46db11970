// The colour schemes of all hours and weathers. SchemeResources.cpp makes them available to races.
#include "content/tracks/Scheme.h"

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
    case Area::Freeway:
    case Area::Quarry:
    case Area::Count: break;
  }
  return Hour::Day;
}

static Scheme SchemeOf(Hour hour) {
  // In the order of Hour
  static const Scheme schemes[] = {
      // Dusk
      {.sunDirection = Sun(30, 16),
          .sunColor = Rgb(0xFFBC78, 3.6f),
          .skyHigh = Rgb(0x3F6CA6, 0.9f),
          .skyLow = Rgb(0xF2B98C, 0.85f),
          .sunHaze = Rgb(0xFF9A4A, 0.9f),
          .ambientUp = Rgb(0x8FA6D6, 0.75f),
          .ambientDown = Rgb(0xB08C6C, 0.33f),
          .fogDensity = 0.0016f,
          .maxFog = 0.9f,
          .clouds = 0.7f,
          .litWindows = 0.55f,
          .wet = 0.1f,
          .exposure = 0.92f,
          .saturation = 1.08f,
          .contrast = 1.08f},
      // Day
      {.sunDirection = Sun(-154, 36),
          .sunColor = Rgb(0xFFE6C0, 3.1f),
          .skyHigh = Rgb(0x2470CC, 0.95f),
          .skyLow = Rgb(0xC6DCEC, 0.95f),
          .sunHaze = Rgb(0xFFE2B0, 0.3f),
          .ambientUp = Rgb(0x9CC0EC, 0.8f),
          .ambientDown = Rgb(0xC8A878, 0.4f),
          .fogDensity = 0.0011f,
          .maxFog = 0.9f,
          .clouds = 0.6f,
          .litWindows = 0,
          .wet = 0.02f,
          .exposure = 0.78f,
          .saturation = 1.1f,
          .contrast = 1.08f},
      // High cloud: a veiled sun, dry roads
      {.sunDirection = Sun(52, 24),
          .sunColor = Rgb(0xFFE2B4, 2.5f),
          .skyHigh = Rgb(0x5F86A8, 0.85f),
          .skyLow = Rgb(0xD6D2C4, 0.82f),
          .sunHaze = Rgb(0xFFDCA0, 0.5f),
          .ambientUp = Rgb(0xB4C8D6, 0.95f),
          .ambientDown = Rgb(0x8C9490, 0.4f),
          .fogDensity = 0.0015f,
          .maxFog = 0.88f,
          .clouds = 0.9f,
          .litWindows = 0.2f,
          .wet = 0.15f,
          .exposure = 0.9f},
      // Smog
      {.sunDirection = Sun(34, 18),
          .sunColor = Rgb(0xFFB878, 2.7f),
          .skyHigh = Rgb(0x74848A, 0.75f),
          .skyLow = Rgb(0xD8B080, 0.72f),
          .sunHaze = Rgb(0xFF9C48, 0.7f),
          .ambientUp = Rgb(0x9CA8AC, 0.7f),
          .ambientDown = Rgb(0x8C7058, 0.35f),
          .fogDensity = 0.0026f,
          .maxFog = 0.93f,
          .clouds = 0.3f,
          .litWindows = 0.5f,
          .wet = 0.06f,
          .exposure = 0.95f},
      // Snow
      {.sunDirection = Sun(56, 19),
          .sunColor = Rgb(0xFFE2C4, 2.5f),
          .skyHigh = Rgb(0x3F78B8, 0.85f),
          .skyLow = Rgb(0xB8CEE4, 0.8f),
          .sunHaze = Rgb(0xFFD0A0, 0.45f),
          .ambientUp = Rgb(0x7FA6E0, 0.65f),
          .ambientDown = Rgb(0x8098C0, 0.35f),
          .fogDensity = 0.0015f,
          .maxFog = 0.76f,
          .clouds = 0.5f,
          .litWindows = 0.2f,
          .wet = 0.08f,
          .exposure = 0.8f},
      // Night
      {.sunDirection = Sun(-25, 22),
          .sunColor = Rgb(0x9AB0F0, 0.45f),
          .skyHigh = Rgb(0x10183C, 0.9f),
          .skyLow = Rgb(0x6A4A74, 0.7f),
          .sunHaze = Rgb(0xFF8060, 0.25f),
          .ambientUp = Rgb(0x5C78BC, 0.7f),
          .ambientDown = Rgb(0x6A5068, 0.35f),
          .fogDensity = 0.0022f,
          .maxFog = 0.9f,
          .clouds = 0.4f,
          .litWindows = 1,
          .wet = 0.3f,
          .exposure = 1.15f,
          .shadows = 0.4f},
      // Tunnel
      {.sunDirection = Sun(0, 80),
          .sunColor = Vector3(0),
          .skyHigh = Rgb(0x30241C, 0.5f),
          .skyLow = Rgb(0x5C4430, 0.5f),
          .sunHaze = Vector3(0),
          .ambientUp = Rgb(0x9A9084, 1.6f),
          .ambientDown = Rgb(0x7A7068, 1.6f),
          .fogDensity = 0.0026f,
          .maxFog = 0.95f,
          .clouds = 0,
          .litWindows = 1,
          .wet = 0.15f,
          .exposure = 1.1f},
      // Showroom: evening light over a wide floor
      {.sunDirection = Sun(118, 24),
          .sunColor = Rgb(0xFFDCB4, 3),
          .skyHigh = Rgb(0x56608C, 0.8f),
          .skyLow = Rgb(0xE8B894, 0.85f),
          .sunHaze = Rgb(0xFF9C58, 0.7f),
          .ambientUp = Rgb(0xA0ACCC, 0.7f),
          .ambientDown = Rgb(0x9C8070, 0.3f),
          .fogDensity = 0.035f,
          .maxFog = 1,
          .clouds = 0,
          .litWindows = 0,
          .wet = 0,
          .exposure = 0.9f,
          .fogStart = 21},
      // Rain: no sun, a bright line at the horizon that the road reflects, and all lamps on
      {.sunDirection = Sun(16, 38),
          .sunColor = Rgb(0xC4D2E0, 0.5f),
          .skyHigh = Rgb(0x4A5866, 0.62f),
          .skyLow = Rgb(0x93A6B4, 0.78f),
          .sunHaze = Rgb(0xFFDCAC, 0.34f),
          .ambientUp = Rgb(0x8E98A2, 0.8f),
          .ambientDown = Rgb(0x50585F, 0.36f),
          .fogDensity = 0.0036f,
          .maxFog = 0.93f,
          .clouds = 0.5f,
          .litWindows = 0.75f,
          .wet = 0.5f,
          .exposure = 1.05f,
          .shadows = 0.2f,
          .saturation = 1.1f,
          .contrast = 1.1f,
          .carPaint = 0.15f},
      // Snowfall: white air, blue shade, no edges far off
      {.sunDirection = Sun(24, 30),
          .sunColor = Rgb(0xE4ECF8, 0.8f),
          .skyHigh = Rgb(0x7C92AC, 0.75f),
          .skyLow = Rgb(0xC2D0E0, 0.8f),
          .sunHaze = Rgb(0xFFE0C0, 0.22f),
          .ambientUp = Rgb(0x98B0D0, 0.85f),
          .ambientDown = Rgb(0x7088B0, 0.42f),
          .fogDensity = 0.0046f,
          .maxFog = 0.93f,
          .clouds = 0.3f,
          .litWindows = 0.6f,
          .wet = 0.14f,
          .exposure = 0.92f,
          .shadows = 0.3f,
          .saturation = 1.1f,
          .contrast = 1.1f,
          .carPaint = 0.15f,
          .snowOnRoad = 0.8f},
      // Frost: a high clear day
      {.sunDirection = Sun(132, 40),
          .sunColor = Rgb(0xFFF2DC, 2.7f),
          .skyHigh = Rgb(0x1F66C4, 0.9f),
          .skyLow = Rgb(0xBADAF2, 0.9f),
          .sunHaze = Rgb(0xFFE8C8, 0.25f),
          .ambientUp = Rgb(0x6C9CF0, 0.72f),
          .ambientDown = Rgb(0x88A4D0, 0.36f),
          .fogDensity = 0.0011f,
          .maxFog = 0.72f,
          .clouds = 0.5f,
          .litWindows = 0,
          .wet = 0.05f,
          .exposure = 0.66f,
          .saturation = 1.06f,
          .contrast = 1.06f},
      // Twilight: the last red behind the mountains
      {.sunDirection = Sun(14, 8),
          .sunColor = Rgb(0xFF8E62, 1.7f),
          .skyHigh = Rgb(0x22407C, 0.8f),
          .skyLow = Rgb(0xF0A898, 0.72f),
          .sunHaze = Rgb(0xFF7A40, 0.95f),
          .ambientUp = Rgb(0x5E7AC4, 0.8f),
          .ambientDown = Rgb(0x5468A4, 0.42f),
          .fogDensity = 0.0019f,
          .maxFog = 0.82f,
          .clouds = 0.8f,
          .litWindows = 0.9f,
          .wet = 0.12f,
          .exposure = 1,
          .carPaint = 0.15f},
      // Tropics: white light, a green sea in the air
      {.sunDirection = Sun(-40, 44),
          .sunColor = Rgb(0xFFF0CC, 3.1f),
          .skyHigh = Rgb(0x1C86C0, 0.95f),
          .skyLow = Rgb(0xC4EAE4, 0.95f),
          .sunHaze = Rgb(0xFFE8B0, 0.3f),
          .ambientUp = Rgb(0x98CCE0, 0.8f),
          .ambientDown = Rgb(0xC0B080, 0.4f),
          .fogDensity = 0.0012f,
          .maxFog = 0.88f,
          .clouds = 0.7f,
          .litWindows = 0,
          .wet = 0.03f,
          .exposure = 0.82f,
          .saturation = 1.08f},
  };
  static_assert(std::size(schemes) == size_t(Hour::Count));
  return schemes[int(hour)];
}

Scheme SchemeOf(Area area, Hour hour) {
  Scheme scheme = SchemeOf(hour);
  if (hour == Hour::Tunnel && area == Area::Cave) {
    scheme.skyHigh = Rgb(0x2A3350, 0.5f);
    scheme.skyLow = scheme.skyHigh;
    scheme.ambientUp = Rgb(0x6070A0, 3.6f);
    scheme.ambientDown = scheme.ambientUp;
  }
  if (hour == Hour::Tunnel && area == Area::Bunker) {
    scheme.skyHigh = Rgb(0x5A6670, 0.5f);
    scheme.skyLow = scheme.skyHigh;
    scheme.ambientUp = Rgb(0x8C98A4, 1.05f);
    scheme.ambientDown = scheme.ambientUp;
  }
  if (area == Area::Ice) {
    scheme.sunDirection = Sun(-36, 15);  // over the open water
    scheme.wet = 0.3f;
  }
  if (area == Area::Tunnel) {  // dark and cool between the lamps
    scheme.skyHigh = Rgb(0x1E4A62, 0.5f);
    scheme.skyLow = scheme.skyHigh;
    scheme.ambientUp = Rgb(0x5C90B4, 0.8f);
    scheme.ambientDown = scheme.ambientUp;
    scheme.wet = 0.6f;
  }
  if (area == Area::RaisedFreeway && hour == Hour::Dusk) {
    scheme.skyHigh = Rgb(0x4A4F9A, 0.85f);
    scheme.skyLow = Rgb(0xF49A8A, 0.85f);
    scheme.sunHaze = Rgb(0xFF7A50, 0.9f);
  }
  return scheme;
}

bool HasSky(Area area) { return area != Area::Tunnel && area != Area::Bunker && area != Area::Cave; }

}  // namespace content

#include "content/tracks/Scheme.h"
#include "engine/core/Transform.h"
#include "engine/render/Light.h"
#include "engine/render/Material.h"

namespace content {

static Vector3 Rgb(uint32_t colour, float strength = 1) { return LinearLight(colour) * strength; }

// Degrees: 0 is straight ahead, positive to the right.
static Vector3 Sun(float aside, float up) { return Euler(-up, aside, 0) * Vector3Forward; }

Hour UsualHour(Area area) {
  static const Hour hours[] = {Hour::Dusk, Hour::Overcast, Hour::Night, Hour::Day, Hour::Smog, Hour::Day,
                               Hour::Dusk, Hour::Tunnel, Hour::Snow, Hour::Tunnel, Hour::Tunnel, Hour::Snow};
  return hours[int(area)];
}

static Scheme SchemeOf(Hour hour) {
  static const Scheme schemes[] = {
    // Dusk
    {Sun(38, 17), Rgb(0xFFC080, 3.4f), Rgb(0x3F6CA6, 0.9f), Rgb(0xF2B98C, 0.85f), Rgb(0xFF9A4A, 0.9f), Rgb(0x8FA6D6, 0.75f),
     Rgb(0xB08C6C, 0.35f), 0.0016f, 0.9f, 0.7f, 0.5f, 0.1f, 0.95f},
    // Day
    {Sun(-58, 30), Rgb(0xFFEACC, 3.0f), Rgb(0x2E78C8, 0.95f), Rgb(0xC6DCEC, 0.95f), Rgb(0xFFE2B0, 0.3f), Rgb(0x9CC0EC, 0.8f),
     Rgb(0xC8A878, 0.4f), 0.0011f, 0.9f, 0.6f, 0, 0.02f, 0.85f},
    // Overcast
    {Sun(52, 24), Rgb(0xFFE2B4, 2.5f), Rgb(0x5F86A8, 0.85f), Rgb(0xD6D2C4, 0.82f), Rgb(0xFFDCA0, 0.5f), Rgb(0xB4C8D6, 0.95f),
     Rgb(0x8C9490, 0.4f), 0.0015f, 0.88f, 0.9f, 0.2f, 0.15f, 0.9f},
    // Smog
    {Sun(34, 18), Rgb(0xFFB878, 2.7f), Rgb(0x74848A, 0.75f), Rgb(0xD8B080, 0.72f), Rgb(0xFF9C48, 0.7f), Rgb(0x9CA8AC, 0.7f),
     Rgb(0x8C7058, 0.35f), 0.0026f, 0.93f, 0.3f, 0.5f, 0.06f, 0.95f},
    // Snow
    {Sun(56, 19), Rgb(0xFFE2C4, 2.5f), Rgb(0x3F78B8, 0.85f), Rgb(0xB8CEE4, 0.8f), Rgb(0xFFD0A0, 0.45f), Rgb(0x7FA6E0, 0.65f),
     Rgb(0x8098C0, 0.35f), 0.0015f, 0.76f, 0.5f, 0.2f, 0.08f, 0.8f},
    // Night
    {Sun(-25, 22), Rgb(0x9AB0F0, 0.45f), Rgb(0x10183C, 0.9f), Rgb(0x6A4A74, 0.7f), Rgb(0xFF8060, 0.25f), Rgb(0x5C78BC, 0.7f),
     Rgb(0x6A5068, 0.35f), 0.0022f, 0.9f, 0.4f, 1, 0.3f, 1.15f},
    // Tunnel
    {Sun(0, 80), Vector3(0), Rgb(0x30241C, 0.5f), Rgb(0x5C4430, 0.5f), Vector3(0), Rgb(0x9A9084, 1.6f),
     Rgb(0x7A7068, 1.6f), 0.0026f, 0.95f, 0, 1, 0.15f, 1.1f},
    // Showroom: evening light over a wide floor
    {Sun(118, 24), Rgb(0xFFDCB4, 3), Rgb(0x56608C, 0.8f), Rgb(0xE8B894, 0.85f), Rgb(0xFF9C58, 0.7f), Rgb(0xA0ACCC, 0.7f),
     Rgb(0x9C8070, 0.3f), 0.035f, 1, 0, 0, 0, 0.9f, 21},
  };
  return schemes[int(hour)];
}

Scheme SchemeOf(Area area, Hour hour) {
  Scheme scheme = SchemeOf(hour);
  if (hour == Hour::Tunnel && area == Area::Cave) {
    scheme.skyHigh = scheme.skyLow = Rgb(0x2A3350, 0.5f);
    scheme.ambientUp = scheme.ambientDown = Rgb(0x6070A0, 1.5f);
  }
  if (hour == Hour::Tunnel && area == Area::Bunker) {
    scheme.skyHigh = scheme.skyLow = Rgb(0x5A6670, 0.5f);
    scheme.ambientUp = scheme.ambientDown = Rgb(0x8C98A4, 1.6f);
  }
  if (area == Area::Ice) {
    scheme.sunWay = Sun(-36, 15);                      // over the open side
    scheme.wet = 0.3f;
  }
  if (area == Area::Tunnel) {                          // dark between the lamps
    scheme.ambientUp *= 0.45f;
    scheme.ambientDown *= 0.45f;
    scheme.wet = 0.6f;
  }
  if (area == Area::RaisedFreeway && hour == Hour::Dusk) {
    scheme.skyHigh = Rgb(0x4A4F9A, 0.85f);
    scheme.skyLow = Rgb(0xF49A8A, 0.85f);
    scheme.sunHaze = Rgb(0xFF7A50, 0.9f);
  }
  return scheme;
}

Scheme Blend(const Scheme& from, const Scheme& to, float share) {
  Scheme scheme = from;
  scheme.sunWay = Normalized(Lerp(from.sunWay, to.sunWay, share));
  for (Vector3 Scheme::*colour : {&Scheme::sunColour, &Scheme::skyHigh, &Scheme::skyLow, &Scheme::sunHaze, &Scheme::ambientUp, &Scheme::ambientDown})
    scheme.*colour = Lerp(from.*colour, to.*colour, share);
  for (float Scheme::*value : {&Scheme::fogThickness, &Scheme::fogMost, &Scheme::clouds, &Scheme::litWindows, &Scheme::wet, &Scheme::exposure, &Scheme::fogStart})
    scheme.*value = Lerp(from.*value, to.*value, share);
  return scheme;
}

void SetScheme(const Scheme& s, Light& sun, ShaderValues& sky) {
  auto shown = [](Vector3 light) { const Vector3 c = glm::pow(light, Vector3(1 / 2.2f)); return Colour{c.x, c.y, c.z}; };
  sun.object->Transform()->SetForward(-s.sunWay);
  sun.colour = shown(s.sunColour), sun.intensity = 1;

  sky.SetColour("_SkyHigh", shown(s.skyHigh));
  sky.SetColour("_SkyLow", shown(s.skyLow));
  sky.SetColour("_SunHaze", shown(s.sunHaze));
  sky.SetFloat("_Clouds", s.clouds);
  sky.SetFloat("_LitWindows", s.litWindows);
  sky.SetFloat("_Wet", s.wet);

  GlobalValues& g = ShaderGlobals();
  for (const char* one : {"_EngineGrade", "_GlobalDiffuse", "_GlobalAmbience", "_HazeLight", "_ShadowColorShiftPower", "_ShadowStrength"}) g.SetFloat(one, 1);
  g.SetColour("_AmbientColor", shown(s.ambientUp));
  g.SetColour("_ShadowColorShift", shown(s.ambientDown));
  g.SetFloat("_FogDensity", s.fogThickness);
  g.SetFloat("_FogMax", s.fogMost);
  g.SetFloat("_FogStart", s.fogStart);
  g.SetFloat("_FogLumaGate", 4);
  g.SetFloat("_GlobalExposure", std::log2(s.exposure));
}

}  // namespace content

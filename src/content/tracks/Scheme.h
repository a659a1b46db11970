#pragma once
#include <cstdint>
#include "content/tracks/Piece.h"

class ColorGradeScheme;
namespace engine {
class Light;
class ShaderValues;
}  // namespace engine

namespace content {

// Light and weather of a scene. Most are an hour of the day; Tunnel and Showroom are places. Scheme.cpp describes them.
enum class Hour { Dusk, Day, HighCloud, Smog, Snow, Night, Tunnel, Showroom, Rain, Snowfall, Frost, Twilight, Tropics, Count };
Hour UsualHour(Area area);

// The look of an area at an hour. Colours are linear.
struct Scheme {
  // The sun
  Vector3 sunDirection;  // towards the sun
  Vector3 sunColor;
  Vector3 sunHaze;    // colour of the glow round the sun
  float shadows = 1;  // strength, 0 to 1

  // The sky
  Vector3 skyHigh;                     // colour overhead
  Vector3 skyLow;                      // colour at the horizon
  float clouds;                        // cover, 0 to 1
  Vector4 cloudTransform{1, 0, 0, 1};  // stretch and rotation of the clouds, as two rows
  // Thresholds of the clouds' noise, for their rim and full thickness; offset of the noise.
  Vector4 cloudThresholds{.46f, .78f, 0, 0};

  // Colours of the light in the shade
  Vector3 ambientUp;    // from above
  Vector3 ambientDown;  // from below

  // The air
  float fogDensity;    // per meter
  float maxFog;        // 0 to 1
  float fogStart = 0;  // m from the camera

  // Houses and the road
  float litWindows;      // share, 0 to 1
  float wet;             // how wet the road is, 0 to 1
  float snowOnRoad = 0;  // 0 to 1

  // The picture
  float exposure;        // factor on the brightness
  float saturation = 1;  // 1: unchanged
  float contrast = 1;    // 1: unchanged
  float carPaint = 0;    // additional brightness of car paint

  bool IsOvercast() const { return shadows <= .3f; }  // the sky doesn't show the sun's disc then, either; see its shader
};
Scheme SchemeOf(Area area, Hour hour);

// Applies a scheme to a scene outside of races: to its sun, its sky, and the colours of the whole picture. sky: a material of the
// shader "Sky", or ShaderGlobals() for all
void SetScheme(const Scheme& scheme, Light& sun, ShaderValues& sky);

// ---- schemes as resources, for races

// Returns an area's scheme for races that don't name an hour or weather. Areas without a sky use this scheme in all races.
Ref<ColorGradeScheme> UsualScheme(Area area);

// Days at the same hour differ in the sun's direction, the warmth of its light, the clarity of the air, and the clouds. Day 0 is
// the usual one.
constexpr int daysThatDiffer = 30;
Ref<ColorGradeScheme> OnDay(Ref<ColorGradeScheme> usual, int day);
Scheme OnDay(Scheme usual, int day);

}  // namespace content

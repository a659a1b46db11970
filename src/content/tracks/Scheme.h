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

// Light and air of an area at an hour. Colours are linear. SchemeResources.cpp converts it to a ColorGradeScheme, which the game
// reads.
struct Scheme {
  // A tint. strength: 0 to 1.
  struct Tone {
    uint32_t color;
    float strength;
  };
  Vector3 sunDirection;                // towards the sun
  Vector3 sunColor;                    // these six are colours
  Vector3 skyHigh;                     // overhead
  Vector3 skyLow;                      // at the horizon
  Vector3 sunHaze;                     // glow round the sun
  Vector3 ambientUp;                   // light from above
  Vector3 ambientDown;                 // light from below
  float fogDensity;                    // per meter
  float maxFog;                        // maximum, 0 to 1
  float clouds;                        // cover, 0 to 1
  float litWindows;                    // share, 0 to 1
  float wet;                           // how wet the road is, 0 to 1
  float exposure;                      // factor on the brightness of the picture
  float fogStart = 0;                  // m from the camera
  float shadows = 1;                   // strength, 0 to 1
  float saturation = 1, contrast = 1;  // of the final picture; 1: unchanged
  Tone dark{0, 0}, bright{0, 0};       // tints of the picture's dark and bright parts
  float carPaint = 0;                  // additional brightness of car paint
  float snowOnRoad = 0;                // 0 to 1
  Vector4 cloudTransform{1, 0, 0, 1};  // stretch and rotation of the clouds, as two rows
  // Thresholds of the clouds' noise, for their rim and full thickness; offset of the noise.
  Vector4 cloudThresholds{.46f, .78f, 0, 0};

  bool IsOvercast() const { return shadows <= .3f; }  // the sky doesn't show the sun's disc then, either; see its shader
};

Hour UsualHour(Area area);
Scheme SchemeOf(Area area, Hour hour);

// Days at the same hour differ in the sun's direction, the warmth of its light, the clarity of the air, and the clouds.
constexpr int daysThatDiffer = 30;
Scheme OnDay(Scheme usual, int day);                                        // returns the scheme of that day; day 0: the usual one
Ref<ColorGradeScheme> ResourceOnDay(Ref<ColorGradeScheme> usual, int day);  // the same for a scheme that is a resource already

// Applies a scheme to a scene outside of races: to its sun, its sky, and the colours of the whole picture. sky: a material of the
// shader "Sky", or ShaderGlobals() for all
void SetScheme(const Scheme& scheme, Light& sun, ShaderValues& sky);

// Returns an area's scheme for races that don't name an hour or weather. Areas without a sky use this scheme in all races.
Ref<ColorGradeScheme> UsualScheme(Area area);
bool HasSky(Area area);

}  // namespace content

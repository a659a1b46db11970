#pragma once
#include "content/tracks/TrackMaker.h"

class ColorGradeScheme;
namespace engine {
class Light;
class ShaderValues;
}  // namespace engine

namespace content {

enum class Hour { Dusk, Day, HighCloud, Smog, Snow, Night, Tunnel, Showroom, Rain, Snowfall, Frost, Twilight, Tropics, Count };

// Light and air of a place at an hour. Colours are linear.
struct Scheme {
  struct Tone {
    uint32_t colour;  // share from 0 to 1
    float share;
  };
  Vector3 sunWay;  // towards the sun
  Vector3 sunColour, skyHigh, skyLow, sunHaze, ambientUp, ambientDown;
  float fogThickness;  // per metre
  float fogMost;       // 0 to 1
  float clouds, litWindows, wet, exposure;
  float fogStart = 0;                  // m from the eye
  float shadows = 1;                   // 0 to 1; up to .3 the sky shows no disc of its sun
  float saturation = 1, contrast = 1;  // of the developed picture
  Tone dark{0, 0}, bright{0, 0};       // what its dark and its bright parts are drawn to
  float carPaint = 0;                  // how much brighter than all else
  float snowOnRoad = 0;                // 0 to 1
  Vector4 cloudLay{1, 0, 0, 1};        // how clouds are stretched and turned: two rows
  Vector4 cloudRim{.46f, .78f, 0, 0};  // where they begin and are thickest in their noise; its place
};

Hour UsualHour(Area area);
Scheme SchemeOf(Area area, Hour hour);

// No two days are alike: where the sun stands at that hour, how warm its light is, how clear the air, and what clouds there are.
constexpr int daysThatDiffer = 30;
Scheme OnDay(Scheme usual, int day);  // 0: the usual one
Ref<ColorGradeScheme> OnDay(Ref<ColorGradeScheme> usual, int day);

// Gives it to the sun, to the values of a sky (a material of the shader "Sky", or those of all shaders), and to the colour
// scheme: for what stands apart from a race.
void SetScheme(const Scheme& scheme, Light& sun, ShaderValues& sky);

// The scheme that a race has there while it names none of its own, and always in places without a sky.
Ref<ColorGradeScheme> UsualScheme(Area area);
bool HasSky(Area area);

}  // namespace content

#pragma once
#include "content/tracks/TrackMaker.h"

namespace engine { class Light; class ShaderValues; }

namespace content {

enum class Hour { Dusk, Day, Overcast, Smog, Snow, Night, Tunnel, Showroom, Count };

// Light and air of a place at an hour. Colours are linear.
struct Scheme {
  Vector3 sunWay;                                      // towards the sun
  Vector3 sunColour, skyHigh, skyLow, sunHaze, ambientUp, ambientDown;
  float fogThickness;                                  // per metre
  float fogMost;                                       // 0 to 1
  float clouds, litWindows, wet, exposure;
  float fogStart = 0;                                  // m from the eye
};

Hour UsualHour(Area area);
Scheme SchemeOf(Area area, Hour hour);
Scheme Blend(const Scheme& from, const Scheme& to, float share);

// Gives it to the sun, to the values of a sky (a material of the shader "Sky", or those of all shaders), and to the colour scheme.
void SetScheme(const Scheme& scheme, Light& sun, ShaderValues& sky);

}  // namespace content

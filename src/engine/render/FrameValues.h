#pragma once
#include "engine/core/Maths.h"

namespace engine {

class Camera;

constexpr int maxLights = 12;

// Light and atmosphere of a picture, as shaders read them: the same layout as Frame in assets/shaders/frame.glsl, which explains
// each value. Colours are linear.
struct FrameValues {
  Matrix4 view, shadowView;
  Vector3 eye;
  float moment;
  Vector3 across;
  float lensNear;
  Vector3 upwards;
  float lensFar;
  Vector3 sunWay;
  float shadowStrength;
  Vector3 sunColour;
  float lightCount;
  Vector3 skyHigh;
  float clouds;
  Vector3 skyLow;
  float litWindows;
  Vector3 sunHaze;
  float wet;
  Vector3 ambientUp;
  float fogThickness;
  Vector3 ambientDown;
  float fogMost;
  Vector2 pixels;
  float fogStart, fogLumaGate;
  Vector2 shadowBias, hall;
  Vector3 travel;
  float samples;
  Vector4 darkTone, brightTone;
  Vector2 toneRims;
  float fogFloor, contrast;
  Vector4 cloudLay, cloudRim;
  alignas(16) Vector4 lightPlaces[maxLights], lightColours[maxLights], lightWays[maxLights];
};

// Sets the values that come from the sun and the lamps, the camera's sky, and the global values of the colour scheme.
void SetLighting(FrameValues& frame, const Camera& camera);

Vector3 LinearLight(Vector3 shown);  // shown: the colour as it is displayed

}  // namespace engine

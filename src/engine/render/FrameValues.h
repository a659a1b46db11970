#pragma once
#include "engine/core/Maths.h"

namespace engine {

class Camera;

constexpr int mostLights = 12;

// Light and air of a picture, as shaders read them: the same record as Frame in assets/shaders/frame.glsl, where each
// value is explained. Colours are linear light.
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
  alignas(16) Vector4 lightPlaces[mostLights], lightColours[mostLights], lightWays[mostLights];
};

// From the sun and the lamps, the camera's sky, and the global values of the colour scheme.
void SetLightAndAir(FrameValues& frame, const Camera& camera);

Vector3 LinearLight(Vector3 shown);

}  // namespace engine

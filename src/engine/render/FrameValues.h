#pragma once
#include "engine/core/Maths.h"

namespace engine {

class Camera;

constexpr int maxLights = 12;

// Light and atmosphere of a picture, as shaders read them: the same layout as Frame in assets/shaders/frame.glsl, which explains
// each value. Colours are linear.
struct FrameValues {
  Matrix4 viewProjection;
  Matrix4 shadowView;
  Vector3 eye;
  float time;
  Vector3 cameraRight;
  float nearPlane;
  Vector3 cameraUp;
  float farPlane;
  Vector3 sunDirection;
  float shadowStrength;
  Vector3 sunColor;
  float lightCount;
  Vector3 skyHigh;
  float clouds;
  Vector3 skyLow;
  float litWindows;
  Vector3 sunHaze;
  float wet;
  Vector3 ambientUp;
  float fogDensity;
  Vector3 ambientDown;
  float maxFog;
  Vector2 resolution;
  float fogStart;
  float fogLumaGate;
  Vector2 shadowBias;
  Vector2 hall;
  Vector3 cameraMovement;
  float samples;
  Vector4 darkTone;
  Vector4 brightTone;
  Vector2 toneLimits;
  float fogFloor;
  float contrast;
  Vector4 cloudTransform;
  Vector4 cloudThresholds;
  alignas(16) Vector4 lightPositions[maxLights], lightColors[maxLights], lightDirections[maxLights];
};

// Sets the values that come from the sun and the lamps, the camera's sky, and the global values of the colour scheme.
void SetLighting(FrameValues& frame, const Camera& camera);

Vector3 LinearLight(Vector3 shown);  // shown: the colour as it is displayed

}  // namespace engine

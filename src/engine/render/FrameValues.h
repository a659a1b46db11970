#pragma once
#include "engine/core/Color.h"
#include "engine/core/Maths.h"

namespace engine {

class Camera;

constexpr int maxLights = 12;  // as in frame.glsl

// Light and atmosphere of a picture, as shaders read them: the same layout as Frame in assets/shaders/frame.glsl, which explains
// each value. (There, "colour" is spelled with a u.) Colours are linear.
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
  float lightCount;  // as a float, like all numbers for shaders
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
  float fogLumaGate;   // brightness from which lights shine through the fog
  Vector2 shadowBias;  // m: towards the sun, and away from the surface
  Vector2 hall;        // height of the floor and of the ceiling above it, in m; 0: there is a sky
  Vector3 cameraMovement;
  float samples;
  Vector4 darkTone;
  Vector4 brightTone;
  Vector2 toneLimits;
  float fogFloor;
  float contrast;
  Vector4 cloudTransform;
  Vector4 cloudThresholds;
  // alignas: the layout std140 begins arrays at a multiple of 16 bytes
  alignas(16) Vector4 lightPositions[maxLights];  // w: range, m
  Vector4 lightColors[maxLights];
  Vector4 lightDirections[maxLights];  // direction of a beam; 0 for light in all directions

  bool IsInHall() const { return hall.y > 0; }
};

// Sets the values that come from the sun and the lamps, the camera's sky, and the global values of the colour scheme.
void SetLighting(FrameValues& frame, const Camera& camera);

Vector3 LinearLight(Vector3 shown);  // shown: the colour as it is displayed
inline Vector3 LinearLight(Color shown) { return LinearLight(Vector3(shown.r, shown.g, shown.b)); }

}  // namespace engine

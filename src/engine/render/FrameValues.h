#pragma once
#include "engine/core/Color.h"
#include "engine/core/Maths.h"

namespace engine {

class Camera;

constexpr int maxLights = 12;  // as in frame.glsl

// Light and atmosphere of a picture, as shaders read them: the same layout as Frame in assets/shaders/frame.glsl, which explains
// the values that have no comment here. (There, "colour" is spelled with a u.) Colours are linear.
struct FrameValues {
  Matrix4 viewProjection;
  Matrix4 shadowView;  // from the world to the shadow map
  Vector3 eye;
  float time;  // see ShaderTime
  Vector3 cameraRight;
  float nearPlane;
  Vector3 cameraUp;
  float farPlane;
  Vector3 sunDirection;
  float shadowStrength;
  Vector3 sunColor;
  float lightCount;  // as a float, like all numbers for shaders
  Vector3 skyHigh;   // colour of the air overhead
  float clouds;      // how opaque they are, from 0 to 1
  Vector3 skyLow;    // colour of the air at the horizon
  float litWindows;
  Vector3 sunHaze;  // added to the air around the sun
  float wet;
  Vector3 ambientUp;  // light on faces that look up
  float fogDensity;
  Vector3 ambientDown;  // light on faces that look down
  float maxFog;
  Vector2 resolution;
  float fogStart;     // m from the eye
  float fogLumaGate;  // brightness from which lights shine through the fog
  Vector2 shadowBias;
  Vector2 hall;  // heights of the floor and of the ceiling above it, in m; 0: there is a sky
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

// Returns the game time in s, for movements in shaders. It restarts each hour, since a large float would be too coarse.
float ShaderTime();

// Sets the values for sun, lamps, sky, colours and fog. They depend on frame.eye, which has to be set.
void SetLighting(FrameValues& frame, const Camera& camera);

Vector3 LinearLight(Vector3 shown);  // shown: the colour as it is displayed
inline Vector3 LinearLight(Color shown) { return LinearLight(Vector3(shown.r, shown.g, shown.b)); }

}  // namespace engine

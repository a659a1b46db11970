#pragma once
#include "engine/core/Color.h"
#include "engine/core/Maths.h"

namespace engine {

class Camera;

constexpr int maxLights = 12;  // as in assets/shaders/frame.glsl

// Values of a picture for all shaders: camera, light and atmosphere. Colours are linear, lengths are in metres.
//
// The layout is that of Frame in assets/shaders/frame.glsl. There, vectors begin at a multiple of 16 bytes, so a number follows
// each vector of three.
struct FrameValues {
  Matrix4 viewProjection;   // from the world to the picture
  Matrix4 shadowView;       // from the world to the shadow map
  Vector3 eye;              // position of the camera
  float time;               // see ShaderTime
  Vector3 cameraRight;      // the picture's horizontal axis in the world
  float nearPlane;          // distance from the eye
  Vector3 cameraUp;         // the picture's vertical axis in the world
  float farPlane;           // distance from the eye
  Vector3 sunDirection;     // towards the sun
  float shadowStrength;     // 0 to 1
  Vector3 sunColor;         // black: there is no sun
  float lightCount;         // number of lamps in the lists below
  Vector3 skyHigh;          // colour of the air overhead
  float clouds;             // their opacity, from 0 to 1
  Vector3 skyLow;           // colour of the air at the horizon
  float litWindows;         // 0 by day, 1 at night
  Vector3 sunHaze;          // added to the air around the sun
  float wet;                // how strongly roads reflect
  Vector3 ambientUp;        // light on faces that look up
  float fogDensity;         // per metre
  Vector3 ambientDown;      // light on faces that look down
  float maxFog;             // maximum opacity of the fog; below 1, distant objects stay visible
  Vector2 resolution;       // pixels
  float fogStart;           // distance from the eye
  float fogLumaGate;        // brightness from which lights shine through the fog
  Vector2 shadowBias;       // offsets for look-ups in the shadow map: towards the sun, and away from the surface
  Vector2 hall;             // heights of the floor and of the ceiling above it; a ceiling of 0: there is a sky
  Vector3 cameraMovement;   // since the last frame
  float samples;            // samples per pixel
  Vector4 darkTone;         // tint for dark colours, with its strength in w
  Vector4 brightTone;       // the same for bright colours
  Vector2 toneLimits;       // 1 / brightness up to which colours are dark; brightness from which they are bright
  float fogFloor;           // height at which the fog settles
  float contrast;           // of materials; 1: unchanged
  Vector4 cloudTransform;   // stretching and rotation of the clouds: two rows of a matrix
  Vector4 cloudThresholds;  // noise values at which clouds begin and are thickest; offset of the noise
  // alignas: the layout std140 begins arrays at a multiple of 16 bytes
  alignas(16) Vector4 lightPositions[maxLights];  // w: range
  Vector4 lightColors[maxLights];
  Vector4 lightDirections[maxLights];  // direction of a beam; 0 for light in all directions

  bool IsInHall() const { return hall.y > 0; }
};

// Returns the game time in s, for movements in shaders. It restarts each hour, since a large float would be too coarse.
float ShaderTime();

// Sets the values for sun, lamps, sky, colours and fog. frame.eye has to be set before.
void SetLighting(FrameValues& frame, const Camera& camera);

// Converts a colour as it is displayed to linear light.
Vector3 LinearLight(Vector3 shown);
inline Vector3 LinearLight(Color shown) { return LinearLight(Vector3(shown.r, shown.g, shown.b)); }

}  // namespace engine

#pragma once
#include <algorithm>
#include "engine/core/EnumNames.h"
#include "engine/render/Camera.h"
#include "engine/window/Screen.h"
#include "toolkit/framework/DeviceScreen.h"

// The format of the picture, and positions and sizes in it.

ENUM(ScreenFormat, Landscape, Portrait)

// Call this before the race, since its camera uses other fields of view in portrait format.
inline void SetScreenFormat(ScreenFormat format) {
  constexpr int longSide = 1920, shortSide = 1080;  // pixels
  if (format == ScreenFormat::Landscape) engine::Screen::SetDeviceSize(longSide, shortSide);
  else engine::Screen::SetDeviceSize(shortSide, longSide);
  Kovra::DeviceScreen::CheckAndDispatchScreenChanges();
}

// Returns the distance from a position in the picture to its nearest edge, as a share of the picture's width or height. Negative:
// outside. viewportPosition: the result of Camera::WorldToViewport
inline float DistanceToEdge(engine::Vector3 viewportPosition) {
  return std::min({viewportPosition.x, viewportPosition.y, 1 - viewportPosition.x, 1 - viewportPosition.y});
}

// Returns whether the point is within the picture, even if something hides it.
inline bool IsInPicture(const engine::Camera& camera, engine::Vector3 point) {
  const engine::Vector3 viewportPosition = camera.WorldToViewport(point);
  const bool isInFrontOfCamera = viewportPosition.z > 0;
  return isInFrontOfCamera && DistanceToEdge(viewportPosition) >= 0;
}

// Returns how wide an object appears, as a share of the picture's width. width: m
inline float WidthInPicture(const engine::Camera& camera, engine::Vector3 center, float width) {
  const engine::Vector3 toEdge = camera.object->Transform()->Right() * (width / 2);
  return camera.WorldToViewport(center + toEdge).x - camera.WorldToViewport(center - toEdge).x;
}

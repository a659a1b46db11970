/*
 * Switches for rain and snow on a camera, each only passing its name to engine::NotBuilt. Bind
 * does likewise and then returns nullptr, so its callers must cope with no component.
 */
#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Transform.h"

// Rain and snow around a camera.
class CameraWeatherFx : public engine::Component {
 public:
  void SetRainControllerActive(bool) { engine::NotBuilt("CameraWeatherFx::SetRainControllerActive"); }
  void SetSnowControllerSetAirParticlesActive(bool) { engine::NotBuilt("CameraWeatherFx::SetSnowControllerSetAirParticlesActive"); }
  static engine::Ref<CameraWeatherFx> Bind(engine::Ref<engine::Transform>) { return engine::NotBuilt("CameraWeatherFx::Bind"), nullptr; }
};

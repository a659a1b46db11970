#pragma once
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

namespace KovraEngine {

// How a car's body leans on its wheels.
struct CarBodyDynamicsSettings {
  float bodyRollAngleMax = 8;                              // degrees, at full steering
  float bodyPitchAngleMax = 0;                             // degrees that the nose dips at full steering
  float bodyRollSteeringEase = 4, bodyRollReturnEase = 3;  // share of the way in a second: while steering, and back
  void Declare(engine::Declaration& d);
};

// Where the settings come from: the car's own component, or that of its body.
struct ICarBodyDynamicsProvider {
  virtual ~ICarBodyDynamicsProvider() = default;
  virtual CarBodyDynamicsSettings GetSettings() const = 0;
};

// The player's: by the way of steering.
class PlayerCarBodyDynamics : public engine::Component, public ICarBodyDynamicsProvider {
 public:
  CarBodyDynamicsSettings GetSettings() const override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  void OnControlsChanged();
  CarBodyDynamicsSettings m_DragSteeringSettings, m_TapSteeringSettings;
};

class AICarBodyDynamics : public engine::Component, public ICarBodyDynamicsProvider {
 public:
  CarBodyDynamicsSettings GetSettings() const override { return m_Settings; }
  void Declare(engine::Declaration& d) override;

 private:
  CarBodyDynamicsSettings m_Settings;
};

}  // namespace KovraEngine

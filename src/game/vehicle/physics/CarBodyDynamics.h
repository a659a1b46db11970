#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// How far and how fast a car's body leans on its springs. This is only visible, and doesn't affect the driving.
struct CarBodyDynamicsSettings {
  float bodyRollAngleMax = 8;      // degrees, at full steering
  float bodyPitchAngleMax = 0;     // degrees that the nose dips at full steering
  float bodyRollSteeringEase = 4;  // speed of leaning while the car is steered: share of the remaining angle per s
  float bodyRollReturnEase = 3;    // the same while the car drives straight on
  void Declare(engine::Declaration& d);
};

// Component with the settings of a car, on the car's object or on its vehicle. DriftHandling reads them.
struct ICarBodyDynamicsProvider {
  virtual ~ICarBodyDynamicsProvider() = default;
  virtual CarBodyDynamicsSettings GetSettings() const = 0;
};

// Settings for the player's car, which depend on the steering mode.
class PlayerCarBodyDynamics : public engine::Component, public ICarBodyDynamicsProvider {
 public:
  CarBodyDynamicsSettings GetSettings() const override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void OnControlsChanged();
  CarBodyDynamicsSettings m_DragSteeringSettings;
  CarBodyDynamicsSettings m_TapSteeringSettings;
};

// Settings for all other cars.
class AICarBodyDynamics : public engine::Component, public ICarBodyDynamicsProvider {
 public:
  CarBodyDynamicsSettings GetSettings() const override { return m_Settings; }
  void Declare(engine::Declaration& d) override;

 private:
  CarBodyDynamicsSettings m_Settings;
};

}  // namespace KovraEngine

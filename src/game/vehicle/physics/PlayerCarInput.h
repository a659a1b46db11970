#pragma once
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/SteeringDriver.h"

namespace KovraEngine {

// Input of the player's car. It uses the steering mode from the settings, and switches immediately when they change.
class PlayerCarInput : public CarInput {
 public:
  eSteeringType SteeringControl() const { return m_SteeringControl; }
  engine::Ref<KovraEngine::SteeringDriver> SteeringDriver() const { return mSteeringDriver; }
  void BindSteeringDriver(eSteeringType driverType);                         // uses this mode until the settings change
  void BindSteeringDriver(engine::Ref<KovraEngine::SteeringDriver> driver);  // the driver has to be a component of the same object
  bool HasInput() const override { return mSteeringDriver->Input()->HasInput(); }  // true while a finger or a key steers
  bool HasControl();  // false after a crash, and while the AI or a scripted sequence steers

  void AtCreation() override;
  void EachFrame() override { ProcessInput(); }

 protected:
  void OnDestroyed() override;
  void OnCarRespawned(engine::Vector3) override { mSteeringDriver->ClearSteering(); }

 private:
  void OnUserControlsChanged();
  void ProcessInput();
  void UsePedals(const ISteeringInput& input);

  // Chosen in the settings
  eSteeringType m_SteeringControl = eSteeringType::Tap;
  eBoostControlType m_BoostControl = eBoostControlType::SwipeUp;

  // In use. BindSteeringDriver can override the settings.
  eSteeringType mActiveSteeringType = eSteeringType::Tap;
  engine::Ref<KovraEngine::SteeringDriver> mSteeringDriver;  // set from AtCreation on
};

}  // namespace KovraEngine

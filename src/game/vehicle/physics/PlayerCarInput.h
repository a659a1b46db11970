#pragma once
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/SteeringDriver.h"

namespace KovraEngine {

// The player at the wheel, steering the way that the settings say; a change there counts at once.
class PlayerCarInput : public CarInput {
 public:
  eSteeringType SteeringControl() const { return m_SteeringControl; }
  engine::Ref<KovraEngine::SteeringDriver> SteeringDriver() const { return mSteeringDriver; }
  void BindSteeringDriver(eSteeringType driverType);
  void BindSteeringDriver(engine::Ref<KovraEngine::SteeringDriver> driver);  // of the same object, until the settings change
  bool HasInput() const override;
  bool HasControl();  // neither a crash nor the computer has taken the wheel

  void AtCreation() override;
  void EachFrame() override { ProcessInput(); }

 protected:
  void OnDestroyed() override;
  void OnCarRespawned(engine::Vector3) override {
    if (mSteeringDriver) mSteeringDriver->ClearSteering();
  }

 private:
  void ProcessInput();
  void OnUserControlsChanged();

  engine::Ref<KovraEngine::SteeringDriver> mSteeringDriver;
  eSteeringType mActiveSteeringType = eSteeringType::Tap, m_SteeringControl = eSteeringType::Tap;
  eBoostControlType m_BoostControl = eBoostControlType::SwipeUp;
};

}  // namespace KovraEngine

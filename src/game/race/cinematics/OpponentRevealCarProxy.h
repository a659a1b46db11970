#pragma once
#include "core/Ranges.h"
#include "engine/animation/Animator.h"
#include "engine/core/Routine.h"

class CameraImpulseAsset;

namespace KovraEngine {

class DriftCar;
class VehicleAnimationSwapper;
namespace Vehicles {
class Vehicle;
}

namespace Cinematics::OpponentReveal {

// Controls one car of the grid during a cutscene: the proxy's animation moves its vehicle on to the grid, with bursts of nitro.
// Afterwards the race gets the car back at rest. Each proxy is used for one car.
class OpponentRevealCarProxy : public engine::Component {
 public:
  struct NitroSettings {
    // Times in s: before the first burst, of each burst, and between bursts.
    FloatRange InitialDelay{.5f, 1};
    FloatRange Duration{.3f, .6f};
    FloatRange Frequency{.8f, 1.5f};

    engine::Ref<CameraImpulseAsset> CameraShake;  // shakes the camera with each burst of nitro
    float Angle = 0;                              // degrees by which the flames point down
    void Declare(engine::Declaration& d);
  };

  void Bind(engine::Ref<DriftCar> car);
  void Unbind();
  engine::Ref<DriftCar> Car() const { return mCar; }
  void TriggerRollIn() { m_Animator->SetTrigger("RollIn"); }
  void TriggerNitro();  // called by the animation

  // ---- set in the scene
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<VehicleAnimationSwapper> m_AnimationSwapper;
  NitroSettings m_NitroSettings;

  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine NitroBursts();
  void SetNitro(bool on);
  engine::Ref<DriftCar> mCar;
  engine::Ref<Vehicles::Vehicle> mVehicle;
  engine::Ref<engine::SceneObject> mOriginalParent;
  engine::Ref<engine::RunningRoutine> mNitroSequence;
};

}  // namespace Cinematics::OpponentReveal
}  // namespace KovraEngine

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

// Lets an animation drive a race car to its place on the grid, with bursts of nitro. Bind lends the car to the animation; Unbind
// gives it back to the race, at rest.
class OpponentRevealCarProxy : public engine::Component {
 public:
  struct NitroSettings {
    FloatRange InitialDelay{.5f, 1};  // s before the first burst
    FloatRange Duration{.3f, .6f};    // s of each burst
    FloatRange Frequency{.8f, 1.5f};  // in spite of its name, the pause in s between two bursts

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

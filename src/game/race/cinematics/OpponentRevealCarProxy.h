#pragma once
#include "core/RandomNorv.h"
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

// Takes one car of the grid over for a film: its vehicle rolls in as the proxy's animation has it, with bursts of nitro; then
// the race gets it back, at rest.
class OpponentRevealCarProxy : public engine::Component {
 public:
  struct NitroSettings {
    FloatRange InitialDelay{.5f, 1}, Duration{.3f, .6f}, Frequency{.8f, 1.5f};  // s: before the first, of each, between two
    engine::Ref<CameraImpulseAsset> CameraShake;                                // with each
    float Angle = 0;                                                            // degrees that the flames point down
    void Declare(engine::Declaration& d);
  };

  void Bind(engine::Ref<DriftCar> car);
  void Unbind();
  engine::Ref<DriftCar> Car() const { return mCar; }
  void TriggerRollIn() { m_Animator->SetTrigger("RollIn"); }
  void TriggerNitro();  // the animation's

  // ---- set in the scene
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<VehicleAnimationSwapper> m_AnimationSwapper;
  NitroSettings m_NitroSettings;

  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Burst();
  void SetNitro(bool on);
  engine::Ref<DriftCar> mCar;
  engine::Ref<Vehicles::Vehicle> mVehicle;
  engine::Ref<engine::SceneObject> mOriginalParent;
  std::string mOriginalName;
  engine::Ref<engine::RunningRoutine> mNitroSequence;
};

}  // namespace Cinematics::OpponentReveal
}  // namespace KovraEngine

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

// Shows how a race car rolls to its place on the grid, with bursts of nitro: an animation moves the car's vehicle, while the car
// itself already stands on the grid. OpponentRevealRaceIntro creates a proxy for each car.
class OpponentRevealCarProxy : public engine::Component {
 public:
  struct NitroSettings {
    FloatRange InitialDelay{.5f, 1};  // s before the first burst
    FloatRange Duration{.3f, .6f};    // s of each burst
    FloatRange Frequency{.8f, 1.5f};  // in spite of its name, the pause in s between two bursts

    engine::Ref<CameraImpulseAsset> CameraShake;  // shakes the camera at the beginning of each burst
    float Angle = 0;                              // degrees by which the flames point down
    void Declare(engine::Declaration& d);
  };

  void Bind(engine::Ref<DriftCar> car);                       // hands the vehicle over to the animation
  void TriggerRollIn() { m_Animator->SetTrigger("RollIn"); }  // starts the animation
  void Unbind();                                              // returns the vehicle to the car, which can then drive
  engine::Ref<DriftCar> Car() const { return mCar; }
  void TriggerNitro();  // called by the animation

  // ---- set in the scene
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<VehicleAnimationSwapper> m_AnimationSwapper;
  NitroSettings m_NitroSettings;

  void Declare(engine::Declaration& d) override;

 private:
  void ReturnVehicle();

  engine::Routine NitroBursts();
  void StopNitro();
  void SetNitro(bool on);
  void RevEngine(bool on);  // false: lets the engine idle

  engine::Ref<DriftCar> mCar;  // null while the proxy isn't in use
  engine::Ref<Vehicles::Vehicle> mVehicle;
  engine::Ref<engine::SceneObject> mOriginalParent;    // of the vehicle
  engine::Ref<engine::RunningRoutine> mNitroSequence;  // runs NitroBursts
};

}  // namespace Cinematics::OpponentReveal
}  // namespace KovraEngine

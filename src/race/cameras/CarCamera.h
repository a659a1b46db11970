/*
 * The chase camera's interface to the race: a car to follow, a rotation to read, and calls for
 * shakes, knocks and boosts. The effect calls only pass their names to engine::NotBuilt; Reset
 * also stores its subject first.
 */
#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Transform.h"

namespace KovraEngine { class DriftCar; }

// The chase camera.
class CarCamera : public engine::Component {
 public:
  engine::Ref<KovraEngine::DriftCar> cameraSubject;    // the car it follows
  // Taken from this component's own object. CarCameraSequence.cpp writes its shots to the
  // transform of _renderCamera instead, so this is the direction to use for gameplay.
  engine::Quaternion NormalGameplayRotation() const { return object->Transform()->Rotation(); }  // without sequences

  void Reset(engine::Ref<KovraEngine::DriftCar> subject) { cameraSubject = subject; engine::NotBuilt("CarCamera::Reset"); }
  bool IsLimitCameraShake() const { return engine::NotBuilt("CarCamera::IsLimitCameraShake"); }
  void Rumble(float) { engine::NotBuilt("CarCamera::Rumble"); }
  void ShakeBroad(float, float) { engine::NotBuilt("CarCamera::ShakeBroad"); }
  void BoostStart() { engine::NotBuilt("CarCamera::BoostStart"); }
  void BoostStartShake(float, bool, float) { engine::NotBuilt("CarCamera::BoostStartShake"); }
  void ResetBoostOutTimer(bool) { engine::NotBuilt("CarCamera::ResetBoostOutTimer"); }
  void WallKnock(float, float, bool, bool, float) { engine::NotBuilt("CarCamera::WallKnock"); }
  void WallGrind(float) { engine::NotBuilt("CarCamera::WallGrind"); }
  void HitSmashable(float) { engine::NotBuilt("CarCamera::HitSmashable"); }
  void HitRival(float) { engine::NotBuilt("CarCamera::HitRival"); }
  void GroundSlam(float) { engine::NotBuilt("CarCamera::GroundSlam"); }
};

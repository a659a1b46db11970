#pragma once
#include <string>
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/EnumNames.h"
#include "game/race/cinematics/CarStandIn.h"

namespace engine {
class RigidBody;
class TimelineDirector;
}  // namespace engine

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Timeline {

// A timeline moves the object of this component, and a car of the running race follows the object. When released, the car keeps the
// speed of this movement.
class AnimatedCar : public engine::Component {
 public:
  ENUM_IN_CLASS(Binding, None, PlayerCar, RivalCar)

  void Bind();
  void BindCar(engine::Ref<DriftCar> car);
  void UnBind();
  static engine::Ref<DriftCar> RivalAt(int index);  // clamped to the last rival; null if there are none

  // ---- set in the scene
  Binding bind = Binding::PlayerCar;  // the car that Bind takes; None: only BindCar binds a car
  int rivalIndex = 0;
  engine::Ref<engine::Transform> carTransform;  // the stand-in, hidden while a car is bound
  // Moves the real vehicle to the stand-in's place, so that the animation also moves its parts. It then stays bound when this
  // object is switched off.
  bool reparentCar = false;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override { Bind(); }
  void AtDisable() override {
    if (!reparentCar) UnBind();
  }
  void EachStep() override;
  void AfterFrame() override;

  // ---- not used by the game yet: timeline tracks that move parts of the vehicle instead of the stand-in's parts
  struct AnimatorBind {
    engine::Ref<engine::Animator> source;  // animator of the stand-in's part
    std::string track;
    std::string bindingPath;                      // path of the vehicle's part, relative to the vehicle
    engine::Ref<engine::Animator> boundAnimator;  // the vehicle's animator while bound
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::TimelineDirector> rebindDirector;
  std::vector<AnimatorBind> bindings;

 private:
  void ReplaceStandIn();
  void ReleaseVehicle();
  void RebindParts(engine::SceneObject& vehicle);  // not used by the game yet
  void DisablePartAnimators();                     // not used by the game yet

  engine::Ref<engine::Animator> animator;
  CarStandIn standInReplacement;
  engine::Ref<DriftCar> activeCar;
  engine::Ref<engine::RigidBody> activeCarRigidbody;  // the car's own body
  engine::Ref<engine::RigidBody> rb;                  // this object's body, which replaces the car's own while it is bound

  // Movement of this object, which the car keeps when it is released.
  engine::Vector3 velocity{0};         // m/s
  engine::Vector3 angularVelocity{0};  // rad/s
  engine::Vector3 previousPosition{0};
};

}  // namespace KovraEngine::Timeline

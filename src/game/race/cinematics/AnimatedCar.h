#pragma once
#include <string>
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/EnumNames.h"
#include "game/race/cinematics/StandInReplacement.h"

namespace engine {
class RigidBody;
class TimelineDirector;
}  // namespace engine

namespace KovraEngine {
class DriftCar;
class DriftHandling;
}  // namespace KovraEngine

namespace KovraEngine::Timeline {

// An animated object that moves a car of the running race while the car is bound to it. A released car keeps the object's speed.
class AnimatedCar : public engine::Component {
 public:
  ENUM_IN_CLASS(Binding, None, PlayerCar, RivalCar)

  void Bind();  // binds the car that `bind` selects; called whenever this object is activated
  void BindCar(engine::Ref<DriftCar> car);
  void UnBind();                                    // releases the car
  static engine::Ref<DriftCar> RivalAt(int index);  // clamped to the last rival; null if there are none

  // ---- set in the scene
  Binding bind = Binding::PlayerCar;            // None: only BindCar binds a car
  int rivalIndex = 0;                           // for Binding::RivalCar
  engine::Ref<engine::Transform> carTransform;  // the car's stand-in, a child of this object; hidden while a car is bound
  // Moves the visible part of the car to the stand-in's place, so that the animation also moves its parts. The car then stays bound
  // when this object is deactivated, until UnBind is called.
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
  void ReplaceBody(DriftHandling& handling);  // the car's handling uses this object's body
  void RestoreBody(DriftHandling& handling);
  void FollowObject();  // moves the car to this object
  void ReplaceStandIn();
  void ReleaseVehicle();

  // ---- not used by the game yet
  void RebindParts(engine::SceneObject& vehicle);
  void DisablePartAnimators();

  engine::Ref<engine::Animator> animator;             // of this object; null if it has none
  engine::Ref<engine::RigidBody> rb;                  // body of this object
  engine::Ref<DriftCar> activeCar;                    // the bound car; null if there is none
  engine::Ref<engine::RigidBody> activeCarRigidbody;  // the bound car's own body
  StandInReplacement standInReplacement;

  // ---- movement of this object, which the car keeps when it is released
  engine::Vector3 velocity{0};          // m/s
  engine::Vector3 angularVelocity{0};   // rad/s
  engine::Vector3 previousPosition{0};  // in the previous frame
};

}  // namespace KovraEngine::Timeline

#pragma once
#include <string>
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/Transform.h"

namespace engine {
class RigidBody;
class TimelineDirector;
}  // namespace engine

// Components that connect a timeline, which was made with stand-ins, to the cars of the running race.
namespace KovraEngine {
class DriftCar;
}
namespace KovraEngine::Timeline {

// Moves a race car along with its object, which a timeline animates. The car follows each step, and keeps its speed when released.
class AnimatedCar : public engine::Component {
 public:
  ENUM_IN_CLASS(Binding, None, PlayerCar, RivalCar)
  // A part of the real vehicle that a timeline track animates instead of the stand-in's part.
  struct AnimatorBind {
    engine::Ref<engine::Animator> source;  // animator of the stand-in's part
    std::string track;
    std::string bindingPath;                      // relative to the vehicle
    engine::Ref<engine::Animator> boundAnimator;  // the vehicle's animator while bound
    void Declare(engine::Declaration& d);
  };
  static constexpr const char* TEMP_CAR_NAME = "_CAR_";  // temporary name of the stand-in while the real car has its name

  void Bind();
  void BindCar(engine::Ref<DriftCar> car);
  void UnBind();

  // ---- set in the scene
  Binding bind = Binding::PlayerCar;
  int rivalIndex = 0;                           // clamped to the last rival
  engine::Ref<engine::Transform> carTransform;  // the stand-in
  bool reparentCar = false;  // moves the real vehicle to the stand-in's place, so that its parts are animated, too

  // Director whose tracks are rebound to the vehicle's parts; null if this object's own animator moves them.
  engine::Ref<engine::TimelineDirector> rebindDirector;
  std::vector<AnimatorBind> bindings;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override { Bind(); }
  void AtDisable() override {
    if (!reparentCar) UnBind();  // a reparented car stays bound until UnBind is called
  }
  void EachStep() override;
  void AfterFrame() override;

 private:
  void ReplaceStandIn();
  void RebindParts(engine::SceneObject& vehicle);
  void ReleaseVehicle();
  engine::Ref<engine::Animator> animator;
  engine::Ref<engine::RigidBody> rb;
  engine::Ref<engine::RigidBody> activeCarRigidbody;
  engine::Ref<DriftCar> activeCar;
  engine::Vector3 velocity{0};          // m/s
  engine::Vector3 angularVelocity{0};   // rad/s
  engine::Vector3 previousPosition{0};  // m
  std::string carTransformName;
};

// Makes its object follow an object of the race: a car, or any object with a tag.
class TimelineObjectBind : public engine::Component {
 public:
  ENUM_IN_CLASS(Binding, None, PlayerCar, RivalCar, Custom, Tag)
  ENUM_IN_CLASS(UpdateMethod, EachFrame, AfterFrame, EachStep)
  enum Mask { Position = 1, Rotation = 2, Scale = 4 };

  void UnBind() {
    target = nullptr;
    SetEnabled(false);
  }
  bool TryGetTarget(engine::Ref<engine::Transform>& to) {
    if (!target) target = GetBindTarget();
    to = target;
    return bool(to);
  }
  engine::Ref<engine::Transform> GetBindTarget() const;  // null if not found

  // ---- set in the scene
  Binding bind = Binding::None;
  int mask = Position | Rotation;  // parts of the pose that follow the target
  UpdateMethod update = UpdateMethod::EachFrame;
  int rivalIndex = 0;
  engine::Ref<engine::Transform> customTarget;
  std::string customTag;
  std::string childPath;                                         // relative to the found object
  std::vector<engine::Ref<engine::SceneObject>> disableObjects;  // stand-ins to hide

  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override { target = nullptr; }
  void EachFrame() override {
    if (update == UpdateMethod::EachFrame) Follow();
  }
  void AfterFrame() override {
    if (update == UpdateMethod::AfterFrame) Follow();
  }
  void EachStep() override {
    if (update == UpdateMethod::EachStep) Follow();
  }

  // ---- not called by the game yet
  void ReBind() {
    target = nullptr;
    SetEnabled(true);
    Follow();
  }

 private:
  void Follow();
  engine::Ref<engine::Transform> target;
};

}  // namespace KovraEngine::Timeline

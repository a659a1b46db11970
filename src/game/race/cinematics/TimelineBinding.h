#pragma once
#include "engine/animation/Animator.h"
#include "engine/core/Transform.h"

namespace engine {
class RigidBody;
class TimelineDirector;
}  // namespace engine

// What ties a timeline, made with stand-ins, to the cars of the race that runs.
namespace KovraEngine {
class DriftCar;
}
namespace KovraEngine::Timeline {

// Its object, moved by a timeline, takes a race car along: the car follows each step, and leaves with the speed that it had.
class AnimatedCar : public engine::Component {
 public:
  ENUM_IN_CLASS(Binding, None, PlayerCar, RivalCar)
  // A part of the real vehicle that a track of the timeline moves, in place of the stand-in's.
  struct AnimatorBind {
    engine::Ref<engine::Animator> source;         // the stand-in's
    std::string track, bindingPath;               // the second: below the vehicle
    engine::Ref<engine::Animator> boundAnimator;  // the vehicle's, while it is in place
    void Declare(engine::Declaration& d);
  };
  static constexpr const char* TEMP_CAR_NAME = "_CAR_";  // the stand-in's, while the real one has its name

  void Bind();
  void BindCar(engine::Ref<DriftCar> car);
  void UnBind();

  // ---- set in the scene
  Binding bind = Binding::PlayerCar;
  int rivalIndex = 0;                                    // beyond the last: the last
  engine::Ref<engine::Transform> carTransform;           // the stand-in
  bool reparentCar = false;                              // the real vehicle goes in its place, so that its parts are animated too
  engine::Ref<engine::TimelineDirector> rebindDirector;  // whose tracks they are, where no animator of this object moves them
  std::vector<AnimatorBind> bindings;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override { Bind(); }
  void AtDisable() override {
    if (!reparentCar) UnBind();
  }
  void EachStep() override;
  void AfterFrame() override;

 private:
  void ReplaceVehicle();
  void RebindParts(engine::SceneObject& vehicle);
  void ReleaseVehicle();
  engine::Ref<engine::Animator> animator;
  engine::Ref<engine::RigidBody> rb, activeCarRigidbody;
  engine::Ref<DriftCar> activeCar;
  engine::Vector3 velocity{0}, angularVelocity{0}, lastPlace{0};  // m/s; rad/s; m
  std::string carTransformName;
};

// Its object follows something of the race: a car, or whatever has a tag.
class TimelineObjectBind : public engine::Component {
 public:
  ENUM_IN_CLASS(Binding, None, PlayerCar, RivalCar, Custom, Tag)
  ENUM_IN_CLASS(UpdateMethod, EachFrame, AfterFrame, EachStep)
  enum Mask { Position = 1, Rotation = 2, Scale = 4 };

  void ReBind() {
    target = nullptr;
    SetEnabled(true);
    Follow();
  }
  void UnBind() {
    target = nullptr;
    SetEnabled(false);
  }
  bool TryGetTarget(engine::Ref<engine::Transform>& to) { return bool(to = target ? target : target = GetBindTarget()); }
  engine::Ref<engine::Transform> GetBindTarget() const;  // none

  // ---- set in the scene
  Binding bind = Binding::None;
  int mask = Position | Rotation;
  UpdateMethod update = UpdateMethod::EachFrame;
  int rivalIndex = 0;
  engine::Ref<engine::Transform> customTarget;
  std::string customTag, childPath;                              // the second: below what was found
  std::vector<engine::Ref<engine::SceneObject>> disableObjects;  // that stood in for it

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

 private:
  void Follow();
  engine::Ref<engine::Transform> target;
};

// Places and launches the race's cars as a timeline begins.
class TimelineCarIntro : public engine::Component {
 public:
  ENUM_IN_CLASS(CarType, AllCars, AllRivals, Player, Rival, AnyCar)
  struct CarSettings {
    CarType car = CarType::AllCars;
    int carIndex = 0;  // of all cars, the player's first
    bool overrideSpawn = false;
    int spawnIndex = 0;                                           // of the level's places
    float speedMultiplier = 0;                                    // of the top speed
    engine::Vector3 offset{0}, rotation{0}, velocityRotation{0};  // m; degrees
    void Declare(engine::Declaration& d);
  };
  std::vector<CarSettings> cars;
  void Apply();
  void Declare(engine::Declaration& d) override;
  void AtEnable() override { Apply(); }
};

}  // namespace KovraEngine::Timeline

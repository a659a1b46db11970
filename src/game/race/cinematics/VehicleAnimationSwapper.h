#pragma once
#include <string>
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"
#include "toolkit/framework/Transition.h"

namespace KovraEngine {

namespace Vehicles {
class Vehicle;
}

// Replaces the placeholder in an animated scene with a real car. The car takes over the placeholder's name and position, so that
// the animation moves it. Also starts the animation, with timed sounds.
class VehicleAnimationSwapper : public engine::Component {
 public:
  static constexpr const char* PARAM_START_ANIMATION = "StartAnimation";
  struct SoundCue {
    std::string soundID;  // id in the sounds sheet
    float timing = 0;     // s of real time after the start
    bool played = false;
    void Declare(engine::Declaration& d);
  };

  void ReplaceWithVehicle(engine::Ref<Vehicles::Vehicle> vehicle);
  // A null parent moves the car to the scene root; returns false if there was no car.
  bool ReleaseVehicle(engine::Ref<engine::SceneObject> newVehicleParent);
  void DestroyActiveVehicle();
  engine::Ref<Vehicles::Vehicle> ActiveVehicle() const { return activeVehicle; }

  void TriggerAnimation();
  void SetBlackenOpactiy(float opactiy, Transition transition);  // opacity of the black plane in front of the camera, 0 to 1

  // ---- set in the scene
  engine::Ref<engine::Transform> carTransform;                       // the placeholder
  engine::Ref<engine::Animator> animator;                            // if null, the animator of this object
  std::vector<engine::Ref<engine::Transform>> reparentObjectsToCar;  // stay attached to the current car
  engine::Ref<engine::MeshRenderer> blackenCamera;
  bool triggerAnimationOnAwake = true;
  bool handleSound = true;
  std::vector<SoundCue> soundCues;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override {
    if (triggerAnimationOnAwake) TriggerAnimation();
  }
  void EachFrame() override;

  // ---- not called by the game yet
  void SetAnimationToSpecificTime(const std::string& stateName, float normalizedTime);

 private:
  void ReparentAttachments(engine::Ref<engine::SceneObject> to);
  engine::Ref<Vehicles::Vehicle> activeVehicle;
  std::string carTransformName;  // original name of the placeholder
  float timeSinceStarted = 0;
  bool hasTriggered = false;
};

}  // namespace KovraEngine

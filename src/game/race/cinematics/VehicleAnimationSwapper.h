#pragma once
#include "engine/animation/Animator.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"

namespace KovraEngine {

namespace Vehicles {
class Vehicle;
}

// Puts a real car where an animated scene has a mere placeholder: the car takes over its name and place, so that the
// animation moves it. It also starts the animation, with sounds at their times.
class VehicleAnimationSwapper : public engine::Component {
 public:
  static constexpr const char* PARAM_START_ANIMATION = "StartAnimation";
  struct SoundCue {
    std::string soundID;  // of the sounds sheet
    float timing = 0;     // s of real time from the start
    bool played = false;
    void Declare(engine::Declaration& d);
  };

  void ReplaceWithVehicle(engine::Ref<Vehicles::Vehicle> vehicle);
  bool ReleaseVehicle(engine::Ref<engine::SceneObject> newVehicleParent);  // none: the scene; false: there was no car
  void DestroyActiveVehicle();
  engine::Ref<Vehicles::Vehicle> ActiveVehicle() const { return activeVehicle; }

  void TriggerAnimation();
  void SetAnimationToSpecificTime(const std::string& stateName, float normalizedTime);
  void SetBlackenOpactiy(float opactiy, bool instant);  // of the black before the camera, 0 to 1

  // ---- set in the scene
  engine::Ref<engine::Transform> carTransform;                       // the placeholder
  engine::Ref<engine::Animator> animator;                            // none: the one on this object
  std::vector<engine::Ref<engine::Transform>> reparentObjectsToCar;  // ride along with whichever car is there
  engine::Ref<engine::MeshRenderer> blackenCamera;
  bool triggerAnimationOnAwake = true, handleSound = true;
  std::vector<SoundCue> soundCues;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override {
    if (triggerAnimationOnAwake) TriggerAnimation();
  }
  void EachFrame() override;

 private:
  void MoveRiders(engine::Ref<engine::SceneObject> to);
  engine::Ref<Vehicles::Vehicle> activeVehicle;
  std::string carTransformName;  // the placeholder's own
  float timeSinceStarted = 0;
  bool hasTriggered = false;
};

}  // namespace KovraEngine

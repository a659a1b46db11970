#pragma once
#include <string>
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"
#include "game/race/cinematics/CarStandIn.h"
#include "toolkit/framework/Transition.h"

namespace KovraEngine {

namespace Vehicles {
class Vehicle;
}

// Replaces the placeholder car of an animated scene with a real one, and starts the animation, with timed sounds.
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
  // Moves the car to another parent; null: to the scene root. Returns false if there was no car.
  bool ReleaseVehicle(engine::Ref<engine::SceneObject> newVehicleParent);
  engine::Ref<Vehicles::Vehicle> ActiveVehicle() const { return activeVehicle; }

  void TriggerAnimation();  // starts the animators below this object, and the sounds

  // ---- set in the scene
  engine::Ref<engine::Transform> carTransform;  // the placeholder car
  engine::Ref<engine::Animator> animator;  // restarted when a real car replaces the placeholder; null: the animator of this object
  // These objects move along with the placeholder, or with the car that replaces it.
  std::vector<engine::Ref<engine::Transform>> reparentObjectsToCar;
  std::vector<SoundCue> soundCues;
  bool triggerAnimationOnAwake = true;  // false if another component calls TriggerAnimation

  void Declare(engine::Declaration& d) override;
  void AtCreation() override {
    if (triggerAnimationOnAwake) TriggerAnimation();
  }
  void EachFrame() override;

  // ---- not used by the game yet
  bool handleSound = true;                                       // false: no sounds
  engine::Ref<engine::MeshRenderer> blackenCamera;               // a black plane in front of the camera
  void SetBlackenOpactiy(float opacity, Transition transition);  // opacity of the black plane, 0 to 1
  void DestroyActiveVehicle();
  void SetAnimationToSpecificTime(const std::string& stateName, float normalizedTime);

 private:
  void ReparentAttachments(engine::Ref<engine::SceneObject> to);
  engine::Ref<Vehicles::Vehicle> activeVehicle;
  CarStandIn standIn;
  float timeSinceStarted = 0;
  bool hasTriggered = false;
};

}  // namespace KovraEngine

#pragma once
#include <string>
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"
#include "game/race/cinematics/StandInReplacement.h"
#include "toolkit/framework/Transition.h"

namespace KovraEngine {

namespace Vehicles {
class Vehicle;
}

// Puts a real vehicle in the place of the stand-in, an empty object that the animation of a scene moves. Also starts the animation,
// with timed sounds.
class VehicleAnimationSwapper : public engine::Component {
 public:
  static constexpr const char* PARAM_START_ANIMATION = "StartAnimation";  // trigger of the animators

  struct SoundCue {
    std::string soundID;  // id in the sounds sheet
    float timing = 0;     // s of real time after the start
    bool played = false;
    void Declare(engine::Declaration& d);
  };

  void ReplaceWithVehicle(engine::Ref<Vehicles::Vehicle> vehicle);
  // Moves the vehicle to another parent, or for null to the scene root. Returns false if there was no vehicle.
  bool ReleaseVehicle(engine::Ref<engine::SceneObject> newVehicleParent);
  engine::Ref<Vehicles::Vehicle> ActiveVehicle() const { return activeVehicle; }

  void TriggerAnimation();  // starts all animators of the scene, which are on this object and its descendants, and the sounds
  void SetBlackenOpactiy(float opacity, Transition transition);  // opacity of the black plane, 0 to 1

  // ---- set in the scene
  engine::Ref<engine::Transform> carTransform;                       // the stand-in
  std::vector<engine::Ref<engine::Transform>> reparentObjectsToCar;  // objects that move along with the stand-in or the vehicle
  engine::Ref<engine::Animator> animator;                            // moves the stand-in; null: the animator of this object
  std::vector<SoundCue> soundCues;
  bool triggerAnimationOnAwake = true;  // false if another component calls TriggerAnimation
  // A scene may wait for its car in black and in silence, until RaceFinishAnimation starts it. No scene does so yet.
  engine::Ref<engine::MeshRenderer> blackenCamera;  // a black plane in front of the camera
  bool handleSound = true;                          // false: no sounds

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

  // ---- not used by the game yet
  void DestroyActiveVehicle();
  void SetAnimationToSpecificTime(const std::string& stateName, float normalizedTime);

 private:
  void ReparentAttachments(engine::Ref<engine::SceneObject> to);

  engine::Ref<Vehicles::Vehicle> activeVehicle;
  StandInReplacement standInReplacement;
  float timeSinceStarted = 0;  // s of real time
  bool hasTriggered = false;   // the animation has been started
};

}  // namespace KovraEngine

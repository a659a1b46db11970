#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "core/Timers.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/vehicle/assembly/Vehicle.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(VehicleAnimationSwapper);

void VehicleAnimationSwapper::SoundCue::Declare(engine::Declaration& d) {
  FIELD(soundID);
  FIELD(timing);
}

void VehicleAnimationSwapper::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(carTransform);
  OPTIONAL(animator);
  FIELD(reparentObjectsToCar);
  FIELD(soundCues);
  FIELD(triggerAnimationOnAwake);

  // ---- not used by the game yet
  FIELD(handleSound);
  OPTIONAL(blackenCamera);
}

// ---- the car

void VehicleAnimationSwapper::ReparentAttachments(Ref<engine::SceneObject> to) {
  for (auto& attachment : reparentObjectsToCar)
    if (attachment) attachment->object->SetParent(to);
}

void VehicleAnimationSwapper::ReplaceWithVehicle(Ref<Vehicles::Vehicle> vehicle) {
  activeVehicle = vehicle;
  if (!vehicle || !carTransform) return;  // without a placeholder, the car stays where it is
  if (!animator) animator = object->Get<engine::Animator>();
  standIn.Replace(carTransform, vehicle->object, *carTransform->object->Parent());
  vehicle->object->SetActive(true);
  ReparentAttachments(vehicle->object);
  if (animator) animator->Rebind();  // finds the parts of the new car by their names
}

bool VehicleAnimationSwapper::ReleaseVehicle(Ref<engine::SceneObject> newVehicleParent) {
  if (!activeVehicle) return false;
  ReparentAttachments(carTransform ? carTransform->object : object);  // back to the placeholder
  const auto released = std::exchange(activeVehicle, nullptr);
  released->object->SetParent(newVehicleParent);
  standIn.Restore();
  return true;
}

// ---- the animation

void VehicleAnimationSwapper::TriggerAnimation() {
  for (SoundCue& cue : soundCues) cue.played = false;
  // Starts all animators of the scene, since other objects move, too.
  for (Ref<engine::Animator> childAnimator : object->All<engine::Animator>(engine::Scope::Descendants)) {
    childAnimator->Rebind();
    childAnimator->SetTrigger(PARAM_START_ANIMATION);
    childAnimator->Update(0);  // applies the animation now, so that this frame doesn't show the idle pose
  }
  timeSinceStarted = 0;
  hasTriggered = true;
}

void VehicleAnimationSwapper::EachFrame() {
  if (!hasTriggered || !handleSound) return;  // no scene clears handleSound yet
  for (SoundCue& cue : soundCues) {
    if (cue.played || timeSinceStarted <= cue.timing) continue;
    cue.played = true;
    if (const Row<DAudio> sound = Data_Audio::sounds().Item(cue.soundID)) sound->Play();
  }
  timeSinceStarted += Timers::UIDT();
}

// ---- not used by the game yet

void VehicleAnimationSwapper::DestroyActiveVehicle() {
  Ref<Vehicles::Vehicle> car = activeVehicle;
  if (ReleaseVehicle(nullptr)) car->object->Destroy();
}

void VehicleAnimationSwapper::SetAnimationToSpecificTime(const std::string& stateName, float normalizedTime) {
  if (animator) animator->Play(stateName, normalizedTime);
}

void VehicleAnimationSwapper::SetBlackenOpactiy(float opacity, Transition transition) {
  if (!blackenCamera) return;
  static const engine::PropertyId color = "_Color";
  const engine::Color black{0, 0, 0, opacity};
  Ref<engine::Material> material = blackenCamera->OwnMaterial();
  if (transition == Transition::Instant) return material->SetColor(color, black);
  engine::Tween::Value<engine::Color>(
      material, [material] { return material->GetColor(color); }, [material](engine::Color to) { material->SetColor(color, to); },
      black, /*duration=*/.5f);
}

}  // namespace KovraEngine

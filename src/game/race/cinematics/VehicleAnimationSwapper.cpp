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
  OPTIONAL(blackenCamera);
  FIELD(handleSound);
}

void VehicleAnimationSwapper::AtCreation() {
  if (triggerAnimationOnAwake) TriggerAnimation();
}

// ---- the car

void VehicleAnimationSwapper::ReparentAttachments(Ref<engine::SceneObject> to) {
  for (auto& attachment : reparentObjectsToCar)
    if (attachment) attachment->object->SetParent(to);
}

void VehicleAnimationSwapper::ReplaceWithVehicle(Ref<Vehicles::Vehicle> vehicle) {
  activeVehicle = vehicle;
  if (!vehicle || !carTransform) return;  // without a stand-in, the vehicle stays where it is
  standInReplacement.Begin(carTransform->object, vehicle->object, *carTransform->object->Parent());
  vehicle->object->SetActive(true);
  ReparentAttachments(vehicle->object);
  if (!animator) animator = object->Get<engine::Animator>();
  if (animator) animator->Rebind();  // finds the parts of the vehicle by their names
}

bool VehicleAnimationSwapper::ReleaseVehicle(Ref<engine::SceneObject> newVehicleParent) {
  if (!activeVehicle) return false;
  ReparentAttachments(carTransform ? carTransform->object : object);  // moves the attachments back to the stand-in
  const auto released = std::exchange(activeVehicle, nullptr);
  released->object->SetParent(newVehicleParent);
  standInReplacement.End();
  return true;
}

// ---- the animation

void VehicleAnimationSwapper::TriggerAnimation() {
  for (SoundCue& cue : soundCues) cue.played = false;
  for (Ref<engine::Animator> started : object->All<engine::Animator>(engine::Scope::Descendants)) {
    started->Rebind();
    started->SetTrigger(PARAM_START_ANIMATION);
    started->Update(0);  // applies the animation now, so that this frame doesn't show the idle pose
  }
  timeSinceStarted = 0;
  hasTriggered = true;
}

void VehicleAnimationSwapper::EachFrame() {
  // The clock also stands still while handleSound is false, so cues count only the time with
  // sound.
  if (!hasTriggered || !handleSound) return;
  for (SoundCue& cue : soundCues) {
    // The time must exceed the timing. A cue at 0 is skipped in the first call, since 0 <= 0, and
    // plays once the clock has advanced.
    if (cue.played || timeSinceStarted <= cue.timing) continue;
    // Set before the lookup, so that an id missing from the sheet isn't looked up again each
    // frame.
    cue.played = true;
    if (const Row<DAudio> sound = Data_Audio::sounds().Item(cue.soundID)) sound->Play();
  }
  timeSinceStarted += Timers::UIDT();
}

void VehicleAnimationSwapper::SetBlackenOpactiy(float opacity, Transition transition) {
  if (!blackenCamera) return;
  static const engine::PropertyId color = "_Color";
  const engine::Color black{0, 0, 0, opacity};
  const Ref<engine::Material> material = blackenCamera->OwnMaterial();
  if (transition == Transition::Instant) material->SetColor(color, black);
  else engine::Tween::Tint(material, color, black, /*duration=*/.5f);
}

// ---- not used by the game yet

void VehicleAnimationSwapper::DestroyActiveVehicle() {
  // Kept here because ReleaseVehicle clears activeVehicle. It also takes the attachments off the
  // car, so they aren't destroyed with it.
  Ref<Vehicles::Vehicle> car = activeVehicle;
  if (ReleaseVehicle(nullptr)) car->object->Destroy();
}

void VehicleAnimationSwapper::SetAnimationToSpecificTime(const std::string& stateName, float normalizedTime) {
  if (animator) animator->Play(stateName, normalizedTime);
}

}  // namespace KovraEngine

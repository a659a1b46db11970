/*
 * Runs a one-time event made of props, hidden objects, camera shake and sound, and leaves the rest
 * to hooks for subclasses. Trigger sets mTriggered, which blocks further calls and lets EachFrame
 * move the player's car with a proxy, if there is one; Reset clears it and reverses the props and
 * the hiding. AtCreation must come first, since it collects the Triggerables that both methods
 * pass the event on to.
 */
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "engine/core/Declaration.h"
#include "game/audio/AudioManager.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/CinematicAssetLinker.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/Triggers.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine {

void TriggerableSetPiece::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(triggerID);
  FIELD(setPlayerInvincible);
  FIELD(hideUIOnTrigger);
  FIELD(hideTransformsOnTrigger);
  OPTIONAL(proxyPlayerCarTakeover);
  FIELD(ShakeCameraOnTrigger);
  FIELD(CameraShakeAmplitudeBroad);
  FIELD(CameraShakeAmplitudeFine);
  FIELD(audioTriggerEvent);
  FIELD(audioUsePlayerCarObject);
  FIELD(audioUseAICarObject);
}

// Collects the list once, so a Triggerable added below the object later is left out; inactive ones
// are included.
void TriggerableSetPiece::AtCreation() {
  mTriggerables = object->All<Triggerable>(engine::Scope::Descendants, engine::Inactive::Include);
}

void TriggerableSetPiece::Trigger() {
  if (mTriggered) return;
  // Set before the effects, so a call that comes back here while they run returns at once.
  mTriggered = true;
  TakeOverPlayer();
  if (const Ref<CinematicAssetLinker> props = object->Get<CinematicAssetLinker>()) props->parseAssets();  // adds the props
  for (const Ref<engine::SceneObject>& hidden : hideTransformsOnTrigger)
    if (hidden) hidden->SetActive(false);
  if (GameEngine::IsInstantiated()) {
    if (ShakeCameraOnTrigger) ShakeCamera();
    if (!audioTriggerEvent.empty()) KovraAudio::AudioManager::Play(audioTriggerEvent, SoundSource());
  }
  TriggerAll(mTriggerables);
  // Comes last, so a subclass can build on the props and the Triggerables.
  OnTrigger();
}

// Doesn't check mTriggered, so even without a trigger it takes every step and activates each
// listed object.
void TriggerableSetPiece::Reset() {
  mTriggered = false;
  if (const Ref<CinematicAssetLinker> props = object->Get<CinematicAssetLinker>()) props->relinquish();  // removes the props
  for (const Ref<engine::SceneObject>& hidden : hideTransformsOnTrigger)
    if (hidden) hidden->SetActive(true);
  ResetAll(mTriggerables);
  OnReset();
}

// Needs an instance of GameEngine, which Trigger checks first.
void TriggerableSetPiece::ShakeCamera() const {
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (!camera) return;
  camera->ShakeBroad(CameraShakeAmplitudeBroad);
  camera->Rumble(CameraShakeAmplitudeFine);
}

// Returns the object from which the sound comes: a car if the settings say so and the car exists, otherwise this object.
Ref<engine::SceneObject> TriggerableSetPiece::SoundSource() const {
  // The player's car wins if both settings are on.
  if (audioUsePlayerCarObject && GameEngine::PlayerCar()) return GameEngine::PlayerCar()->object;
  const Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  const Ref<DriftCar> opponent = audioUseAICarObject && cars ? cars->GetRivalCarNonAlloc(0) : nullptr;
  return opponent ? opponent->object : object;
}

void TriggerableSetPiece::EachFrame() {
  if (mTriggered && proxyPlayerCarTakeover) MovePlayer();
  OnUpdate();
}

// ---- not used by the game yet

void TriggerableSetPiece::TakeOverPlayer() {
  if (hideUIOnTrigger) GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::beginCinematic});
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  if (setPlayerInvincible) player->SetInvincible(true);
  if (proxyPlayerCarTakeover) player->SetAnimationControlled();
}

// Needs a proxy, which EachFrame checks before the call.
void TriggerableSetPiece::MovePlayer() const {
  if (const Ref<DriftCar> player = GameEngine::PlayerCar())
    player->object->Transform()->SetPositionAndRotation(proxyPlayerCarTakeover->Position(), proxyPlayerCarTakeover->Rotation());
}

}  // namespace KovraEngine

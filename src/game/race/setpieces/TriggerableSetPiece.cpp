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

void TriggerableSetPiece::AtCreation() {
  mTriggerables = object->All<Triggerable>(engine::Scope::Descendants, engine::Inactive::Include);
}

void TriggerableSetPiece::Trigger() {
  if (mTriggered) return;
  mTriggered = true;
  TakeOverPlayer();
  if (Ref<CinematicAssetLinker> links = object->Get<CinematicAssetLinker>()) links->parseAssets();
  for (const auto& hidden : hideTransformsOnTrigger)
    if (hidden) hidden->SetActive(false);
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<CarCamera> camera = race ? race->Camera() : nullptr;
  if (camera && ShakeCameraOnTrigger) {
    camera->ShakeBroad(CameraShakeAmplitudeBroad);
    camera->Rumble(CameraShakeAmplitudeFine);
  }
  if (race) PlayAudio();

  for (const auto& triggerable : mTriggerables)
    if (triggerable) triggerable->Trigger();
  OnTrigger();
}

void TriggerableSetPiece::TakeOverPlayer() {
  if (hideUIOnTrigger) GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::beginCinematic});
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  if (setPlayerInvincible) player->SetInvincible(true);
  if (proxyPlayerCarTakeover) player->SetAnimationControlled();
}

void TriggerableSetPiece::PlayAudio() {
  if (audioTriggerEvent.empty()) return;
  const Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  Ref<engine::SceneObject> soundSource = object;
  if (audioUsePlayerCarObject && GameEngine::PlayerCar()) soundSource = GameEngine::PlayerCar()->object;
  else if (const Ref<DriftCar> rival = audioUseAICarObject && cars ? cars->GetRivalCarNonAlloc(0) : nullptr)
    soundSource = rival->object;
  KovraAudio::AudioManager::Play(audioTriggerEvent, soundSource);
}

void TriggerableSetPiece::Reset() {
  mTriggered = false;
  for (const auto& hidden : hideTransformsOnTrigger)
    if (hidden) hidden->SetActive(true);
  for (const auto& triggerable : mTriggerables)
    if (triggerable) triggerable->Reset();
  OnReset();
}

void TriggerableSetPiece::EachFrame() {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (mTriggered && proxyPlayerCarTakeover && player)
    player->object->Transform()->SetPositionAndRotation(proxyPlayerCarTakeover->Position(), proxyPlayerCarTakeover->Rotation());
  OnUpdate();
}

}  // namespace KovraEngine

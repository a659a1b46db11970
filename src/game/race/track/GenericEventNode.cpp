#include "game/race/track/GenericEventNode.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "game/audio/AudioManager.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/Triggers.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, KovraAudio::AudioManager;

REGISTER(GenericEventNode);

void GenericEventNode::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(nodeType);
  FIELD(nodeID);
  FIELD(hudEventType);
  FIELD(disableWhenMatchingStoryID);
  FIELD(TriggerOnAnyCar);
  FIELD(GetUniqueTriggerIDAtRuntime);
  FIELD(OnlyTriggerIfMatchingDirection);
  FIELD(MatchingAngleDegreesAllowance);
  FIELD(OnlyTriggerIfExceedingSpeedRatio);
  FIELD(MinimumSpeedRatio);
  FIELD(triggerOnce);
  FIELD(targetID);
  OPTIONAL(triggerableTarget);
  FIELD(timeTrigger);
  FIELD(useTriggeredByAsSequenceTarget);
  FIELD(audioEvent);
  OPTIONAL(audioSource);
}

void GenericEventNode::AtFirstFrame() {
  if (nodeType == NODE_TYPE::endpoint) TriggerOnAnyCar = true;
  if (timeTrigger.Enabled()) {
    Disable();
    timeTrigger.AddListener(engine::To<&GenericEventNode::OnTimeEvent>(this));
  } else if (nodeType == NODE_TYPE::eventTrigger) CheckEventTrigger();
}

void GenericEventNode::AtDisable() { timeTrigger.RemoveListener(engine::To<&GenericEventNode::OnTimeEvent>(this)); }

void GenericEventNode::CheckEventTrigger() {
  const std::string messagePrefix = "GenericEventNode::Start ### Generic Event Node '" + object->name + "' has no ";
  if (Ref<engine::BoxCollider> box = object->Get<engine::BoxCollider>()) box->SetTrigger(true);
  else engine::LogError(messagePrefix + "collider.", object);
  if (targetID.empty() && !triggerableTarget) engine::LogError(messagePrefix + "tag, but is set as an event trigger.", object);
}

void GenericEventNode::SetColliderEnabled(bool to) {
  if (Ref<engine::Collider> collider = object->Get<engine::Collider>()) collider->SetEnabled(to);
}

void GenericEventNode::Reset() {
  _carCheck.clear();
  _didtrigger = false;
  if (triggerableTarget) triggerableTarget->Reset();
}

// ---- a car reaches the node

void GenericEventNode::AtTriggerEnter(Ref<engine::Collider> collider) {
  if (timeTrigger.Enabled()) return;
  const Car car = KovraEngine::CarCollider::CarOf(*collider);
  if (!car) return;
  const Ref<GameEngine> race = GameEngine::Instance();
  const Car player = GameEngine::PlayerCar();
  const bool isWreck = car == player && race->EngineState() == ENGINESTATE::playerDied;
  if (nodeType == NODE_TYPE::endpoint && isWreck) return;  // the player may get a second chance to finish

  const bool qualifies = TriggerOnAnyCar || car == player;
  const bool isFirstVisit = std::ranges::find(_carCheck, car) == _carCheck.end();
  if (isFirstVisit) {
    triggeredBy = car;
    _carCheck.push_back(car);
    if (qualifies && race->Level()) race->Level()->GenericNodeTrigger(*this, {car, int(_carCheck.size())});
  }
  if (!qualifies) return;
  if (nodeType == NODE_TYPE::playerRespawn && player) player->Respawn({.enableCameraSequence = true});

  const bool wasTriggered = std::exchange(_didtrigger, true);
  if (wasTriggered && triggerOnce) return;
  triggeredBy = car;
  const bool hasTarget = triggerableTarget || !targetID.empty();
  if (nodeType == NODE_TYPE::eventTrigger && hasTarget && PassesFilters(car)) TriggerTarget();
  if (hudEventType != HUD_EVENT_TYPE::NA) race->SendHUDEvent({.eventType = hudEventType});
  PerformAction(car);
}

bool GenericEventNode::PassesFilters(Car car) const {
  if (OnlyTriggerIfMatchingDirection) {
    const float carYaw = car->object->Transform()->EulerAngles().y;
    const float yaw = object->Transform()->EulerAngles().y;
    if (std::abs(std::remainder(carYaw - yaw, 360.f)) > MatchingAngleDegreesAllowance) return false;
  }
  return !OnlyTriggerIfExceedingSpeedRatio || car->Handling()->CurrentSpeedRatio() >= MinimumSpeedRatio;
}

void GenericEventNode::TriggerTarget() {
  if (!audioEvent.empty()) AudioManager::Play(audioEvent, audioSource);
  if (triggerableTarget) triggerableTarget->Trigger();
  else if (GameEngine::IsInstantiated() && GameEngine::Instance()->Level())
    GameEngine::Instance()->Level()->TriggerEventByID(targetID, this);
}

void GenericEventNode::OnTimeEvent(float) {
  const bool wasTriggered = std::exchange(_didtrigger, true);
  if (!wasTriggered || !triggerOnce) TriggerTarget();
}

void GenericEventNode::PerformAction(Car car) {
  switch (nodeType) {
    case NODE_TYPE::boostDisable: car->SetAllowBoost(false); break;
    case NODE_TYPE::boostEnable: car->SetAllowBoost(true); break;
    case NODE_TYPE::playerControlDisable: car->SwitchToAiControlled(); break;
    case NODE_TYPE::playerControlEnable: car->SwitchToPlayerControlled(); break;
    case NODE_TYPE::GhostAiTransition:
      if (car->IsReplayMode()) car->object->Get<KovraEngine::GhostDriver>()->SwitchToAI({.setDriverType = true});
      break;
    case NODE_TYPE::tunnelExit: SetInTunnel(false); break;
    case NODE_TYPE::tunnelEntrance: SetInTunnel(true); break;
    default: break;
  }
}

void GenericEventNode::SetInTunnel(bool isInTunnel) {
  if (isInTunnel) AudioManager::TransitionToTunnel();
  else AudioManager::TransitionFromTunnel();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;

  const bool isOutside = !isInTunnel;
  if (race->Level() && race->Level()->airParticles) {
    const Row<DQuality> quality = UserSettingsData::Quality();
    const bool hasAirParticles = quality && quality->levelQuality > eLevelQuality::Low;
    race->Level()->airParticles->object->SetActive(isOutside && hasAirParticles);
  }
  const Ref<CameraWeatherFx> weather = race->Camera() ? race->Camera()->WeatherFx() : nullptr;
  if (!weather) return;
  weather->SetRainControllerActive(isOutside);
  weather->SetSnowControllerSetAirParticlesActive(isOutside);
}

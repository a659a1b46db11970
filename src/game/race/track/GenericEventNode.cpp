/*
 * Reacts when a car enters the node's collider, or when the level's timeline reaches a set time. A
 * car is first recorded in the order of arrival, which gives its place, then reported to the
 * level, and only then triggers the node's effects. The timeline takes a shorter path that goes
 * straight to the target, without a car, its conditions or a HUD event. Both paths share the flag
 * that limits a node to one trigger, and a reset clears it together with the list of cars.
 */
#include "game/race/track/GenericEventNode.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "game/audio/AudioManager.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/Triggers.h"
#include "game/race/track/Tunnels.h"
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
  // Opponents must pass the check in AtTriggerEnter as well, or the level would never hear of
  // their finish.
  if (nodeType == NODE_TYPE::endpoint) TriggerOnAnyCar = true;
  if (timeTrigger.Enabled()) {
    // Time replaces cars as the trigger, so the collider isn't needed, and PrepareEventTrigger
    // with its error messages is skipped.
    Disable();
    timeTrigger.AddListener(engine::To<&GenericEventNode::OnTimeEvent>(this));
  } else if (nodeType == NODE_TYPE::eventTrigger) {
    PrepareEventTrigger();
  }
}

// Ends the wait for the timeline for good, even if the node is enabled again.
void GenericEventNode::AtDisable() { timeTrigger.RemoveListener(engine::To<&GenericEventNode::OnTimeEvent>(this)); }

void GenericEventNode::PrepareEventTrigger() {
  const std::string node = "GenericEventNode::Start ### Generic Event Node '" + object->name + "'";
  // As a trigger, the box reports cars but lets them drive through.
  if (Ref<engine::BoxCollider> box = object->Get<engine::BoxCollider>()) box->SetTrigger(true);
  else engine::LogError(node + " has no collider.", object);
  if (targetID.empty() && !triggerableTarget) engine::LogError(node + " has no tag, but is set as an event trigger.", object);
}

void GenericEventNode::SetColliderEnabled(bool to) {
  if (Ref<engine::Collider> collider = object->Get<engine::Collider>()) collider->SetEnabled(to);
}

void GenericEventNode::Reset() {
  // Places count from 1 again, and each car's next visit is a first one.
  _carCheck.clear();
  _didtrigger = false;
  if (triggerableTarget) triggerableTarget->Reset();
}

// ---- a car reaches the node

void GenericEventNode::AtTriggerEnter(Ref<engine::Collider> collider) {
  if (timeTrigger.Enabled()) return;
  const Car car = KovraEngine::CarCollider::CarOf(*collider);
  if (!car) return;
  const bool isPlayer = car == GameEngine::PlayerCar();
  const bool isWreck = isPlayer && GameEngine::Instance()->EngineState() == ENGINESTATE::playerDied;
  // Returns before the wreck is recorded, so a player who comes back later still makes a first
  // visit and gets the place of that moment.
  if (nodeType == NODE_TYPE::endpoint && isWreck) return;  // the player may get a second chance to finish

  const bool isFirstVisit = std::ranges::find(_carCheck, car) == _carCheck.end();
  if (isFirstVisit) {
    triggeredBy = car;
    _carCheck.push_back(car);
  }
  // Comes after the recording on purpose: opponents that can't trigger the node still count. If
  // two of them were here before the player, the player's PlacementNumber is 3.
  if (!isPlayer && !TriggerOnAnyCar) return;

  // At the finish, the order of the first visits decides the places.
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (isFirstVisit && level) level->GenericNodeTrigger(*this, {.TriggeredBy = car, .PlacementNumber = int(_carCheck.size())});
  TriggerBy(car);
}

void GenericEventNode::TriggerBy(Car car) {
  const Car player = GameEngine::PlayerCar();
  // Respawns the player each time, even if the node triggers only once.
  if (nodeType == NODE_TYPE::playerRespawn && player) player->Respawn({.enableCameraSequence = true});
  if (_didtrigger && triggerOnce) return;
  _didtrigger = true;  // set even if the car doesn't meet the conditions
  triggeredBy = car;

  const bool hasTarget = triggerableTarget || !targetID.empty();
  // The conditions only guard the target. The HUD event and the effect on the car below don't
  // depend on them.
  if (nodeType == NODE_TYPE::eventTrigger && hasTarget && MeetsConditions(car)) TriggerTarget();
  if (hudEventType != HUD_EVENT_TYPE::NA) GameEngine::Instance()->SendHUDEvent({.eventType = hudEventType});
  ApplyToCar(car);
}

bool GenericEventNode::MeetsConditions(Car car) const {
  if (OnlyTriggerIfMatchingDirection) {
    const float carYaw = car->object->Transform()->EulerAngles().y;
    const float yaw = object->Transform()->EulerAngles().y;
    // Takes the shorter way around the circle: yaws of 355 and 5 differ by 350, of which the
    // remainder is -10, so the angle is 10 degrees and just within the default allowance.
    const float angleBetween = std::abs(std::remainder(carYaw - yaw, 360.f));
    if (angleBetween > MatchingAngleDegreesAllowance) return false;
  }
  return !OnlyTriggerIfExceedingSpeedRatio || car->Handling()->CurrentSpeedRatio() >= MinimumSpeedRatio;
}

void GenericEventNode::ApplyToCar(Car car) {
  switch (nodeType) {
    case NODE_TYPE::boostDisable: car->SetAllowBoost(false); break;
    case NODE_TYPE::boostEnable: car->SetAllowBoost(true); break;
    case NODE_TYPE::playerControlDisable: car->SwitchToAiControlled(); break;
    case NODE_TYPE::playerControlEnable: car->SwitchToPlayerControlled(); break;
    case NODE_TYPE::GhostAiTransition:
      // Cars that aren't replaying a recorded drive pass unchanged.
      if (car->IsReplayMode()) car->object->Get<KovraEngine::GhostDriver>()->SwitchToAI({.setDriverType = true});
      break;
    case NODE_TYPE::tunnelExit: KovraEngine::SetPlayerInTunnel(false); break;
    case NODE_TYPE::tunnelEntrance: KovraEngine::SetPlayerInTunnel(true); break;
    default: break;
  }
}

// ---- the target

// Called by the level's timeline, if timeTrigger is enabled.
void GenericEventNode::OnTimeEvent(float) {
  // Shares the flag with TriggerBy, so a timeline that reports again has no effect on a node that
  // triggers once.
  if (_didtrigger && triggerOnce) return;
  _didtrigger = true;
  TriggerTarget();
}

void GenericEventNode::TriggerTarget() {
  if (!audioEvent.empty()) AudioManager::Play(audioEvent, audioSource);
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // A directly assigned target takes precedence; targetID is then ignored. Without one, the level
  // looks up the id, which needs a running race with a level.
  if (triggerableTarget) triggerableTarget->Trigger();
  else if (race && race->Level()) race->Level()->TriggerEventByID(targetID, this);
}

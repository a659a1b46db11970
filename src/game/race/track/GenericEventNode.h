#pragma once
#include "engine/core/Transform.h"
#include "game/race/session/GameEvents.h"
#include "game/race/track/LevelTimeline.h"
#include "game/race/track/NodeID.h"

class Triggerable;
namespace KovraEngine {
class DriftCar;
}

// What an event node is for.
ENUM(NODE_TYPE, spawnPoint = 1, takedownSpawnPoint, eventTrigger, endpoint = 6, container, GhostAiTransition, eventReset,
    playerRespawn, dropAltPath, boostEnable, boostDisable, playerControlEnable, playerControlDisable, tunnelEntrance, tunnelExit)

// A car came to a node.
struct TriggerData {
  engine::Ref<KovraEngine::DriftCar> TriggeredBy;
  int PlacementNumber = 0;  // 1: the first car there
};

// A marker or trigger of a level: where cars start, where the race ends, what happens when one drives through. The level
// gathers the places; the rest happens when a car enters the node's collider, or at a time of the level's timeline.
class GenericEventNode : public engine::Component, public ILevelTimelineListener {
 public:
  NODE_TYPE nodeType = NODE_TYPE::spawnPoint;
  NODE_ID nodeID = NODE_ID::A;                       // races list those that count
  HUD_EVENT_TYPE hudEventType = HUD_EVENT_TYPE::NA;  // sent when it fires
  bool disableWhenMatchingStoryID = false;           // it is there for all races but those of its id
  bool TriggerOnAnyCar = true;                       // not by the player's alone
  bool GetUniqueTriggerIDAtRuntime = true;           // its target is on its own track piece
  bool OnlyTriggerIfMatchingDirection = false;       // of event triggers, as the next three
  float MatchingAngleDegreesAllowance = 10;
  bool OnlyTriggerIfExceedingSpeedRatio = false;
  float MinimumSpeedRatio = .75f;               // of the car's top speed
  bool triggerOnce = false;                     // until it is reset
  std::string targetID;                         // what the level shall trigger
  engine::Ref<Triggerable> triggerableTarget;   // instead of that
  LevelTimelineSignal timeTrigger;              // while it is enabled, no car fires the node
  bool useTriggeredByAsSequenceTarget = false;  // the sequence's camera looks at the car
  std::string audioEvent;
  engine::Ref<engine::SceneObject> audioSource;

  engine::Ref<KovraEngine::DriftCar> TriggeredBy() const { return triggeredBy; }  // the last one
  void Enable() { SetColliderEnabled(true); }
  void Disable() { SetColliderEnabled(false); }
  void Reset();
  void ForgetCar(engine::Ref<KovraEngine::DriftCar> car) { std::erase(_carCheck, car); }  // as if it had never come
  void OnTimeEvent(float time);
  const LevelTimelineSignal& TimeSignal() const override { return timeTrigger; }

  static void SetInTunnel(bool isInTunnel);  // what the player hears there; no rain or dust

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> collider) override;
  void AtDisable() override;
  void AtDestruction() override { AtDisable(); }

 private:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  void SetColliderEnabled(bool to);
  void CheckEventTrigger();
  bool PassesFilters(Car car) const;
  void FireTarget();
  void Act(Car car);

  std::vector<Car> _carCheck;  // that have come here
  Car triggeredBy;
  bool _didtrigger = false;
};

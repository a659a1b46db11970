#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"
#include "game/race/session/GameEvents.h"
#include "game/race/track/LevelTimeline.h"
#include "game/race/track/NodeID.h"

class Triggerable;
namespace KovraEngine {
class DriftCar;
}

// The purpose of an event node. A container holds objects for races with a certain story.
ENUM(NODE_TYPE, spawnPoint = 1, takedownSpawnPoint, eventTrigger, endpoint = 6, container, GhostAiTransition, eventReset,
    playerRespawn, dropAltPath, boostEnable, boostDisable, playerControlEnable, playerControlDisable, tunnelEntrance, tunnelExit)

// A car that has reached a node.
struct TriggerData {
  engine::Ref<KovraEngine::DriftCar> TriggeredBy;
  int PlacementNumber = 0;  // 1: the first car there
};

// A marker or trigger in a level: a start position, the finish, or an event when a car drives through. The level collects the
// positions. Everything else happens when a car enters the node's collider, or at a time of the level's timeline.
class GenericEventNode : public engine::Component, public ILevelTimelineListener {
 public:
  NODE_TYPE nodeType = NODE_TYPE::spawnPoint;
  NODE_ID nodeID = NODE_ID::A;                       // races list the ids of their active nodes
  HUD_EVENT_TYPE hudEventType = HUD_EVENT_TYPE::NA;  // sent when the node is triggered
  bool disableWhenMatchingStoryID = false;           // active in all races except those with its id
  bool TriggerOnAnyCar = true;                       // false: only the player's car
  bool GetUniqueTriggerIDAtRuntime = true;           // the target belongs to the same track piece
  bool OnlyTriggerIfMatchingDirection = false;       // for event triggers, like the next three fields
  float MatchingAngleDegreesAllowance = 10;
  bool OnlyTriggerIfExceedingSpeedRatio = false;
  float MinimumSpeedRatio = .75f;               // of the car's top speed
  bool triggerOnce = false;                     // until the node is reset
  std::string targetID;                         // id that the level triggers
  engine::Ref<Triggerable> triggerableTarget;   // used instead of targetID
  LevelTimelineSignal timeTrigger;              // if enabled, cars don't trigger the node
  bool useTriggeredByAsSequenceTarget = false;  // the sequence's camera looks at the car
  std::string audioEvent;
  engine::Ref<engine::SceneObject> audioSource;

  engine::Ref<KovraEngine::DriftCar> TriggeredBy() const { return triggeredBy; }  // the last car
  void Enable() { SetColliderEnabled(true); }
  void Disable() { SetColliderEnabled(false); }
  void Reset();
  // Afterwards, the car counts as not having reached the node.
  void ResetCar(engine::Ref<KovraEngine::DriftCar> car) { std::erase(_carCheck, car); }
  void OnTimeEvent(float time);
  const LevelTimelineSignal& TimeSignal() const override { return timeTrigger; }

  static void SetInTunnel(bool isInTunnel);  // changes the sound for the player, and disables rain and dust

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> collider) override;
  void AtDisable() override;
  void AtDestruction() override { AtDisable(); }

 private:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  void SetColliderEnabled(bool to);
  void CheckEventTrigger();           // logs what is missing
  bool PassesFilters(Car car) const;  // direction and speed
  void TriggerTarget();
  void PerformAction(Car car);  // what nodes of this type do to a car

  std::vector<Car> _carCheck;  // cars that have reached the node
  Car triggeredBy;
  bool _didtrigger = false;  // since the last reset
};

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

// The purpose of an event node. A container holds objects for races with a certain story. eventReset and dropAltPath do nothing
// yet.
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
  using Car = engine::Ref<KovraEngine::DriftCar>;

  NODE_TYPE nodeType = NODE_TYPE::spawnPoint;
  NODE_ID nodeID = NODE_ID::A;  // races list the ids of their active nodes
  // Only for event triggers and containers; true: the node is active in all races except those that list its nodeID
  bool disableWhenMatchingStoryID = false;

  // ---- what triggers the node
  bool TriggerOnAnyCar = true;      // false: only the player's car
  bool triggerOnce = false;         // the node triggers only once, until it is reset
  LevelTimelineSignal timeTrigger;  // if enabled, a time of the race triggers the node instead of cars

  // ---- for event triggers
  engine::Ref<Triggerable> triggerableTarget;
  std::string targetID;  // without a triggerableTarget, everything with this id is triggered: see LevelController::TriggerEventByID
  // True: targetID only refers to the node's own track piece, since TrackPiece::PostProcess appends the piece's number to it.
  // False: it stays as it is.
  bool GetUniqueTriggerIDAtRuntime = true;
  std::string audioEvent;  // sound that audioSource then makes; empty: none
  engine::Ref<engine::SceneObject> audioSource;
  bool OnlyTriggerIfExceedingSpeedRatio = false;
  float MinimumSpeedRatio = .75f;  // lowest speed for OnlyTriggerIfExceedingSpeedRatio, as a share of the car's top speed

  void Disable() { SetColliderEnabled(false); }           // cars no longer trigger the node
  void Reset();                                           // the node can trigger again; also resets its triggerableTarget
  void ResetCar(Car car) { std::erase(_carCheck, car); }  // the car's next visit counts as its first
  Car TriggeredBy() const { return triggeredBy; }         // the last car that triggered the node, or reached it for the first time
  const LevelTimelineSignal& TimeSignal() const override { return timeTrigger; }

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> collider) override;
  void AtDisable() override;
  void AtDestruction() override { AtDisable(); }

  // ---- not used by the game yet
  void Enable() { SetColliderEnabled(true); }
  HUD_EVENT_TYPE hudEventType = HUD_EVENT_TYPE::NA;  // sent when the node is triggered
  bool OnlyTriggerIfMatchingDirection = false;       // event triggers ignore cars that drive in another direction than the node's
  float MatchingAngleDegreesAllowance = 10;          // largest angle between the two directions
  bool useTriggeredByAsSequenceTarget = false;       // the camera of a triggered sequence looks at the car

 private:
  void SetColliderEnabled(bool to);
  void PrepareEventTrigger();  // also reports what is missing
  void TriggerBy(Car car);
  bool MeetsConditions(Car car) const;  // checks the car's direction and speed
  void TriggerTarget();
  void ApplyToCar(Car car);  // applies the effect of this type of node to the car
  void OnTimeEvent(float time);

  std::vector<Car> _carCheck;  // cars that have reached the node, in this order
  Car triggeredBy;
  bool _didtrigger = false;  // the node has triggered since the last reset
};

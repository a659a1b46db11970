/*
 * Gives the interface of a ghost car: a replay system with its states for recording and playing,
 * and the component that puts a car under a replay or under the computer's control. GhostDriver
 * hands out its replay system as a shared pointer, and here that pointer is null and replay mode
 * is off.
 */
#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Pointers.h"
#include "engine/core/Transform.h"

// Declared outside the namespace because the class is global; the same line inside KovraEngine
// would declare a different class.
class LevelController;

namespace KovraEngine {

class DriftCar;
namespace Replays {

class Replay;

// Plays a recorded run.
class ReplaySystem {
 public:
  ENUM_IN_CLASS(State, Idle, Recording, Playing)
  void StartRecording(engine::Ref<engine::Transform>, engine::Ref<LevelController>) { engine::NotBuilt("ReplaySystem::StartRecording"); }
  void TryRecordKeyframe(float, engine::Ref<DriftCar>, bool) { engine::NotBuilt("ReplaySystem::TryRecordKeyframe"); }
  void EraseLastSeconds(float) { engine::NotBuilt("ReplaySystem::EraseLastSeconds"); }
  void SetLaptime(float) { engine::NotBuilt("ReplaySystem::SetLaptime"); }
  State CurrentState() const { return engine::NotBuilt("ReplaySystem::CurrentState"); }
  float CurrentTimestamp() const { return engine::NotBuilt("ReplaySystem::CurrentTimestamp"); }
  float Duration() const { return engine::NotBuilt("ReplaySystem::Duration"); }
  bool IsReplayValid() const { return engine::NotBuilt("ReplaySystem::IsReplayValid"); }
  // The return type needs its namespace, since inside the class the plain name Replay means this
  // method.
  engine::Shared<Replays::Replay> Replay() const { return engine::NotBuilt("ReplaySystem::Replay"); }
  engine::Vector3 GetPlaybackAverageVelocity() const { return engine::NotBuilt("ReplaySystem::GetPlaybackAverageVelocity"); }
  bool IsBoosting() const { return engine::NotBuilt("ReplaySystem::IsBoosting"); }
};

}  // namespace Replays

// Drives a car along a replay, and hands it to the computer where that ends.
class GhostDriver : public engine::Component {
 public:
  // Agrees with the null from ReplaySystem below: a caller that asks for replay mode first doesn't
  // go on to use the pointer.
  bool IsReplayMode() const { return false; }
  engine::Shared<Replays::ReplaySystem> ReplaySystem() const { return nullptr; }
  void Setup(engine::Ref<DriftCar>) { engine::NotBuilt("GhostDriver::Setup"); }
  void SetReplay(engine::Shared<Replays::Replay>, float) { engine::NotBuilt("GhostDriver::SetReplay"); }
  void SwitchToReplay() { engine::NotBuilt("GhostDriver::SwitchToReplay"); }
  void SwitchToAI(bool, bool) { engine::NotBuilt("GhostDriver::SwitchToAI"); }
  bool IsReplayAlmostComplete(float) const { return false; }
  void SetReplayTime(float) { engine::NotBuilt("GhostDriver::SetReplayTime"); }
};

}  // namespace KovraEngine

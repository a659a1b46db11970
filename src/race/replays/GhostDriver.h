#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Pointers.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;
namespace Replays {

class Replay;

// Plays a recorded run.
class ReplaySystem {
 public:
  engine::Vector3 GetPlaybackAverageVelocity() const { return engine::NotBuilt("ReplaySystem::GetPlaybackAverageVelocity"); }
  bool IsBoosting() const { return engine::NotBuilt("ReplaySystem::IsBoosting"); }
};

}  // namespace Replays

// Drives a car along a replay, and hands it to the computer where that ends.
class GhostDriver : public engine::Component {
 public:
  bool IsReplayMode() const { return false; }
  engine::Shared<Replays::ReplaySystem> ReplaySystem() const { return nullptr; }
  void Setup(engine::Ref<DriftCar>) {}
  void SetReplay(engine::Shared<Replays::Replay>, float) { engine::NotBuilt("GhostDriver::SetReplay"); }
  void SwitchToReplay() { engine::NotBuilt("GhostDriver::SwitchToReplay"); }
  void SwitchToAI(bool, bool) { engine::NotBuilt("GhostDriver::SwitchToAI"); }
  void SetReplayTime(float) { engine::NotBuilt("GhostDriver::SetReplayTime"); }
};

}  // namespace KovraEngine

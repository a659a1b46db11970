#pragma once
#include "game/race/replays/ReplaySystem.h"

namespace KovraEngine {

// Options of GhostDriver::SwitchToAI.
struct AITakeover {
  bool forceChangeover = false;  // the AI also takes over a car that doesn't follow a recording
  bool setDriverType = false;    // the results also show the car as one that the AI drives
};

// Drives a car along a recording, synchronised with the race time. The AI takes over where the recording ends or, on endless
// tracks, leads through a wall. Every race car has a GhostDriver; CarManager sets its time.
class GhostDriver : public engine::Component {
 public:
  void Setup(engine::Ref<DriftCar> car);  // discards the recording of an earlier race
  // headStartTime: time in s that is skipped at the beginning of the recording.
  void SetReplay(engine::Shared<Replays::Replay> replay, float headStartTime);
  void SetReplayTime(float timestamp);       // s of the race
  void SwitchToAI(AITakeover options = {});  // the AI takes over the car; by default, only if the car follows a recording
  void SwitchToReplay();                     // continues the recording at the next SetReplayTime

  bool IsReplayMode() const { return _isReplayMode && _replaySystem && _replaySystem->IsReplayValid(); }
  engine::Shared<Replays::ReplaySystem> ReplaySystem() const { return _replaySystem; }
  // Returns true if the recording ends within `margin` seconds.
  bool IsReplayAlmostComplete(float margin) const { return _replaySystem && _replaySystem->IsPlaybackAlmostComplete(margin); }

  // ---- not called by the game yet
  bool IsReplayComplete() const { return _replaySystem && _replaySystem->IsComplete(); }

 private:
  engine::Ref<DriftCar> _car;
  engine::Shared<Replays::ReplaySystem> _replaySystem;
  bool _isReplayMode = true;  // follows the recording, if there is one
  float _headStart = 0;       // s
};

}  // namespace KovraEngine

#pragma once
#include "game/race/replays/ReplaySystem.h"

namespace KovraEngine {

// Drives a car along a recording, in step with the race's time, and hands it to the computer where that ends, or leads through a
// wall. Every race car has one; the car manager tells it the time.
class GhostDriver : public engine::Component {
 public:
  void Setup(engine::Ref<DriftCar> car);                                        // forgets the recording of an earlier race
  void SetReplay(engine::Shared<Replays::Replay> replay, float headStartTime);  // s of it that lie behind the car at the start
  void SetReplayTime(float timestamp);                                          // s of the race
  // Not forced: only a car that follows a recording. `setDriverType`: results count it as the computer's, too.
  void SwitchToAI(bool forceChangeover, bool setDriverType);
  void SwitchToReplay();

  bool IsReplayMode() const { return _isReplayMode && _replaySystem && _replaySystem->IsReplayValid(); }
  engine::Shared<Replays::ReplaySystem> ReplaySystem() const { return _replaySystem; }
  // margin: s
  bool IsReplayAlmostComplete(float margin) const { return _replaySystem && _replaySystem->IsPlaybackAlmostComplete(margin); }
  bool IsReplayComplete() const { return _replaySystem && _replaySystem->IsComplete(); }

 private:
  engine::Ref<DriftCar> _car;
  engine::Shared<Replays::ReplaySystem> _replaySystem;
  bool _isReplayMode = true;
  float _headStart = 0;  // s
};

}  // namespace KovraEngine

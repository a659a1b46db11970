#pragma once
#include "engine/interface/DeveloperPanel.h"
#include "game/race/replays/ReplaySystem.h"
#include "tools/replays/KeptGhosts.h"

namespace KovraEngine::Replays {

// The recorder, tried out by itself: arrow keys steer a marker, Space records it and plays that back in a loop, R takes back
// the last moments, T all since it was nearest to the played marker, a slider leads through the time. Numbers stand at every
// fifth keyframe. Drives can be smoothed and kept.
class GhostReplayTesting : public engine::DeveloperPanel {
 public:
  ENUM_IN_CLASS(GhostState, Idle, Recording, Playback)
  engine::Ref<engine::Transform> targetTransform, playbackTransform;  // that is steered, and that is played
  std::string replayData;                                             // Base64, played at the start

  GhostState CurrentState() const { return currentState; }
  const std::vector<engine::Vector3>& TrackingPoints() const { return trackingPoints; }
  void StartRecording();
  void StartPlayback(engine::Shared<Replay> replay);
  void ScrubTo(float share);  // of the replay's time, 0 to 1
  void Smooth();              // plays the same drive without the jerks of the hand that steered it

  void AtFirstFrame() override;
  void EachFrame() override;
  void Draw() override;

 private:
  void Play(const std::string& base64);
  void Record();
  GhostState currentState = GhostState::Idle;
  std::vector<engine::Vector3> trackingPoints;
  ReplaySystem replaySystem;
  float playbackTime = 0, recordingTime = 0;  // s
  engine::Owned<KeptGhosts> kept{new KeptGhosts};
};

}  // namespace KovraEngine::Replays

#pragma once
#include <string>
#include <vector>
#include "engine/interface/DeveloperPanel.h"
#include "game/race/replays/ReplaySystem.h"
#include "tools/replays/SavedReplays.h"

namespace KovraEngine::Replays {

// Test of the replay recorder: arrow keys steer a marker, Space records it and then plays the recording in a loop, with a second
// marker. While recording, R deletes the last moments, and T everything after the keyframe that is nearest to the played marker. A
// slider changes the time. Every fifth keyframe is numbered. Recordings can be smoothed and saved.
class GhostReplayTesting : public engine::DeveloperPanel {
 public:
  ENUM_IN_CLASS(GhostState, Idle, Recording, Playback)

  // Set before the first frame
  engine::Ref<engine::Transform> targetTransform;    // the steered marker
  engine::Ref<engine::Transform> playbackTransform;  // the played marker
  std::string replayData;                            // recording in Base64 that is played at the start

  GhostState CurrentState() const { return currentState; }
  void StartRecording();
  void StartPlayback(engine::Shared<Replay> replay);
  void ScrubTo(float progress);  // 0 to 1
  void Smooth();                 // replaces the played recording by one without the jerks of manual steering

  void AtFirstFrame() override;
  void EachFrame() override;
  void Draw() override;

  // ---- not called by the game yet
  const std::vector<engine::Vector3>& TrackingPoints() const { return trackingPoints; }

 private:
  void Play(const std::string& base64);
  void Record();  // called in each frame
  void HandleRecordingKeys();
  void Steer();
  GhostState currentState = GhostState::Idle;
  std::vector<engine::Vector3> trackingPoints;  // positions of the numbered keyframes
  ReplaySystem replaySystem;
  float playbackTime = 0;                                      // s
  float recordingTime = 0;                                     // s
  engine::Owned<SavedReplays> savedReplays{new SavedReplays};  // an object of its own, since callbacks refer to it
};

}  // namespace KovraEngine::Replays

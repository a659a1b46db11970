#pragma once
#include <string>
#include "tools/replays/GhostDriverGizmos.h"

namespace KovraEngine::Replays {

// Moves a car along a recording, in step with the race's time, to watch a drive again or to race against it.
class ReplayPlayback : public engine::Component {
 public:
  // ---- set before the first frame. The recording comes in one of two formats; if both are set, the first valid one is used.
  std::string m_GhostJson;     // {"ghostData": "…"}
  std::string m_ReplayBase64;  // the recording alone
  engine::Ref<engine::Transform> m_VehicleTransform;
  int m_GizmoOptions = GhostDriverGizmos::All;

  // ---- can be changed at any time
  float m_HeadStart = 0;  // time in s by which the recording is ahead of the race
  bool AutoPlay = true;   // true: follows the race's time; false: only SetPlaybackTime moves it

  engine::Shared<Replay> ReplayData() const { return mReplayData; }
  engine::Shared<Replay> ParseReplay() const;           // returns a replay without keyframes after logging an error
  float PlaybackTime() const { return mPlaybackTime; }  // s
  void SetPlaybackTime(float seconds);

  void AtFirstFrame() override;
  void AfterFrame() override;

 private:
  static bool TryParseJSON(Replay& replay, const std::string& json);
  static bool TryParseBase64(Replay& replay, const std::string& text);
  void Move();
  engine::Shared<Replay> mReplayData;
  engine::Shared<ReplaySystem> mReplaySystem;
  float mPlaybackTime = 0;  // s
};

}  // namespace KovraEngine::Replays

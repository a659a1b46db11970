#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Pointers.h"
#include "engine/core/Transform.h"
#include "game/race/replays/Replay.h"

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Replays {

// Records one car's drive in equal time steps, independent of the frame rate, or moves a car along a recording. A car that starts
// at another place than the recorded one is led to the recorded line within the first seconds. Calls that don't fit the current
// state throw std::logic_error.
class ReplaySystem {
 public:
  static constexpr int RecordFrameRate = 12;          // keyframes per second
  static constexpr float StartOffsetMinDuration = 2;  // least time in s in which a car from another place reaches the recorded line
  ENUM_IN_CLASS(State, Idle, Recording, Playing)

  State CurrentState() const { return mCurrentState; }
  float CurrentTimestamp() const { return mCurrentTimestamp; }  // s, last recorded or played
  engine::Shared<Replays::Replay> Replay() const { return mReplayData; }
  bool IsReplayValid() const { return mReplayData && mReplayData->IsValid(); }

  // ---- recording
  // target: its parent must be at the world's origin, since keyframes contain local positions
  void StartRecording(engine::Ref<engine::Transform> target, engine::Ref<LevelController> level = nullptr);
  // Call this in each frame: it adds a keyframe whenever one is due, or with forceRecord in any case. car: whose state is recorded;
  // may be null. Returns false if the target was destroyed.
  bool TryRecordKeyframe(float timestamp, engine::Ref<DriftCar> car, bool forceRecord);
  void EraseLastSeconds(float eraseDuration);                  // call after the car was rewound
  void EraseToClosestKeyframe(engine::Vector3 worldPosition);  // erases the keyframe nearest to this position, and all later ones
  void SetLaptime(float lapTime);                              // s

  // ---- playing
  void StartPlayback(engine::Shared<Replays::Replay> replay, engine::Ref<engine::Transform> replayTarget, float startTime);
  // Moves the car to its place at this time (s); does nothing during physics steps. teleport: also forgets the last played
  // keyframe, so that IsBoosting, IsCrashed and IsGrounded are false if there is nothing to play.
  void Playback(float timestamp, bool teleport = false);
  engine::Vector3 GetPlaybackAverageVelocity() const;  // m/s, over the last five keyframes
  bool IsPlaybackAlmostComplete(float margin) const;   // margin: s
  bool IsComplete() const { return !mReplayData || mCurrentTimestamp >= mReplayData->Duration(); }
  // State of the recorded car at the last played time
  bool IsBoosting() const { return mLastPlaybackKeyframe.IsBoosting(); }
  bool IsCrashed() const { return mLastPlaybackKeyframe.IsCrashed(); }
  bool IsGrounded() const { return mLastPlaybackKeyframe.IsGrounded(); }

 private:
  void ThrowIfIncorrectState(State expectedState) const;
  struct Pose {
    engine::Vector3 position;
    engine::Quaternion rotation;
  };
  Pose PlaybackInterpolate(float timestamp);  // recorded pose at this time; also updates the last played keyframe

  State mCurrentState = State::Idle;
  engine::Shared<Replays::Replay> mReplayData;
  float mCurrentTimestamp = 0;

  // recording
  engine::Ref<engine::Transform> mRecordingTargetTransform;

  // playing
  engine::Ref<engine::Transform> mPlaybackTargetTransform;
  engine::Vector3 mStartPositionOffset{0};  // offset of the moved car from its recorded position, at the start
  float mStartPositionOffsetDuration = 0;   // time in s that the car takes to reach the recorded line
  ReplayKeyframe mLastPlaybackKeyframe;     // keyframe before the last played time
  int mLastPlaybackKeyframeIndex = 0;
};

}  // namespace KovraEngine::Replays

#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Pointers.h"
#include "engine/core/Transform.h"
#include "game/race/replays/Replay.h"

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Replays {

// Records one car's drive in equal steps, however long the frames are, or moves a car along a recording. A recorded car
// that began elsewhere than the one it moves is led over to the recording within the first seconds.
// What doesn't fit the state is a std::logic_error.
class ReplaySystem {
 public:
  static constexpr int RecordFrameRate = 12;          // keyframes per second
  static constexpr float StartOffsetMinDuration = 2;  // s
  ENUM_IN_CLASS(State, Idle, Recording, Playing)

  State CurrentState() const { return mCurrentState; }
  float CurrentTimestamp() const { return mCurrentTimestamp; }  // s, last recorded or played
  engine::Shared<Replays::Replay> Replay() const { return mReplayData; }
  bool IsReplayValid() const { return mReplayData && mReplayData->IsValid(); }

  // ---- recording
  void StartRecording(engine::Ref<engine::Transform> target, engine::Ref<LevelController> level = nullptr);
  bool TryRecordKeyframe(float timestamp, engine::Ref<DriftCar> car, bool forceRecord);  // false: the car is gone
  void EraseLastSeconds(float eraseDuration);                                            // the car was taken back in time
  void EraseToClosestKeyframe(engine::Vector3 worldPosition);
  void SetLaptime(float lapTime);

  // ---- playing
  void StartPlayback(engine::Shared<Replays::Replay> replay, engine::Ref<engine::Transform> replayTarget, float startTime);
  void Playback(float timestamp, bool teleport = false);  // nothing within a physics step
  engine::Vector3 GetPlaybackAverageVelocity() const;
  bool IsPlaybackAlmostComplete(float margin) const;
  bool IsComplete() const { return !mReplayData || mCurrentTimestamp >= mReplayData->Duration(); }
  bool IsBoosting() const { return mLastPlaybackKeyframe.IsBoosting(); }
  bool IsCrashed() const { return mLastPlaybackKeyframe.IsCrashed(); }
  bool IsGrounded() const { return mLastPlaybackKeyframe.IsGrounded(); }

 private:
  void ThrowIfIncorrectState(State expectedState) const;
  ReplayKeyframe Now(float timestamp, engine::Ref<DriftCar> car) const;
  void PlaybackInterpolate(float timestamp, engine::Vector3& position, engine::Quaternion& rotation);
  int FindNextPlaybackKeyframeIndex(float timestamp) const;
  void Remember(int index);

  State mCurrentState = State::Idle;
  engine::Shared<Replays::Replay> mReplayData;
  float mCurrentTimestamp = 0;
  engine::Ref<engine::Transform> mRecordingTargetTransform, mPlaybackTargetTransform;
  float mLastRecordKeyframeTime = 0;
  engine::Vector3 mStartPositionOffset{0};  // from the recording to the car that it moves, at the start
  float mStartPositionOffsetDuration = 0;   // s until it is gone
  ReplayKeyframe mLastPlaybackKeyframe;     // the one before the time played last
  int mLastPlaybackKeyframeIndex = 0;
};

}  // namespace KovraEngine::Replays

#include "game/race/replays/ReplaySystem.h"
#include "core/RandomNorv.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Replays {

static constexpr float recordInterval = 1.f / ReplaySystem::RecordFrameRate;  // s

void ReplaySystem::ThrowIfIncorrectState(State expectedState) const {
  if (mCurrentState == expectedState) return;
  throw std::logic_error("Operation invalid due to the state of the object. Current state is " +
      std::string(engine::EnumNames<State>::Of(mCurrentState)) + ", but expected " +
      std::string(engine::EnumNames<State>::Of(expectedState)));
}

// ---- recording

void ReplaySystem::StartRecording(Ref<engine::Transform> target, Ref<LevelController> level) {
  mReplayData = engine::MakeShared<Replays::Replay>(level);
  mCurrentTimestamp = 0;
  mRecordingTargetTransform = target;
  mCurrentState = State::Recording;
}

static uint8_t FlagsOf(const Ref<DriftCar>& car) {
  uint8_t flags = ReplayKeyframe::None;
  if (!car) return flags;
  if (car->DidCrash) flags |= ReplayKeyframe::Crashed;
  if (car->Handling() && car->Handling()->IsTouchingGround()) flags |= ReplayKeyframe::Grounded;
  if (car->Handling() && car->Handling()->IsBoosting()) flags |= ReplayKeyframe::Boosting;
  return flags;
}

bool ReplaySystem::TryRecordKeyframe(float timestamp, Ref<DriftCar> car, bool forceRecord) {
  ThrowIfIncorrectState(State::Recording);
  if (!mRecordingTargetTransform) return false;
  const ReplayKeyframe current{
      .Timestamp = timestamp,
      .Position = mRecordingTargetTransform->LocalPosition(),
      .Rotation = mRecordingTargetTransform->LocalRotation(),
      .Flags = FlagsOf(car),
  };
  if (forceRecord || mReplayData->Keyframes.empty()) mReplayData->AddKeyframe(current);

  // Adds keyframes at equal intervals from the last keyframe to the car's current state. After a long frame, several are added.
  while (timestamp - mReplayData->Duration() > recordInterval) {
    const ReplayKeyframe last = mReplayData->Keyframes.back();  // a copy, since AddKeyframe can move the list
    const float weight = recordInterval / (timestamp - last.Timestamp);
    mReplayData->AddKeyframe({
        .Timestamp = engine::Lerp(last.Timestamp, timestamp, weight),
        .Position = engine::Lerp(last.Position, current.Position, weight),
        .Rotation = engine::Slerp(last.Rotation, current.Rotation, weight),
        .Flags = current.Flags,
    });
  }
  mCurrentTimestamp = timestamp;
  return true;
}

void ReplaySystem::EraseLastSeconds(float eraseDuration) {
  ThrowIfIncorrectState(State::Recording);
  mCurrentTimestamp = std::max(mCurrentTimestamp - eraseDuration, 0.f);
  const bool erasesAll = eraseDuration >= mReplayData->Duration();
  if (erasesAll) mReplayData->Keyframes.clear();  // Replay::EraseLastSeconds would erase nothing
  else mReplayData->EraseLastSeconds(eraseDuration);
}

void ReplaySystem::EraseToClosestKeyframe(Vector3 worldPosition) {
  ThrowIfIncorrectState(State::Recording);
  const auto& keyframes = mReplayData->Keyframes;
  const auto closest = std::ranges::min_element(
      keyframes, {}, [&](const ReplayKeyframe& k) { return engine::SqrMagnitude(k.Position - worldPosition); });
  if (closest != keyframes.end()) EraseLastSeconds(mCurrentTimestamp - closest->Timestamp);
}

void ReplaySystem::SetLaptime(float lapTime) {
  if (mReplayData) mReplayData->SetLapTime(lapTime);
}

// ---- playback

// Returns the time in s that the car takes to reach its recorded line. offset: from this line to the car's place at the start
static float DrawOffsetDuration(Vector3 offset) {
  constexpr float farFromLine = 8;     // m; a car this far from the line gets one more second
  constexpr float maxRandomDelay = 4;  // s; cars that all change their lines at the same time would look unnatural
  const float distanceDelay = engine::Clamp01(engine::Magnitude(offset) / farFromLine);
  return distanceDelay + ReplaySystem::StartOffsetMinDuration + RandomNorv::Value() * maxRandomDelay;
}

void ReplaySystem::StartPlayback(engine::Shared<Replays::Replay> replay, Ref<engine::Transform> replayTarget, float startTime) {
  mReplayData = replay;
  mPlaybackTargetTransform = replayTarget;
  mCurrentTimestamp = std::max(startTime, 0.f);
  if (!IsReplayValid()) {
    mCurrentState = State::Idle;
    return engine::LogError("[ReplaySystem] Invalid ghost data passed to ReplaySystem");
  }
  mStartPositionOffset = replayTarget->LocalPosition() - replay->Keyframes[0].Position;
  mStartPositionOffsetDuration = DrawOffsetDuration(mStartPositionOffset);
  mCurrentState = State::Playing;
  Playback(mCurrentTimestamp, /*teleport=*/true);
}

void ReplaySystem::Playback(float timestamp, bool teleport) {
  if (engine::Clock::isStep) return;  // callers also update ghosts in physics steps, but the time of the race only passes in frames
  ThrowIfIncorrectState(State::Playing);
  if (teleport) {
    mLastPlaybackKeyframe = {};
    mLastPlaybackKeyframeIndex = -1;
  }
  mCurrentTimestamp = timestamp;
  if (!mPlaybackTargetTransform || !mReplayData) return;
  const Pose recorded = PlaybackInterpolate(timestamp);
  const Vector3 offset = mStartPositionOffset * (1 - engine::Clamp01(timestamp / mStartPositionOffsetDuration));
  mPlaybackTargetTransform->SetLocalPosition(recorded.position + offset);
  mPlaybackTargetTransform->SetLocalRotation(recorded.rotation);
}

ReplaySystem::Pose ReplaySystem::PlaybackInterpolate(float timestamp) {
  // Before the first keyframe and after the last one, `from` and `to` are the same.
  const auto& keyframes = mReplayData->Keyframes;
  const int last = int(keyframes.size()) - 1;
  const int next = mReplayData->GetNextKeyframeFromTimestamp(timestamp);
  const bool isAfterEnd = next < 0;
  mLastPlaybackKeyframeIndex = isAfterEnd ? last : std::max(next - 1, 0);
  mLastPlaybackKeyframe = keyframes[mLastPlaybackKeyframeIndex];
  const ReplayKeyframe& from = mLastPlaybackKeyframe;
  const ReplayKeyframe& to = keyframes[isAfterEnd ? last : next];
  const float weight = engine::InverseLerp(from.Timestamp, to.Timestamp, timestamp);
  return {engine::Lerp(from.Position, to.Position, weight), engine::Slerp(from.Rotation, to.Rotation, weight)};
}

Vector3 ReplaySystem::GetPlaybackAverageVelocity() const {
  constexpr int averagedKeyframes = 5;
  return mReplayData ? mReplayData->GetAverageVelocityAtFrame(mLastPlaybackKeyframeIndex, averagedKeyframes) : engine::Vector3Zero;
}

bool ReplaySystem::IsPlaybackAlmostComplete(float margin) const {
  return mCurrentState == State::Playing && mCurrentTimestamp >= mReplayData->Duration() - margin;
}

}  // namespace KovraEngine::Replays

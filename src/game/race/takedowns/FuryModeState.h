#pragma once
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay::EndlessTakedown {

// The meter of a car's fury and its time. Damage done to targets fills it, left alone it runs dry; a full one burns down as fury.
class FuryModeState {
 public:
  engine::Event<> Started, Stopped, PoolValueChanged;
  bool AutoStartOnMaxPool = true;

  float Pool() const { return mPool; }  // 0 to its maximum
  void SetPool(float to);
  float PoolMax() const { return mPoolMax; }
  void SetPoolMax(float to);
  float PoolPercentage() const { return mPool / mPoolMax; }
  void SetPoolPercentage(float to);  // 0 to 1

  bool Active() const { return mActive; }
  float MaxDuration() const;  // s that a full meter lasts; a race may say otherwise
  void SetMaxDuration(float seconds) { mMaxDuration = seconds; }
  float Duration() const { return mDuration; }  // s, of the one that runs
  float TimeElapsed() const;                    // s; its first second doesn't count
  float TimeRemaining() const { return mActive ? mDuration - TimeElapsed() : 0; }
  float TimeRemainingPercentage() const;  // 0 to 1

  void Start();  // for as long as the meter is full; never shortens one that runs
  void Start(float poolPercentageOverride);
  void Stop();
  void Step(float delta);  // s of the game's time

 private:
  float mPool = 0, mPoolMax = 4;
  float mMaxDuration = 15, mDuration = 0, mTimeStarted = 0;  // s
  bool mActive = false;
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown

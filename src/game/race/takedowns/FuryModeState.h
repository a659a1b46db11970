#pragma once
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay::EndlessTakedown {

// A car's fury meter, called Pool, and the time of its fury mode. Damage to targets fills the meter, which otherwise slowly
// empties. A full meter is used up by fury mode.
class FuryModeState {
 public:
  engine::Event<> Started;
  engine::Event<> Stopped;
  engine::Event<> PoolValueChanged;  // not sent when fury mode empties the meter, which Started and Stopped report

  // ---- the meter
  float Pool() const { return mPool; }  // 0 to PoolMax
  void SetPool(float to);
  float PoolMax() const { return mPoolMax; }
  float PoolPercentage() const { return mPool / mPoolMax; }  // 0 to 1
  void SetPoolPercentage(float to);                          // 0 to 1

  // ---- the time
  bool Active() const { return mActive; }
  float MaxDuration() const;  // duration in s of a fury mode that starts with a full meter; a race can override it
  void SetMaxDuration(float seconds) { mMaxDuration = seconds; }
  float Duration() const { return mDuration; }  // s, of the current fury mode
  float TimeElapsed() const;                    // s; the first second doesn't count
  float TimeRemaining() const { return mActive ? mDuration - TimeElapsed() : 0; }
  float TimeRemainingPercentage() const;  // 0 to 1

  // ---- control
  // Starts fury mode and empties the meter, which determines the duration. Has no effect during a fury mode of longer duration.
  void Start();
  void Stop();
  void Step(float delta);  // call it each frame; delta: s

  bool AutoStartOnMaxPool = true;  // starts fury mode once the meter is full; otherwise the owner calls Start()

  // ---- not used by the game yet
  void Start(float poolPercentageOverride);  // starts fury mode as if this share of the meter were filled
  void SetPoolMax(float to);

 private:
  float mPool = 0;
  float mPoolMax = 4;       // a target's whole health adds 1 to the meter, before multipliers
  float mMaxDuration = 15;  // s
  float mDuration = 0;      // s
  float mTimeStarted = 0;   // s of game time
  bool mActive = false;
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown

#pragma once
#include <cstdint>

namespace engine {

// The game's clock. RunFrame advances it. Reset() restores the initial values, and has to know each member.
struct Clock {
  // ---- the current time: set by the frame loop only
  static inline int64_t frame = 0;
  static inline double time = 0;           // game time in s since the start; runs slower or faster with `scale`
  static inline double realTime = 0;       // real time in s since the program's start
  static inline double sceneLoadTime = 0;  // `time` when the latest scene was loaded
  static inline float delta = 0;           // duration of this frame in s of game time; during a physics step: duration of the step
  static inline float realDelta = 0;       // s since the last frame
  static inline bool isStep = false;       // true during a physics step
  static inline float accumulator = 0;     // game time in s that physics steps haven't covered yet

  // ---- settings: may be changed at any time
  static constexpr float defaultStep = .02f;
  static constexpr float defaultMaxDelta = .1f;
  static inline float scale = 1;                   // speed of game time; 0: paused
  static inline float step = defaultStep;          // s; length of a physics step
  static inline float maxDelta = defaultMaxDelta;  // s; longest `delta` of a frame, so that the game doesn't jump after a stall
  static inline float tweenScale = 1;              // speed of all tweens
  // True in normal play: each frame advances the clock by the real time since the last frame. False in tests and scripted runs: the
  // caller sets the length of each frame, and frames wait until files are loaded and server responses have arrived.
  static inline bool isRealTime = false;

  // ---- date and time, in ticks of 100 ns since 0001-01-01
  static constexpr int64_t TicksPerSecond = 10'000'000;
  static constexpr int64_t UnixEpoch = 621'355'968'000'000'000;
  static int64_t UtcTicks();
  static int64_t LocalTicks();           // date and time in the local time zone
  static void SetUtcTicks(int64_t now);  // for tests: from now on, date and time follow `realTime` instead of the system clock
  static void FollowSystemClock();       // date and time follow the system's clock again

  static void Reset();  // everything except isRealTime
};

}  // namespace engine

#pragma once
#include <string>
#include "engine/core/Scene.h"

namespace engine {

// The one clock. Only RunFrame moves it; its last line may be set.
struct Clock {
  static inline int64_t frame = 0;
  static inline double time = 0, realTime = 0;   // s since the start; the first follows the scale
  static inline double sceneLoaded = 0;          // the time at which the last scene came
  static inline float delta = 0, realDelta = 0;  // s; within a physics step, delta is the step
  static inline bool isStep = false;             // within a physics step
  static inline float ahead = 0;                 // s that game time is ahead of the last physics step
  static inline float scale = 1, step = 0.02f, maxDelta = 0.1f;
  static inline float tweenScale = 1;     // all tweens run at it
  static inline bool isMeasured = false;  // frames last as long as they do; else they are driven, and wait for outside answers

  // The calendar, in ticks of 100 ns since 0001-01-01. It follows the system's clock, or realTime once a test has set it.
  static int64_t UtcTicks();
  static int64_t LocalTicks();           // as the player's wall clock shows it
  static void SetUtcTicks(int64_t now);  // 0: the system's again
  static constexpr int64_t TicksPerSecond = 10'000'000, UnixEpoch = 621'355'968'000'000'000;
};

void RunFrame(double elapsed);  // real seconds since the last one: measured, or a test's own
void Reset();                   // destroys every object; clock and statics begin anew

// What other layers do in a frame; an empty stage is skipped.
enum class Stage { Input, BeforeSteps, Solve, Contacts, AfterSteps, Tweens, Animation, Layout, Drawing, Count };
inline void (*stages[int(Stage::Count)])() = {};

// Services that are looked after once a frame, before its first-frame calls: answers from outside, loads, stored settings.
// A static in their source file: static const EveryFrame poll([] { … });
struct EveryFrame {
  explicit EveryFrame(void (*call)());
  void (*const call)();
  const EveryFrame* const next;  // all of them, the last one first
};

// Who goes first, for a class and those derived from it; a later line wins. Before the first component is made.
void SetOrder(bool (*fits)(Component*), int frame, int step);
template <class T> void SetOrder(int frame, int step = 0) {
  SetOrder([](Component* c) { return dynamic_cast<T*>(c) != nullptr; }, frame, step);
}

}  // namespace engine

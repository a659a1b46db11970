#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Scene.h"

namespace engine {

// The game's clock. Only RunFrame advances it; the members from `scale` on may be set.
struct Clock {
  static inline int64_t frame = 0;
  static inline double time = 0;           // s of game time since the start; follows `scale`
  static inline double realTime = 0;       // s since the start
  static inline double sceneLoadTime = 0;  // `time` when the latest scene was loaded
  static inline float delta = 0;           // s of game time; during a physics step, its length
  static inline float realDelta = 0;       // s
  static inline bool isStep = false;       // true during a physics step
  static inline float accumulator = 0;     // s of game time that physics steps haven't covered yet
  static inline float scale = 1;           // speed of game time
  static inline float step = 0.02f;        // s; length of a physics step
  static inline float maxDelta = 0.1f;     // s; longest `delta` of a frame
  static inline float tweenScale = 1;      // speed of all tweens
  // True while somebody plays: each frame advances the clock by the time that has really passed. False in tests and scripted runs:
  // the caller chooses the length of each frame, and frames wait for loading files and server responses.
  static inline bool isRealTime = false;

  // Date and time in ticks of 100 ns since 0001-01-01. They follow the system clock, or realTime once a test has set them.
  static int64_t UtcTicks();
  static int64_t LocalTicks();           // in the local time zone
  static void SetUtcTicks(int64_t now);  // 0 returns to the system clock
  static constexpr int64_t TicksPerSecond = 10'000'000;
  static constexpr int64_t UnixEpoch = 621'355'968'000'000'000;
};

void RunFrame(double elapsed);  // real seconds since the last frame: measured, or chosen by a test
void Reset();                   // destroys every object, and resets the clock and all Statics

// Functions of other parts of the engine, such as physics and rendering. They run once per frame in this order, except that
// Solve and Contacts run in each physics step, and BeforeSteps only in frames that have one. Empty stages are skipped.
enum class Stage { Input, BeforeSteps, Solve, Contacts, AfterSteps, Tweens, Animation, Layout, Drawing, Count };
inline void (*stages[int(Stage::Count)])() = {};

// Runs a function before main(), for parts of the program that register themselves:
//   static const AtStartup registerStage([] { stages[int(Stage::Layout)] = &LayOut; });
struct AtStartup {
  explicit AtStartup(void (*call)()) { call(); }
};

// Runs a function once per frame, before the AtFirstFrame callbacks: to poll network answers, loads, stored settings. Defined as a
// static object in the source file of the service: static const EveryFrame poll([] { … });
struct EveryFrame {
  explicit EveryFrame(void (*call)());
  void (*const call)();
  const EveryFrame* const next;  // linked list of all instances, the latest first
};

// Sets the update order of a class and its subclasses; the last matching call wins. To be called before the first component exists.
void SetOrder(bool (*matches)(Component*), int frame, int step);
template <class T> void SetOrder(int frame, int step = 0) {
  SetOrder([](Component* c) { return dynamic_cast<T*>(c) != nullptr; }, frame, step);
}

}  // namespace engine

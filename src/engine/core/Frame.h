#pragma once
#include <string>
#include "engine/core/Scene.h"

namespace engine {

// The one clock. Only RunFrame moves it; its last line may be set.
struct Clock {
  static inline int64_t frame = 0;
  static inline double time = 0, realTime = 0;         // s since the start; the first follows the scale
  static inline double sceneLoaded = 0;                // the time at which the last scene came
  static inline float delta = 0, realDelta = 0;        // s; within a physics step, delta is the step
  static inline float ahead = 0;                       // s that game time is ahead of the last physics step
  static inline float scale = 1, step = 0.02f, maxDelta = 0.1f;
  static inline float tweenScale = 1;                  // all tweens run at it
};

void RunFrame(double elapsed);                         // real seconds since the last one: measured, or a test's own
void Reset();                                          // destroys every object; clock and statics begin anew

// What other layers do in a frame; an empty stage is skipped.
enum class Stage { Input, BeforeSteps, Solve, Contacts, AfterSteps, Tweens, Animation, Layout, Drawing, Count };
inline void (*stages[int(Stage::Count)])() = {};

// Who goes first, for a class and those derived from it; a later line wins. Before the first component is made.
void SetOrder(bool (*fits)(Component*), int frame, int step);
template <class T> void SetOrder(int frame, int step = 0) {
  SetOrder([](Component* c) { return dynamic_cast<T*>(c) != nullptr; }, frame, step);
}

}  // namespace engine

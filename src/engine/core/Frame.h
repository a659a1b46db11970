#pragma once
#include "engine/core/Clock.h"
#include "engine/core/Scene.h"

namespace engine {

void RunFrame(double elapsed);  // elapsed: real seconds since the last frame, measured or chosen by a test
void Reset();                   // destroys every object, and resets the clock and all Statics

// The parts of a frame that physics, interface, rendering and others run between the callbacks of components. Each sets the
// function of its stages with AtStartup. They run once per frame in this order, except that Solve and Contacts run in each physics
// step, and BeforeSteps only in frames that have one. Empty stages are skipped.
enum class Stage { Input, BeforeSteps, Solve, Contacts, AfterSteps, Tweens, Animation, Layout, Drawing, Count };
using StageFunction = void (*)();
inline StageFunction stages[int(Stage::Count)] = {};

// Runs a function before main(), for parts of the program that register themselves:
//   static const AtStartup registerStage([] { stages[int(Stage::Layout)] = &LayOut; });
struct AtStartup {
  explicit AtStartup(void (*call)()) { call(); }
};

// Runs a function once per frame, before the AtFirstFrame callbacks: to poll network answers, loads, stored settings. Defined as a
// static object in the source file of the service:
//   static const EveryFrame poll([] { … });
// These functions mustn't rely on each other, since their order is undefined.
struct EveryFrame {
  explicit EveryFrame(void (*call)());
  void (*const call)();
  const EveryFrame* const next;  // linked list of all instances, the latest first
};

// Sets the update order of a class and its subclasses: `frame` for EachFrame and AfterFrame, `step` for EachStep. Lower numbers run
// first; the default is 0. The last matching call wins. To be called before the first component exists.
void SetOrder(bool (*matches)(Component*), int frame, int step);
template <class T> void SetOrder(int frame, int step = 0) {
  SetOrder([](Component* c) { return dynamic_cast<T*>(c) != nullptr; }, frame, step);
}

}  // namespace engine

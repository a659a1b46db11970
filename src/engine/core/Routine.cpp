#include "engine/core/Routine.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"

namespace engine {

Wait Seconds(float time) {
  return {Wait::NextFrame, [end = Clock::time + time] { return Clock::time >= end; }};
}
Wait RealSeconds(float time) {
  return {Wait::NextFrame, [end = Clock::realTime + time] { return Clock::realTime >= end; }};
}

RunningRoutine::RunningRoutine(Routine routine, Component* host)
    : innermost(routine.Release()), host(host), hostId(host ? host->Id() : Identity{}) {
  if (innermost) innermost.promise().runner = this;
}

void Routine::promise_type::WaitAwaiter::await_suspend(Handle) {
  const bool canEndThisFrame = wait.when == Wait::FrameEnd && !world.isFrameEnding;  // the end of this frame is still to come
  runner->earliestFrame = canEndThisFrame ? Clock::frame : Clock::frame + 1;
  runner->wait = std::move(wait);
  runner->isWaiting = true;
}

bool RunningRoutine::TestWait() {
  if (!innermost || isExecuting) return false;
  const bool waitsForFrameEnd = wait.when == Wait::FrameEnd;
  // At the end of the frame, only the routines that wait for it are tested; before, only the others.
  if (waitsForFrameEnd != world.isFrameEnding) return false;
  const bool isTooEarly = wait.when != Wait::AtOnce && Clock::frame < earliestFrame;
  if (isTooEarly) return false;

  bool holds = true;
  isExecuting = true;
  try {
    holds = wait.Holds();
  } catch (...) {  // thrown again at the routine's co_await
    error = std::current_exception();
  }
  isExecuting = false;
  Unwind();  // the condition may have stopped its own routine, which can only end now
  return holds && innermost;
}

// Continues the innermost routine until it waits. If it ends or awaits another routine instead, `innermost` changes, and the loop
// continues with the new innermost routine.
void RunningRoutine::Step() {
  if (isExecuting) return;
  isWaiting = false;
  wait = Wait::AtOnce;
  while (innermost && !isWaiting) {
    Routine::Handle current = innermost;
    isExecuting = true;
    current.resume();
    isExecuting = false;
    if (current.done()) EndInnermost();
    Unwind();
  }
  if (innermost) return;
  if (error) ReportUncaught();
  InvalidateRefs();  // a null Ref means that the routine is done
}

void RunningRoutine::ReportUncaught() {
  try {
    Rethrow();
  } catch (...) {
    ReportException(host);
  }
}

// Destroys the innermost routine with its local variables; the routine that awaits it becomes the innermost.
void RunningRoutine::EndInnermost() {
  Routine::Handle ended = std::exchange(innermost, innermost.promise().outer);
  isExecuting = true;  // destructors of its locals may call this object again
  ended.destroy();
  isExecuting = false;
}

// Ends all routines if they were stopped, or if their host is destroyed or inactive. If the own object of a routine was destroyed,
// ends that routine and those that it awaits. Example: Show awaits Fade. If the object of Show is destroyed, both end; if only that
// of Fade is, Show continues. Does nothing while a routine executes: Step calls this again at its next wait.
void RunningRoutine::Unwind() {
  if (isExecuting) return;
  const bool isHostDestroyed = !hostId.IsAlive();
  if (isHostDestroyed || (host && !host->object->IsActive())) isStopped = true;
  int depth = 0;
  int endCount = 0;  // number of routines to end: the outermost that has to end, and all within it
  for (auto r = innermost; r; r = r.promise().outer) {
    ++depth;
    const bool isObjectDestroyed = !r.promise().self.IsAlive();
    if (isStopped || isObjectDestroyed) endCount = depth;
  }
  if (endCount) {  // ends these routines; the routine that awaited them continues
    isWaiting = false;
    wait = Wait::AtOnce;
  }
  for (int i = 0; i < endCount; ++i) EndInnermost();
  if (!innermost) InvalidateRefs();
}

Ref<RunningRoutine> Component::StartRoutine(Routine routine) {
  if (!object->IsActive()) {
    LogError("a routine can't be started on an inactive object", this);
    return nullptr;
  }
  RunningRoutine* runner = world.routines.emplace_back(new RunningRoutine(std::move(routine), this)).get();
  runner->Step();
  return runner;
}

void Component::StopRoutines() {
  for (size_t i = 0; i < world.routines.size(); ++i)
    if (world.routines[i]->Host() == this) world.routines[i]->Stop();
}

// ---- for the frame loop

void UnwindRoutines() {
  for (size_t i = 0; i < world.routines.size(); ++i) world.routines[i]->Unwind();
}

void RunRoutines() {
  bool hasAnyEnded = true;
  while (hasAnyEnded) {  // a routine that has ended may be what another waits for
    hasAnyEnded = false;
    for (size_t i = 0, count = world.routines.size(); i < count; ++i) {
      RunningRoutine& r = *world.routines[i];
      if (!r.TestWait()) continue;
      r.Step();
      if (r.IsDone()) hasAnyEnded = true;
    }
  }
  std::erase_if(world.routines, [](auto& r) { return r->IsDone(); });
}

void RunRoutinesAtFrameEnd() {
  world.isFrameEnding = true;
  RunRoutines();
  world.isFrameEnding = false;
}

}  // namespace engine

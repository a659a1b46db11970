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
  const bool canEndThisFrame = wait.when == Wait::FrameEnd && !world.isFrameEnding;
  runner->earliestFrame = canEndThisFrame ? Clock::frame : Clock::frame + 1;
  runner->wait = std::move(wait);
}

bool RunningRoutine::TestWait() {
  if (!innermost || isExecuting) return false;
  const Wait::When when = wait ? wait->when : Wait::AtOnce;
  // At the end of the frame, only the routines that wait for it are tested; before, only the others.
  if ((when == Wait::FrameEnd) != world.isFrameEnding) return false;
  if (when != Wait::AtOnce && Clock::frame < earliestFrame) return false;

  bool isOver = true;
  isExecuting = true;
  try {
    isOver = !wait || wait->IsConditionTrue();
  } catch (...) {  // the wait is over, and the routine's co_await throws this exception
    error = std::current_exception();
  }
  isExecuting = false;
  Unwind();  // the condition may have stopped its own routine, which can only end now
  return isOver && innermost;
}

// Continues the innermost routine until it waits. If it ends or awaits another routine instead, `innermost` changes, and the loop
// continues with the new innermost routine.
void RunningRoutine::Step() {
  if (isExecuting) return;
  wait.reset();
  while (innermost && !wait) {
    const Routine::Handle current = innermost;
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

// Ends all routines if they were stopped, or if their host is destroyed or inactive. Otherwise, ends the routines whose own object
// is destroyed (promise_type::self), and those that they await. Example: Show awaits Fade. If the object of Show is destroyed, both
// end; if only that of Fade is, Show continues.
void RunningRoutine::Unwind() {
  if (isExecuting) return;  // Step and TestWait call this again afterwards
  const bool isHostDestroyed = !hostId.IsAlive();
  if (isHostDestroyed || (host && !host->object->IsActive())) isStopped = true;

  Routine::Handle outermostToEnd;
  for (auto routine = innermost; routine; routine = routine.promise().outer) {
    const bool isObjectDestroyed = !routine.promise().self.IsAlive();
    if (isStopped || isObjectDestroyed) outermostToEnd = routine;
  }
  if (outermostToEnd) {
    wait.reset();
    const Routine::Handle remaining = outermostToEnd.promise().outer;  // the routine that continues; null if all end
    while (innermost != remaining) EndInnermost();
  }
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

// ---- all routines. These loops use indices, since the list grows when a callback or a destructor starts another routine.

void Component::StopRoutines() {
  for (size_t i = 0; i < world.routines.size(); ++i)
    if (world.routines[i]->Host() == this) world.routines[i]->Stop();
}

void UnwindRoutines() {
  for (size_t i = 0; i < world.routines.size(); ++i) world.routines[i]->Unwind();
}

void RunRoutines() {
  bool hasAnyEnded = true;
  while (hasAnyEnded) {  // tests all waits again after a routine has ended, since others may wait for its end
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

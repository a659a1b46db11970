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
    : innermost(routine.Take()), host(host), hostId(host ? host->Id() : Identity{}) {
  if (innermost) innermost.promise().run = this;
}

void Routine::promise_type::Pause::await_suspend(Handle) {
  bool thisFrame = wait.when == Wait::FrameEnd && !world.frameEnding;  // its end is still to come
  run->since = Clock::frame - thisFrame;
  run->wait = std::move(wait);
  run->waiting = true;
}

bool RunningRoutine::IsReady(bool frameEnd) {
  if (!innermost || inside || frameEnd != (wait.when == Wait::FrameEnd)) return false;
  if (wait.when != Wait::AtOnce && since >= Clock::frame) return false;
  bool holds = true;
  inside = true;
  try {
    holds = wait.Holds();
  } catch (...) {  // raised again by Rethrow
    error = std::current_exception();
  }
  inside = false;
  Unwind();  // the test may have ended its own routine
  return holds && innermost;
}

void RunningRoutine::Step() {
  if (inside) return;
  waiting = false;
  wait = Wait::AtOnce;
  while (innermost && !waiting) {
    Routine::Handle now = innermost;
    inside = true;
    now.resume();
    inside = false;
    if (now.done()) Leave();
    Unwind();
  }
  if (innermost) return;
  if (error) {
    try {
      Rethrow();
    } catch (...) {
      ReportException(host);
    }
  }
  Forget();
}

// Out of the innermost routine, whose scopes end here, to the one around it.
void RunningRoutine::Leave() {
  Routine::Handle left = std::exchange(innermost, innermost.promise().outer);
  inside = true;  // its scopes may come back here
  left.destroy();
  inside = false;
}

// Ends what was stopped, or has lost its host or the object whose operation it is. Inner scopes go first, and none
// under a routine that is running: Step comes here when it waits.
void RunningRoutine::Unwind() {
  if (inside) return;
  stopped = stopped || !hostId.IsAlive() || (host && !host->object->IsActive());
  int depth = 0, doomed = 0;
  for (auto r = innermost; r; r = r.promise().outer)
    if (++depth; stopped || !r.promise().self.IsAlive()) doomed = depth;
  if (doomed) {  // whoever awaited them goes on
    waiting = false;
    wait = Wait::AtOnce;
  }
  while (doomed-- > 0) Leave();
  if (!innermost) Forget();
}

Ref<RunningRoutine> Component::StartRoutine(Routine routine) {
  if (!object->IsActive()) {
    LogError("no routine starts on an inactive object", this);
    return nullptr;
  }
  RunningRoutine* run = world.routines.emplace_back(new RunningRoutine(std::move(routine), this)).get();
  run->Step();
  return run;
}

void UnwindRoutines() {
  for (size_t i = 0; i < world.routines.size(); ++i) world.routines[i]->Unwind();
}

void Component::StopRoutines() {
  for (size_t i = 0; i < world.routines.size(); ++i)
    if (world.routines[i]->Host() == this) world.routines[i]->Stop();
}

void RunRoutines(bool frameEnd) {
  world.frameEnding = frameEnd;
  for (bool again = true; std::exchange(again, false);)  // one that ends may be what another waits for
    for (size_t i = 0, count = world.routines.size(); i < count; ++i)
      if (RunningRoutine& r = *world.routines[i]; r.IsReady(frameEnd)) {
        r.Step();
        again |= r.IsDone();
      }
  std::erase_if(world.routines, [](auto& r) { return r->IsDone(); });
  world.frameEnding = false;
}

}  // namespace engine

#pragma once
#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <optional>
#include <utility>
#include "engine/core/Object.h"

namespace engine {

class Component;
class RunningRoutine;

// What a routine waits for: first a point in time, then a condition. Each of them is optional.
struct Wait {
  enum When : uint8_t {
    AtOnce,     // no point in time
    NextFrame,  // when the routines of the next frame run
    FrameEnd    // the end of this frame, or of the next one if this frame is already ending
  };
  When when;
  std::function<bool()> condition;  // tested in each frame until it is true; empty: no condition
  Wait(When when, std::function<bool()> condition = nullptr) : when(when), condition(std::move(condition)) {}
  bool IsConditionTrue() const { return !condition || condition(); }
};
inline Wait NextFrame() { return Wait::NextFrame; }
inline Wait EndOfFrame() { return Wait::FrameEnd; }
Wait Seconds(float time);      // game time; 0 waits for the next frame
Wait RealSeconds(float time);  // independent of the time scale
// Waits until the condition is true. It is tested at once, and then every frame. A lambda that captures objects with destructors
// has to be stored first: auto isReady = [name] { … }; co_await Until(isReady);
template <class F> Wait Until(F&& condition) {
  static_assert(std::is_lvalue_reference_v<F> || std::is_trivially_destructible_v<F>,
      "g++ 12 would destroy these captures twice: store the lambda in a variable first");
  return {Wait::AtOnce, std::forward<F>(condition)};
}

// A coroutine that runs over several frames: Routine Splash::Show() { co_await Seconds(2.5f); co_await FadeOut(); }
// It doesn't begin before a component starts it or another routine awaits it. An empty Routine is done at once.
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;
  Routine(Handle handle = {}) : handle(handle) {}
  Routine(Routine&& other) noexcept : handle(other.Release()) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(handle, other.handle);
    return *this;
  }
  ~Routine() {
    if (handle) handle.destroy();
  }
  Handle Release() { return std::exchange(handle, {}); }

 private:
  Handle handle;
};

// A started routine, including the routines that it awaits. For example, Show awaits Fade, which awaits Seconds(1). Fade is the
// innermost routine, and the only one that is resumed. When it ends, its `outer` routine, Show, becomes the innermost. When all
// have ended, IsDone() is true and every Ref to this object becomes null.
class RunningRoutine : public Object {
 public:
  // host: the component that has started it, and with which it ends. Without one, nothing tests its waits: its owner calls Step.
  explicit RunningRoutine(Routine routine, Component* host = nullptr);
  ~RunningRoutine() override { Stop(); }
  void Step();   // continues to the next wait, even if the current one isn't over
  void Stop() {  // ends all its routines, the innermost first. If a routine stops itself, it ends at its next co_await
    isStopped = true;
    Unwind();
  }
  bool IsDone() const { return !innermost; }

  // ---- for the frame loop and for components
  Component* Host() const { return host; }
  bool TestWait();  // true if its wait is over; the condition that this calls may also stop the routine
  void Unwind();    // ends routines that were stopped, or whose host or own object no longer allows them to run

 private:
  friend struct Routine::promise_type;
  void EndInnermost();
  void ReportUncaught();
  void Rethrow() {
    if (error) std::rethrow_exception(std::exchange(error, nullptr));
  }

  Routine::Handle innermost;
  Component* const host;
  const Identity hostId;  // tells whether the host still exists

  std::optional<Wait> wait;   // what the innermost routine waits for; empty if it can continue
  int64_t earliestFrame = 0;  // first frame in which `wait` can be over; not used by Wait::AtOnce

  bool isExecuting = false;  // a routine or its condition is on the call stack: nothing can be ended now, only marked as stopped
  bool isStopped = false;    // all routines end as soon as none executes
  std::exception_ptr error;  // thrown by an inner routine or a condition, to be rethrown at the co_await
};

struct Routine::promise_type {
  RunningRoutine* runner = nullptr;
  Handle outer;   // the routine that awaits this one
  Identity self;  // object whose member function this is: the routine ends with it

  promise_type() = default;
  // Finds out to which object the routine belongs, so that it can end with it. C++ passes the arguments of the coroutine to this
  // constructor, beginning with its object, or with the lambda.
  template <class First, class... Rest> explicit promise_type(First& first, Rest&...) {
    using Self = std::remove_cvref_t<First>;  // g++ 12 deduces First as Self& for *this
    if constexpr (std::derived_from<Self, Object>) self = first.Id();
    if constexpr (requires { &Self::operator(); })
      static_assert(  // lambdas with captures can't be assigned
          std::is_copy_assignable_v<Self>, "a lambda's captures are destroyed before its routine ends: pass arguments instead");
  }
  Routine get_return_object() { return Handle::from_promise(*this); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { runner->error = std::current_exception(); }

  struct WaitAwaiter {
    RunningRoutine* runner;
    Wait wait;
    bool await_ready() { return wait.when == Wait::AtOnce && wait.IsConditionTrue(); }
    void await_suspend(Handle);
    void await_resume() { runner->Rethrow(); }
  };
  struct RoutineAwaiter {
    RunningRoutine* runner;
    Handle inner;
    bool await_ready() { return !inner; }
    void await_suspend(Handle outer) {  // Step's loop resumes the inner routine, so the stack doesn't grow
      inner.promise().runner = runner;
      inner.promise().outer = outer;
      runner->innermost = inner;
    }
    void await_resume() { runner->Rethrow(); }
  };
  WaitAwaiter await_transform(Wait wait) { return {runner, std::move(wait)}; }
  RoutineAwaiter await_transform(Routine& routine) { return {runner, routine.Release()}; }   // co_await fade;
  RoutineAwaiter await_transform(Routine&& routine) { return {runner, routine.Release()}; }  // co_await Fade();
  // Awaits a started routine, tween or load: a Ref or shared_ptr to anything with IsDone(). Null counts as done. Plain pointers,
  // which could dangle, are excluded: they have no operator->().
  template <class P>
  requires requires(P p) {
    p->IsDone();
    p.operator->();
  }
  WaitAwaiter await_transform(P operation) {
    return {runner, {Wait::AtOnce, [operation] { return !operation || operation->IsDone(); }}};
  }
};

}  // namespace engine

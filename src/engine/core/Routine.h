#pragma once
#include <coroutine>
#include <exception>
#include <utility>
#include "engine/core/Object.h"

namespace engine {

class Component;
class RunningRoutine;

// What a routine waits for: a moment, and a test that must hold then, if there is one.
struct Wait {
  enum When : uint8_t { AtOnce, NextFrame, FrameEnd } when;
  std::function<bool()> test;
  Wait(When when, std::function<bool()> test = nullptr) : when(when), test(std::move(test)) {}
  bool Holds() const { return !test || test(); }
};
inline Wait NextFrame() { return Wait::NextFrame; }
inline Wait EndOfFrame() { return Wait::FrameEnd; }
Wait Seconds(float time);                  // game time; 0 waits a frame
Wait RealSeconds(float time);              // whatever the time scale
template <class F> Wait Until(F&& test) {  // asked at once, then every frame
  static_assert(std::is_lvalue_reference_v<F> || std::is_trivially_destructible_v<F>,
      "g++ 12 would destroy these captures twice: name the lambda on the line before");
  return {Wait::AtOnce, std::forward<F>(test)};
}

// An operation that waits on its way: Routine Splash::Show() { co_await Seconds(2.5f); co_await FadeOut(); }
// Nothing of it runs before a component starts it or another routine awaits it. An empty one is done at once.
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;
  Routine(Handle handle = {}) : handle(handle) {}
  Routine(Routine&& other) noexcept : handle(other.Take()) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(handle, other.handle);
    return *this;
  }
  ~Routine() {
    if (handle) handle.destroy();
  }
  Handle Take() { return std::exchange(handle, {}); }

 private:
  Handle handle;
};

// A started routine with those that it awaits inside it. Ref<RunningRoutine> reads none once it has ended.
class RunningRoutine : public Object {
 public:
  explicit RunningRoutine(Routine routine, Component* host = nullptr);  // without a host: stepped by hand
  ~RunningRoutine() override { Stop(); }
  void Step();   // on to the next wait, whatever the last one was for
  void Stop() {  // inner scopes end first; from inside: at the next wait
    stopped = true;
    Unwind();
  }
  bool IsDone() const { return !innermost; }

  Component* Host() const { return host; }  // this and the rest: for the frame and for destruction
  bool IsReady(bool frameEnd);
  void Unwind();

 private:
  friend struct Routine::promise_type;
  void Leave();
  void Rethrow() {
    if (error) std::rethrow_exception(std::exchange(error, nullptr));
  }

  Routine::Handle innermost;
  Component* host;
  Identity hostId;
  Wait wait = Wait::AtOnce;
  int64_t since = 0;  // the frame in which the wait began
  bool waiting = false, inside = false, stopped = false;
  std::exception_ptr error;  // on its way from an inner routine to the one around it
};

struct Routine::promise_type {
  RunningRoutine* run = nullptr;
  Handle outer;   // the routine that awaits this one
  Identity self;  // whose operation this is: its memory may go first

  promise_type() = default;
  template <class First, class... Rest> explicit promise_type(First& first, Rest&...) {
    using Self = std::remove_cvref_t<First>;  // g++ 12 takes First for Self& when it is *this
    if constexpr (std::derived_from<Self, Object>) self = first.Id();
    if constexpr (requires { &Self::operator(); })
      static_assert(std::is_copy_assignable_v<Self>, "a lambda's captures die before its routine: use arguments");
  }
  Routine get_return_object() { return Handle::from_promise(*this); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { run->error = std::current_exception(); }

  struct Pause {
    RunningRoutine* run;
    Wait wait;
    bool await_ready() { return wait.when == Wait::AtOnce && wait.Holds(); }
    void await_suspend(Handle);
    void await_resume() { run->Rethrow(); }
  };
  struct Inner {
    RunningRoutine* run;
    Handle inner;
    bool await_ready() { return !inner; }
    void await_suspend(Handle outer) {  // Step's loop goes on with it: the stack doesn't grow
      inner.promise().run = run;
      inner.promise().outer = outer;
      run->innermost = inner;
    }
    void await_resume() { run->Rethrow(); }
  };
  Pause await_transform(Wait wait) { return {run, std::move(wait)}; }
  Inner await_transform(Routine& routine) { return {run, routine.Take()}; }
  Inner await_transform(Routine&& routine) { return {run, routine.Take()}; }
  // a started routine, a tween, a load: a Ref or shared_ptr to anything with IsDone(); none counts as done
  template <class P>
  requires requires(P p) {
    p->IsDone();
    p.operator->();
  }
  Pause await_transform(P operation) {
    return {run, {Wait::AtOnce, [operation] { return !operation || operation->IsDone(); }}};
  }
};

}  // namespace engine

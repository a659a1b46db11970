#pragma once
#include <vector>
#include "engine/core/Object.h"

namespace engine {

void ReportException(const Object* where) noexcept;  // call inside catch (...): logs the exception with the object's path

using Subscription = Owned<Object>;  // the listener stays subscribed while this exists

// The part of events that doesn't depend on their arguments.
class EventBase {
 public:
  void RemoveAll();

 protected:
  using Call = void (*)();  // type-erased: the function also takes the event's arguments
  struct Listener {
    void* object;
    Call call;
    Ref<const Object> whole;
    bool IsThere() const { return call && whole.Id().IsAlive(); }
  };
  void AddListener(const Listener& listener);
  void RemoveListener(const Listener& removed);
  void Tidy();

  std::vector<Listener> listeners;
  int depth = 0;  // nested calls in progress
};

// Calls its listeners in the order in which they were added. A listener added during a call is first called the next time; one
// removed or destroyed during a call is skipped. An exception of a listener is logged, and the next listener is called.
template <class... Args> class Event : public EventBase {
 public:
  // changed.Add<&Hud::OnState>(this), or changed.Add<&Hud::OnAnyState>() for a static function
  template <auto Operation, class O = void> void Add(O* listener = nullptr) { AddListener(Make<Operation>(listener)); }
  template <auto Operation, class O = void> void Remove(O* listener = nullptr) { RemoveListener(Make<Operation>(listener)); }
  [[nodiscard]] Subscription Add(std::function<void(Args...)> function) {
    auto* held = new Function;
    held->function = std::move(function);
    AddListener({held, As([](void* f, Args... args) { static_cast<Function*>(f)->function(args...); }), held});
    return Subscription(held);
  }
  void operator()(Args... args) {
    ++depth;
    for (size_t i = 0, count = listeners.size(); i < count; ++i) {
      const Listener now = listeners[i];  // a copy, since the call may add listeners
      if (now.IsThere()) {
        try {
          reinterpret_cast<TypedCall>(now.call)(now.object, args...);
        } catch (...) {
          ReportException(now.whole.Get());
        }
      }
    }
    if (!--depth) Tidy();
  }

 private:
  using TypedCall = void (*)(void*, Args...);
  static Call As(TypedCall call) { return reinterpret_cast<Call>(call); }
  struct Function : Object {
    std::function<void(Args...)> function;
  };
  template <class M, class C> static C* Owner(M C::*);  // the class that declares an operation
  template <auto Operation> static void Run(void* listener, Args... args) {
    if constexpr (std::is_member_pointer_v<decltype(Operation)>)
      (static_cast<decltype(Owner(Operation))>(listener)->*Operation)(args...);
    else Operation(args...);
  }
  template <auto Operation, class O> static Listener Make(O* listener) {
    if constexpr (std::is_void_v<O>) return {nullptr, As(&Run<Operation>), nullptr};
    else return {static_cast<decltype(Owner(Operation))>(listener), As(&Run<Operation>), ObjectOf(listener)};
  }
};

}  // namespace engine

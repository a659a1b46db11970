#pragma once
#include <functional>
#include <utility>
#include <vector>
#include "engine/core/Log.h"
#include "engine/core/Object.h"

namespace engine {

using Subscription = Owned<Object>;  // the listener stays subscribed while this exists

// The part of events that doesn't depend on their arguments.
class EventBase {
 public:
  void RemoveAll();

 protected:
  using Call = void (*)();  // a function whose parameters depend on the event: see EraseType
  struct Listener {
    void* object;             // what the function is called on; null for a static function
    Call call;                // null once the listener is removed
    Ref<const Object> owner;  // `object` as an Object: the listener ends with it. Null for a static function
    bool IsValid() const { return call && owner.Id().IsAlive(); }  // IsAlive is also true for a null owner
  };
  void AddListener(const Listener& listener);
  void RemoveListener(const Listener& removed);
  void RemoveInvalidListeners();  // drops listeners that were removed or destroyed, unless the event is calling listeners

  std::vector<Listener> listeners;
  int depth = 0;  // number of nested calls of this event that are in progress
};

// Calls its listeners in the order in which they were added. A listener added during a call is first called the next time; one
// removed or destroyed during a call is skipped. An exception of a listener is logged, and the next listener is called.
template <class... Args> class Event : public EventBase {
 public:
  // changed.Add<&Hud::OnState>(this), or changed.Add<&Hud::OnAnyState>() for a static function
  template <auto Operation, class O = void> void Add(O* listener = nullptr) { AddListener(MakeListener<Operation>(listener)); }
  template <auto Operation, class O = void> void Remove(O* listener = nullptr) {
    RemoveListener(MakeListener<Operation>(listener));
  }
  // A lambda stays subscribed as long as the returned Subscription exists.
  [[nodiscard]] Subscription Add(std::function<void(Args...)> function) {
    auto* listener = new FunctionListener;
    listener->function = std::move(function);
    AddListener({.object = listener, .call = EraseType(&CallFunction), .owner = listener});
    return Subscription(listener);
  }
  void operator()(Args... args) {
    ++depth;
    const size_t count = listeners.size();  // without the listeners that are added during the call
    for (size_t i = 0; i < count; ++i) {
      const Listener listener = listeners[i];  // a copy, since the call may add listeners
      if (!listener.IsValid()) continue;
      try {
        reinterpret_cast<TypedCall>(listener.call)(listener.object, args...);
      } catch (...) {
        ReportException(listener.owner.Get());
      }
    }
    --depth;
    RemoveInvalidListeners();
  }

 private:
  using TypedCall = void (*)(void*, Args...);
  // Listeners store their function with another type: before a call, it has to get back its own type, TypedCall.
  static Call EraseType(TypedCall call) { return reinterpret_cast<Call>(call); }
  struct FunctionListener : Object {
    std::function<void(Args...)> function;
  };
  static void CallFunction(void* listener, Args... args) { static_cast<FunctionListener*>(listener)->function(args...); }

  // Pointer to the class that declares the member function `Operation`. This may be a base of the listener's class.
  template <class M, class C> static C* DeclaringClass(M C::*);
  template <auto Operation> using ClassOfOperation = decltype(DeclaringClass(Operation));
  template <auto Operation> static void CallOperation(void* listener, Args... args) {
    if constexpr (std::is_member_pointer_v<decltype(Operation)>)
      (static_cast<ClassOfOperation<Operation>>(listener)->*Operation)(args...);
    else Operation(args...);
  }
  template <auto Operation, class O> static Listener MakeListener(O* listener) {
    const Call call = EraseType(&CallOperation<Operation>);
    if constexpr (std::is_void_v<O>) return {.object = nullptr, .call = call, .owner = nullptr};
    else return {.object = static_cast<ClassOfOperation<Operation>>(listener), .call = call, .owner = ObjectOf(listener)};
  }
};

}  // namespace engine

#pragma once
#include <vector>
#include "engine/core/Object.h"

namespace engine {

void ReportException(const Object* where) noexcept;  // inside catch (...): logs it with the object's path

using Subscription = Owned<Object>;  // its listener hears as long as it lives

// What all events do alike, whatever they tell.
class EventBase {
 public:
  void RemoveAll();

 protected:
  using Call = void (*)();  // stands for a function that also takes the event's arguments
  struct Listener {
    void* object;
    Call call;
    Ref<const Object> whole;
    bool IsThere() const { return call && whole.Id().IsAlive(); }
  };
  void Listen(const Listener& listener);
  void Leave(const Listener& gone);
  void Tidy();

  std::vector<Listener> listeners;
  int depth = 0;  // how many calls are on their way
};

// Calls its listeners in the order they came. One added meanwhile hears the next call; one removed or destroyed
// meanwhile is left out; what one throws is logged, and the next has its turn.
template <class... Args> class Event : public EventBase {
 public:
  // changed.Add<&Hud::OnState>(this), or changed.Add<&Hud::OnAnyState>() for a static operation
  template <auto Operation, class O = void> void Add(O* listener = nullptr) { Listen(Make<Operation>(listener)); }
  template <auto Operation, class O = void> void Remove(O* listener = nullptr) { Leave(Make<Operation>(listener)); }
  [[nodiscard]] Subscription Add(std::function<void(Args...)> function) {
    auto* held = new Function;
    held->function = std::move(function);
    Listen({held, As([](void* f, Args... args) { static_cast<Function*>(f)->function(args...); }), held});
    return Subscription(held);
  }
  void operator()(Args... args) {
    ++depth;
    for (size_t i = 0, count = listeners.size(); i < count; ++i) {
      const Listener now = listeners[i];  // a copy, since the call may add others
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

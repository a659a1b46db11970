#pragma once
#include <vector>
#include "engine/core/Object.h"

namespace engine {

void ReportException(const Object* where) noexcept;    // inside catch (...): logs it with the object's path

using Subscription = Owned<Object>;                    // its listener hears as long as it lives

// Calls its listeners in the order they came. One added meanwhile hears the next call; one removed or destroyed
// meanwhile is left out; what one throws is logged, and the next has its turn.
template <class... Args> class Event {
 public:
  // changed.Add<&Hud::OnState>(this), or changed.Add<&Hud::OnAnyState>() for a static operation
  template <auto Operation, class O = void> void Add(O* listener = nullptr) {
    if (!depth && listeners.size() == listeners.capacity()) Tidy();    // or the dead pile up in a quiet event
    listeners.push_back(Make<Operation>(listener));
  }
  template <auto Operation, class O = void> void Remove(O* listener = nullptr) {
    Listener gone = Make<Operation>(listener);
    size_t i = listeners.size();
    while (i-- > 0 && (listeners[i].object != gone.object || listeners[i].call != gone.call)) {}
    if (i < listeners.size()) listeners[i].call = nullptr;
    if (!depth) Tidy();
  }
  void RemoveAll() { for (auto& l : listeners) l.call = nullptr; if (!depth) Tidy(); }
  [[nodiscard]] Subscription Add(std::function<void(Args...)> function) {
    auto* held = new Function;
    held->function = std::move(function);
    listeners.push_back({held, [](void* f, Args... args) { static_cast<Function*>(f)->function(args...); }, held});
    return Subscription(held);
  }
  void operator()(Args... args) {
    ++depth;
    for (size_t i = 0, count = listeners.size(); i < count; ++i) {
      Listener now = listeners[i];                     // a copy, since the call may add others
      if (now.IsThere()) try { now.call(now.object, args...); } catch (...) { ReportException(now.whole.Get()); }
    }
    if (!--depth) Tidy();
  }

 private:
  struct Function : Object { std::function<void(Args...)> function; };
  struct Listener {
    void* object;
    void (*call)(void*, Args...);
    Ref<const Object> whole;
    bool IsThere() const { return call && whole.Id().IsAlive(); }
  };
  template <class M, class C> static C* Owner(M C::*);                 // the class that declares an operation
  template <auto Operation> static void Run(void* listener, Args... args) {
    if constexpr (std::is_member_pointer_v<decltype(Operation)>)
      (static_cast<decltype(Owner(Operation))>(listener)->*Operation)(args...);
    else Operation(args...);
  }
  template <auto Operation, class O> static Listener Make(O* listener) {
    if constexpr (std::is_void_v<O>) return {nullptr, &Run<Operation>, nullptr};
    else return {static_cast<decltype(Owner(Operation))>(listener), &Run<Operation>, ObjectOf(listener)};
  }
  void Tidy() { std::erase_if(listeners, [](const Listener& l) { return !l.IsThere(); }); }

  std::vector<Listener> listeners;
  int depth = 0;
};

}  // namespace engine

#pragma once
#include <utility>
#include "engine/core/Object.h"

namespace engine {

// An object with one of its member functions, for a Callback that can be compared: To<&Garage::OnCarAdded>(this)
template <auto Operation, class O> struct Target { O* owner; };
template <auto Operation, class O> Target<Operation, O> To(O* owner) { return {owner}; }

// The same with a lambda: To(this, [this] { … })
template <class O, class F> struct Answer {
  O* owner;
  F function;
};
template <class O, class F> Answer<O, F> To(O* owner, F function) { return {owner, std::move(function)}; }

// A lambda without an owner, which captures all that it needs: load(Then([callback] { … }))
template <class F> Answer<Object, F> Then(F function) { return {nullptr, std::move(function)}; }

// Receives one answer: of a server call, a popup, a load. Answers often arrive after the owner was destroyed and must still be
// processed. So a callback keeps the owner's memory, though not the object itself, alive: the function runs, but IsGone() is true
// and every Ref to the owner is null. Calling an empty callback is a no-op.
template <class... Args> class Callback {
 public:
  Callback(std::nullptr_t = nullptr) {}
  template <auto Operation, class O>
  Callback(Target<Operation, O> to)
      : owner(to.owner), keeper(to.owner), call([](void* o, Args... args) { (static_cast<O*>(o)->*Operation)(args...); }) {}
  template <class O, class F> Callback(O* owner, F function) : owner(owner), keeper(owner), own(std::move(function)) {}
  template <class O, class F> Callback(Answer<O, F> to) : Callback(to.owner, std::move(to.function)) {}

  explicit operator bool() const { return call || own; }
  bool IsOwnerGone() const { return keeper.object && keeper.object->IsGone(); }  // for callers that skip destroyed owners
  void operator()(Args... args) const {
    Callback now = *this;  // a copy, since the callee may replace this callback
    if (now.call) now.call(now.owner, args...);
    else if (now.own) now.own(args...);
  }
  // Equal if owner and member function are the same. Callbacks made from a lambda are never equal.
  friend bool operator==(const Callback& a, const Callback& b) {
    return a.owner == b.owner && a.call == b.call && !a.own && !b.own;
  }

 private:
  class Keeper {
   public:
    Keeper() = default;
    template <class O> Keeper(O* owner) {
      if (const Object* whole = ObjectOf(owner)) {
        object = const_cast<Object*>(whole);
        object->Keep(1);
      }
    }
    Keeper(const Keeper& o) : object(o.object) {
      if (object) object->Keep(1);
    }
    Keeper(Keeper&& o) noexcept : object(std::exchange(o.object, nullptr)) {}
    Keeper& operator=(Keeper o) noexcept {
      std::swap(object, o.object);
      return *this;
    }
    ~Keeper() {
      if (object) object->Keep(-1);
    }
    Object* object = nullptr;
  };
  void* owner = nullptr;
  Keeper keeper;
  void (*call)(void*, Args...) = nullptr;
  std::function<void(Args...)> own;
};

}  // namespace engine

#pragma once
#include <utility>
#include "engine/core/Object.h"

namespace engine {

// An operation of a listener, for an Event-like pair that can be compared: To<&Garage::OnCarAdded>(this)
template <auto Operation, class O> struct Target { O* owner; };
template <auto Operation, class O> Target<Operation, O> To(O* owner) { return {owner}; }

// The same for an answer that is told on the spot: To(this, [this] { … })
template <class O, class F> struct Answer {
  O* owner;
  F function;
};
template <class O, class F> Answer<O, F> To(O* owner, F function) { return {owner, std::move(function)}; }

// An answer that belongs to nobody: it carries all that it needs. load(Then([callback] { … }))
template <class F> Answer<Object, F> Then(F function) { return {nullptr, std::move(function)}; }

// One answer, later: of a server call, a popup, a load. Answers often come after the one who asked was destroyed, and
// what they carry must still be taken in. So a callback keeps its owner's memory, though not its life: the operation
// runs, every Ref to the owner reads none, and the operation can ask IsGone(). Calling an empty one does nothing.
template <class... Args> class Callback {
 public:
  Callback(std::nullptr_t = nullptr) {}
  template <auto Operation, class O>
  Callback(Target<Operation, O> to)
      : owner(to.owner), keeper(to.owner), call([](void* o, Args... args) { (static_cast<O*>(o)->*Operation)(args...); }) {}
  template <class O, class F> Callback(O* owner, F function) : owner(owner), keeper(owner), own(std::move(function)) {}
  template <class O, class F> Callback(Answer<O, F> to) : Callback(to.owner, std::move(to.function)) {}

  explicit operator bool() const { return call || own; }
  bool IsOwnerGone() const { return keeper.object && keeper.object->IsGone(); }  // for those who call only the living
  void operator()(Args... args) const {
    Callback now = *this;  // the callee may replace the one that is being called
    if (now.call) now.call(now.owner, args...);
    else if (now.own) now.own(args...);
  }
  // Equal when made of the same owner and operation; those made of a lambda equal nothing but none.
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

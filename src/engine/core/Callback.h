#pragma once
#include <functional>
#include <utility>
#include "engine/core/Object.h"

namespace engine {

// Three ways to write a Callback:
//   To<&Garage::OnCarAdded>(this)    a member function; such callbacks can be compared
//   To(this, [this] { … })           a lambda that belongs to an object
//   Then([callback] { … })           a lambda without an owner, which captures all that it needs

// To and Then return one of these two structs, which convert to a Callback.
template <auto Operation, class O> struct BoundMethod { O* owner; };
template <auto Operation, class O> BoundMethod<Operation, O> To(O* owner) { return {owner}; }

template <class O, class F> struct BoundFunction {
  O* owner;
  F function;
};
template <class O, class F> BoundFunction<O, F> To(O* owner, F function) { return {owner, std::move(function)}; }

template <class F> BoundFunction<Object, F> Then(F function) { return {nullptr, std::move(function)}; }

// Keeps the memory of a callback's owner: see Object::ChangeRetainCount. Empty if the owner isn't an Object.
class Retainer {
 public:
  template <class O> explicit Retainer(O* owner) : object(const_cast<Object*>(ObjectOf(owner))) {
    if (object) object->ChangeRetainCount(1);
  }
  Retainer() = default;
  Retainer(const Retainer& o) : Retainer(o.object) {}
  Retainer(Retainer&& o) noexcept : object(std::exchange(o.object, nullptr)) {}
  Retainer& operator=(Retainer o) noexcept {
    std::swap(object, o.object);
    return *this;
  }
  ~Retainer() {
    if (object) object->ChangeRetainCount(-1);
  }
  bool IsDestroyed() const { return object && object->IsDestroyed(); }

 private:
  Object* object = nullptr;
};

// A function that receives a result: the answer of a server call, the choice in a popup, a loaded resource. Results often arrive
// after the owner was destroyed, and must still be processed. So a callback keeps the memory of its owner: the function still runs,
// but the owner's IsDestroyed() is true, and every Ref to it is null. Calling an empty callback is a no-op.
template <class... Args> class Callback {
 public:
  Callback(std::nullptr_t = nullptr) {}
  template <auto Operation, class O>
  Callback(BoundMethod<Operation, O> to) : owner(to.owner), retainer(to.owner), method(&CallMethod<Operation, O>) {}
  // The same as To(owner, function), for declarations: Callback<> close(this, [this] { … });
  template <class O, class F> Callback(O* owner, F function) : owner(owner), retainer(owner), function(std::move(function)) {}
  template <class O, class F> Callback(BoundFunction<O, F> to) : Callback(to.owner, std::move(to.function)) {}

  explicit operator bool() const { return method || function; }
  // True if the callback belongs to an object that was destroyed. Some callers drop such callbacks, but most still call them.
  bool IsOwnerDestroyed() const { return retainer.IsDestroyed(); }
  void operator()(Args... args) const {
    Callback callback = *this;  // a copy, since the callee may replace this callback
    if (callback.method) callback.method(callback.owner, args...);
    else if (callback.function) callback.function(args...);
  }
  // Returns true if owner and member function are the same. Callbacks made from a lambda are never equal.
  friend bool operator==(const Callback& a, const Callback& b) {
    return a.owner == b.owner && a.method == b.method && !a.function && !b.function;
  }

 private:
  template <auto Operation, class O> static void CallMethod(void* owner, Args... args) {
    (static_cast<O*>(owner)->*Operation)(args...);
  }

  void* owner = nullptr;  // converted from a pointer to the class that CallMethod converts it back to
  Retainer retainer;
  // Either `method` or `function` is set, unless the callback is empty.
  void (*method)(void*, Args...) = nullptr;  // calls a member function
  std::function<void(Args...)> function;     // a lambda
};

}  // namespace engine

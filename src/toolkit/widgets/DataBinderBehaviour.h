#pragma once
#include <algorithm>
#include <stdexcept>
#include <utility>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Scene.h"

// An event of a DataBinder, below, which passes the bound object to its listeners: view->DataBound.Add(To<&Panel::OnBound>(this)).
// It isn't an Event, because exceptions of its listeners have to reach the binder, which then releases the object.
template <class T> class DataBinderEvent {
 public:
  void Add(engine::Callback<T> listener) { listeners.push_back(std::move(listener)); }
  void Remove(const engine::Callback<T>& listener) {
    if (auto found = std::ranges::find(listeners, listener); found != listeners.end()) listeners.erase(found);
  }
  void RemoveAll() { listeners.clear(); }
  void operator()(const T& data) const {
    for (auto copy = listeners; auto& listener : copy)
      if (!listener.IsOwnerDestroyed()) listener(data);
  }

 private:
  std::vector<engine::Callback<T>> listeners;
};

// Shows one object at a time: a Ref, a Row or a Shared. Binding another object unbinds the old one first; binding the same one
// again is a no-op. Subclasses fill their view in OnBinding and clear it in OnUnbinding; neither may call Bind or Unbind.
// Exceptions there are logged, and leave nothing bound.
template <class T> class DataBinder {
 public:
  virtual ~DataBinder() = default;
  virtual T Data() const { return mData; }  // null while nothing is bound
  // Returns true while an object is bound: already during OnBinding, but no longer during OnUnbinding.
  virtual bool HasBoundData() const { return mState == BinderState::Bound || mState == BinderState::Binding; }
  virtual void Bind(T data) {
    CheckState();
    if (mState == BinderState::Bound && data && data == mData) return;
    Unbind();
    if (!data || mState == BinderState::Destroyed) return;
    mData = data;
    mState = BinderState::Binding;
    const bool succeeded = RunAndLogErrors([&] {
      OnBinding(data);
      DataBound(data);
    });
    if (mState != BinderState::Binding) return;  // the view was destroyed meanwhile
    if (!succeeded) mData = nullptr;
    mState = succeeded ? BinderState::Bound : BinderState::Unbound;
  }
  virtual void Unbind() {
    CheckState();
    if (mState != BinderState::Bound) return;
    const T oldData = std::exchange(mData, nullptr);
    mState = BinderState::Unbinding;
    RunAndLogErrors([&] {
      OnUnbinding(oldData);
      DataUnbound(oldData);
    });
    if (mState == BinderState::Unbinding) mState = BinderState::Unbound;
  }
  DataBinderEvent<T> DataBound;    // sent after OnBinding
  DataBinderEvent<T> DataUnbound;  // sent after OnUnbinding

 protected:
  virtual void OnDestroyed() {}  // replaces AtDestruction, which subclasses can't override
  virtual void OnBinding(T) {}
  virtual void OnUnbinding(T) {}
  // Can be called during OnBinding and OnUnbinding, since these may destroy the view.
  void UnbindAtDestruction() {
    if (mState == BinderState::Binding) mState = BinderState::Bound;  // otherwise Unbind would refuse
    if (mState == BinderState::Bound) Unbind();
    mState = BinderState::Destroyed;
  }

 private:
  enum class BinderState { Unbound, Bound, Binding, Unbinding, Destroyed };
  void CheckState() const {
    if (mState == BinderState::Binding || mState == BinderState::Unbinding)
      throw std::logic_error("Invalid operation due to state of the object.");
  }
  template <class F> bool RunAndLogErrors(F action) {  // false after an error
    try {
      action();
      return true;
    } catch (...) {
      engine::ReportException(engine::ObjectOf(this));
    }
    return false;
  }
  BinderState mState = BinderState::Unbound;
  T mData = nullptr;
};

// A DataBinder that is a component, such as a HUD gauge, a panel or a card. Unbinds its object when it is destroyed.
template <class T> class DataBinderBehaviour : public engine::Component, public DataBinder<T> {
 public:
  void AtDestruction() final {
    this->UnbindAtDestruction();
    this->DataBound.RemoveAll();
    this->DataUnbound.RemoveAll();
    this->OnDestroyed();
  }
};

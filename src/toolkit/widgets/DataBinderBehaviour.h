#pragma once
#include <algorithm>
#include <stdexcept>
#include "engine/core/Callback.h"
#include "engine/core/Scene.h"

// Raised by a binder with its object: view->DataBound.Add(To<&Panel::OnBound>(this)). What a listener throws goes back to the
// binder, which then lets go of the object; so it isn't an Event.
template <class T> class DataBinderEvent {
 public:
  void Add(engine::Callback<T> listener) { listeners.push_back(std::move(listener)); }
  void Remove(const engine::Callback<T>& listener) {
    if (auto at = std::ranges::find(listeners, listener); at != listeners.end()) listeners.erase(at);
  }
  void RemoveAll() { listeners.clear(); }
  void operator()(const T& data) const {
    for (auto now = listeners; auto& listener : now)
      if (!listener.IsOwnerGone()) listener(data);
  }

 private:
  std::vector<engine::Callback<T>> listeners;
};

// Shows one object at a time: a Ref, a Row or a Shared. Binding another one lets go of the old one first; the same one again
// changes nothing. Subclasses fill their view in OnBinding and clear it in OnUnbinding; what fails there is logged, and leaves
// nothing bound. Neither may bind or unbind in turn.
template <class T> class DataBinder {
 public:
  virtual ~DataBinder() = default;
  virtual T Data() const { return mData; }  // none while nothing is bound
  virtual bool HasBoundData() const { return mState == BinderState::Bound || mState == BinderState::Binding; }
  virtual void Bind(T data) {
    CheckState();
    if (mState == BinderState::Bound && data && data == mData) return;
    Unbind();
    if (!data) return;
    mData = data;
    mState = BinderState::Binding;
    const bool done = Try([&] {
      OnBinding(data);
      DataBound(data);
    });
    if (!done) mData = nullptr;
    mState = done ? BinderState::Bound : BinderState::Unbound;
  }
  virtual void Unbind() {
    CheckState();
    if (mState != BinderState::Bound) return;
    const T old = std::exchange(mData, nullptr);
    mState = BinderState::Unbinding;
    Try([&] {
      OnUnbinding(old);
      DataUnbound(old);
    });
    mState = BinderState::Unbound;
  }
  DataBinderEvent<T> DataBound, DataUnbound;  // after the hook of the same kind

 protected:
  virtual void OnDestroyed() {}
  virtual void OnBinding(T) {}
  virtual void OnUnbinding(T) {}

 private:
  enum class BinderState { Unbound, Bound, Binding, Unbinding };
  void CheckState() const {
    if (mState == BinderState::Binding || mState == BinderState::Unbinding)
      throw std::logic_error("Invalid operation due to state of the object.");
  }
  template <class F> bool Try(F step) {
    try {
      step();
      return true;
    } catch (...) {
      engine::ReportException(engine::ObjectOf(this));
    }
    return false;
  }
  BinderState mState = BinderState::Unbound;
  T mData = nullptr;
};

// The same as a component: HUD gauges, panels, cards, rows. It lets go of its object when it is destroyed.
template <class T> class DataBinderBehaviour : public engine::Component, public DataBinder<T> {
 public:
  void AtDestruction() final {
    this->Unbind();
    this->DataBound.RemoveAll();
    this->DataUnbound.RemoveAll();
    this->OnDestroyed();
  }
};

#pragma once
#include <typeinfo>
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

// Base of managers of which the game has exactly one:
//   class GameEngine : public MonoSingleton<GameEngine>        has to exist in a scene
//   class Timers : public MonoSingleton<Timers>::Default       is created at the first access
// Managers override OnAwake and OnDestroyed instead of the component's own callbacks for creation and destruction.
//
// The functions that return the instance differ in what they do if none is registered yet:
//   Instance()             searches the scenes; if there is none, creates it (for a Default) or logs a warning
//   InstanceOrDefault()    returns null; the fastest
//   TryGetInstance(value)  searches the scenes, but never creates or warns
// All of them return null once the application quits.
template <class T> class MonoSingleton : public engine::Component {
 public:
  class Default;

  static engine::Ref<T> Instance() {
    if (applicationIsQuitting) return nullptr;
    if (!_instance) Register(FindOrCreate());
    return _instance;
  }
  static engine::Ref<T> InstanceOrDefault() { return applicationIsQuitting ? nullptr : _Instance(); }
  static bool TryGetInstance(engine::Ref<T>& value) {
    value = HasInstance() ? Instance() : nullptr;
    return bool(value);
  }
  static bool IsInstantiated() { return bool(InstanceOrDefault()); }
  // Searches the scenes, but never creates an instance.
  static bool HasInstance() { return !applicationIsQuitting && (_instance || FindInScenes()); }
  // force: creates a missing instance without searching the scenes, and even for a class without Default. false: does the same as
  // Instance().
  static engine::Ref<T> InstantiateIfRequired(bool force) {
    if (!force) return Instance();
    if (!_instance && !applicationIsQuitting) Register(Create());
    return _instance;
  }
  bool IsInstance() const { return _instance.Get() == this; }  // false for a second component of this class, which is destroyed
  bool initialized() const { return _initialized; }            // OnAwake was called, and OnDestroyed not yet

  void AtCreation() final {
    if (!_instance) return Register(static_cast<T*>(this));
    if (IsInstance()) return;  // Instance() has found it in the scene, and called OnAwake, before its own creation
    DestroyAtFrameEnd();
    HandleMultipleInstances();
  }
  void AtDestruction() final {
    if (!IsInstance()) return;
    if (_initialized) OnDestroyed();
    _initialized = false;
    _instance = nullptr;
  }
  void AtQuit() override { applicationIsQuitting = true; }

 protected:
  MonoSingleton() = default;
  virtual void OnAwake() = 0;                              // called once, when the object becomes the instance
  virtual void OnDestroyed() = 0;                          // called once, for the instance only
  virtual void HandleMultipleInstances() {}                // called for a duplicate, which is destroyed when the frame ends
  static engine::Ref<T> _Instance() { return _instance; }  // the registered one or null; for subclasses

 private:
  static engine::Ref<T> FindInScenes() { return engine::SceneObject::FindInScenes<T>(); }
  static engine::Ref<T> Create() { return engine::SceneObject::Create(engine::ClassName(typeid(T)))->template Add<T>(); }
  // Finds the instance in the scenes. If there is none, creates it for a Default, or logs a warning.
  static engine::Ref<T> FindOrCreate() {
    if (engine::Ref<T> found = FindInScenes()) return found;
    if constexpr (std::derived_from<T, Default>) return Create();
    else {
      engine::LogWarning("Unable to find Singleton for type " + engine::ClassName(typeid(T)));
      return nullptr;
    }
  }
  static void Register(engine::Ref<T> component) {
    if (_instance || !component) return;
    _instance = component;
    component->_initialized = true;
    static_cast<MonoSingleton*>(component.Get())->OnAwake();
  }

  static engine::Static<bool> applicationIsQuitting;
  static engine::Static<engine::Ref<T>> _instance;
  bool _initialized = false;
};

template <class T> class MonoSingleton<T>::Default : public MonoSingleton<T> {
 protected:
  Default() = default;
};

template <class T> engine::Static<bool> MonoSingleton<T>::applicationIsQuitting;
template <class T> engine::Static<engine::Ref<T>> MonoSingleton<T>::_instance;

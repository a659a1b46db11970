#pragma once
#include <typeinfo>
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

// Base of managers of which the game has exactly one:
//   class GameEngine : public MonoSingleton<GameEngine>        has to exist in a scene
//   class Timers : public MonoSingleton<Timers>::Default       is created at the first access
// Managers override OnAwake and OnDestroyed instead of the component's own callbacks for creation and destruction.
template <class T> class MonoSingleton : public engine::Component {
 public:
  class Default;

  // Returns the instance; finds or creates it if necessary. Null once the application quits.
  static engine::Ref<T> Instance() {
    if (applicationIsQuitting) return nullptr;
    if (!_instance) Register(GetInstance());
    return _instance;
  }
  static engine::Ref<T> InstanceOrDefault() { return applicationIsQuitting ? nullptr : _Instance(); }  // null if there is none yet
  static bool IsInstantiated() { return _instance && !applicationIsQuitting; }
  // searches the scenes, but never creates one
  static bool HasInstance() { return !applicationIsQuitting && (_instance || FindInScenes()); }
  static bool TryGetInstance(engine::Ref<T>& value) {
    value = HasInstance() ? Instance() : nullptr;
    return bool(value);
  }
  // force: creates the instance if none has registered yet, without searching the scenes, and even for a class without Default;
  // otherwise the same as Instance
  static engine::Ref<T> InstantiateIfRequired(bool force) {
    if (!force) return Instance();
    if (!_instance && !applicationIsQuitting) Register(Make());
    return _instance;
  }
  bool IsInstance() const { return _instance.Get() == this; }
  bool initialized() const { return _initialized; }

  void AtCreation() final {
    if (!_instance) return Register(static_cast<T*>(this));
    if (IsInstance()) return;  // accessed before the scene created it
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
  virtual void OnAwake() = 0;                // called once, when the object becomes the instance
  virtual void OnDestroyed() = 0;            // called once, for the instance only
  virtual void HandleMultipleInstances() {}  // called for duplicates, which are then destroyed
  static engine::Ref<T> _Instance() { return _instance; }

 private:
  static engine::Ref<T> FindInScenes() { return engine::SceneObject::FindInScenes<T>(); }
  static engine::Ref<T> Make() { return engine::SceneObject::Create(engine::ClassName(typeid(T)))->template Add<T>(); }
  static engine::Ref<T> GetInstance() {
    if (engine::Ref<T> found = FindInScenes()) return found;
    if constexpr (std::derived_from<T, Default>) return Make();
    engine::LogWarning("Unable to find Singleton for type " + engine::ClassName(typeid(T)));
    return nullptr;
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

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

  // ---- access. All functions return null or false once the application quits.
  // Returns the instance. If none is registered yet, searches the scenes for it. If there is none either, creates it (for a
  // Default) or logs a warning.
  static engine::Ref<T> Instance() {
    if (applicationIsQuitting) return nullptr;
    if (!_instance) Register(FindOrCreate());
    return _instance;
  }
  // Only return an instance that is registered already.
  static engine::Ref<T> InstanceOrDefault() { return applicationIsQuitting ? nullptr : _Instance(); }
  static bool IsInstantiated() { return bool(InstanceOrDefault()); }
  // Also search the scenes, but never create an instance or log a warning.
  static bool HasInstance() { return !applicationIsQuitting && (_instance || FindInScenes()); }
  static bool TryGetInstance(engine::Ref<T>& value) {
    if (!_instance && !applicationIsQuitting) Register(FindInScenes());
    value = InstanceOrDefault();
    return bool(value);
  }
  // Creates the instance if none is registered, without searching the scenes, and even for a class without Default.
  static engine::Ref<T> InstantiateIfRequired() {
    if (!_instance && !applicationIsQuitting) Register(Create());
    return InstanceOrDefault();
  }

  // ---- state of a component
  bool IsInstance() const { return _instance.Get() == this; }  // false for a second component of this class, which is destroyed
  bool initialized() const { return _initialized; }            // OnAwake was called, and OnDestroyed not yet

  // ---- callbacks of the engine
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
  static engine::Ref<T> _Instance() { return _instance; }  // the registered instance or null, even while the application quits

 private:
  static engine::Ref<T> FindInScenes() { return engine::SceneObject::FindInScenes<T>(); }
  static engine::Ref<T> Create() { return engine::SceneObject::Create(engine::ClassName(typeid(T)))->template Add<T>(); }
  static engine::Ref<T> FindOrCreate() {
    if (engine::Ref<T> found = FindInScenes()) return found;
    if constexpr (std::derived_from<T, Default>) return Create();
    else {
      engine::LogWarning("Unable to find Singleton for type " + engine::ClassName(typeid(T)));
      return nullptr;
    }
  }
  // Makes the component the instance, unless there is one already.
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

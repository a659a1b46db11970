#pragma once
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

// Base of every manager of which the game keeps exactly one:
//   class GameEngine : public MonoSingleton<GameEngine>        must stand in a scene
//   class Timers : public MonoSingleton<Timers>::Default       is made when first asked for
// Managers take OnAwake and OnDestroyed in place of the component's own callbacks for creation and destruction.
template <class T> class MonoSingleton : public engine::Component {
 public:
  class Default;

  // Finds the instance, or makes it where that is allowed; none once the application quits.
  static engine::Ref<T> Instance() {
    if (applicationIsQuitting) return nullptr;
    if (!_instance) Register(GetInstance());
    return _instance;
  }
  static engine::Ref<T> InstanceOrDefault() { return applicationIsQuitting ? nullptr : _Instance(); }  // never searches
  static bool IsInstantiated() { return _instance && !applicationIsQuitting; }
  static bool HasInstance() { return !applicationIsQuitting && (_instance || FindInScenes()); }  // never makes one
  static bool TryGetInstance(engine::Ref<T>& value) { return bool(value = HasInstance() ? Instance() : nullptr); }
  // With force it is made for any class.
  static engine::Ref<T> InstantiateIfRequired(bool force) {
    if (!force) return Instance();
    if (!_instance && !applicationIsQuitting) Register(Make());
    return _instance;
  }
  bool IsInstance() const { return _instance.Get() == this; }
  bool initialized() const { return _initialized; }

  void AtCreation() final {
    if (!_instance) return Register(static_cast<T*>(this));
    if (IsInstance()) return;  // someone asked for it before the scene had come to it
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
  virtual void OnAwake() = 0;                // once, when it becomes the instance
  virtual void OnDestroyed() = 0;            // once, of the instance only
  virtual void HandleMultipleInstances() {}  // on a duplicate, which goes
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

#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include "engine/core/Event.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

namespace engine {

// A scene that is being loaded or unloaded: co_await it or poll it.
class SceneLoad {
 public:
  float Progress() const { return progress; }  // 0, then builtProgress, then 1
  bool IsDone() const { return progress == 1; }
  static constexpr float builtProgress = .9f;  // all objects exist; their callbacks run in the next frame

 private:
  friend class Scenes;
  enum class Kind : uint8_t { ReplaceAll, Additive, Unload };
  SceneLoad(std::string name, Kind kind) : name(std::move(name)), kind(kind) {}
  const std::string name;
  const Kind kind;
  Owned<SceneObject> container;  // its children are the scene's topmost objects; null until the scene is built
  float progress = 0;
};

// Named groups of objects that are loaded and unloaded together. A scene is built in code, in its own source file:
//   SCENE(Main) { SceneObject::Create("Main", scene)->Add<::Main>(); }
// No callback of its components runs before the whole scene is built.
class Scenes {
 public:
  using Builder = void (*)(Ref<SceneObject> scene);
  enum LoadMode : uint8_t { ReplaceAll, Additive };  // Additive keeps the scenes that are loaded
  // Starts to load a scene. If no scene has this name, logs an error and returns a load that is already done.
  static std::shared_ptr<const SceneLoad> Load(const std::string& name, LoadMode mode = ReplaceAll);
  static std::shared_ptr<const SceneLoad> Unload(const std::string& name);
  static bool Exists(std::string_view name);
  static std::string Active();  // the scene that new objects belong to; "" if none is loaded. By default the oldest one
  static void SetActive(std::string_view name);  // from now on, new objects belong to this scene. Logs an error if it isn't loaded
  // Raised with the name of a loaded scene, after AtCreation and AtEnable of the scene's components.
  static Static<Event<const std::string&>> Loaded;

  struct Registration {  // used by SCENE, below
    Registration(const char* name, Builder builder);
  };
  static void AdvanceLoads();  // does one step of the oldest load; called each frame

 private:
  static void Build(SceneLoad& load);
  static void Activate(SceneLoad& load);
  static void Remove(const std::string& name);
  static void DestroyAllObjects();                // except those that are kept across scenes
  static void DestroyObjectsOf(int sceneNumber);  // sceneNumber: see SceneObject::scene
};
#define SCENE(Name)                                                               \
  static void MakeScene##Name(engine::Ref<engine::SceneObject> scene);            \
  static const engine::Scenes::Registration scene##Name(#Name, &MakeScene##Name); \
  static void MakeScene##Name([[maybe_unused]] engine::Ref<engine::SceneObject> scene)

}  // namespace engine

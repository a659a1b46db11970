#pragma once
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

namespace engine {

// A scene on its way: co_await it, or ask each frame. 0.9: everything is made, its callbacks run in the next frame.
class SceneLoad {
 public:
  float Progress() const { return progress; }  // 0 to 1
  bool IsDone() const { return progress == 1; }

 private:
  friend class Scenes;
  std::string name;
  bool additive = false, unload = false;
  Owned<SceneObject> made;  // its children are the scene's topmost objects
  float progress = 0;
};

// Groups of objects that come and go together, known by name. A scene is made in code, in its own source file:
//   SCENE(Main) { SceneObject::Create("Main", scene)->Add<::Main>(); }
// Nothing in it is called before all of it stands there.
class Scenes {
 public:
  using Maker = void (*)(Ref<SceneObject> scene);
  static std::shared_ptr<const SceneLoad> Load(const std::string& name, bool additive = false);  // else all others go first
  static std::shared_ptr<const SceneLoad> Unload(const std::string& name);
  static bool Exists(std::string_view name);
  static std::string Active();                      // new objects belong to it: the oldest that is loaded; "" when none
  static void SetActive(std::string_view name);     // as if it were the oldest
  static Static<Event<const std::string&>> Loaded;  // after the callbacks for creation

  struct Known {
    Known(const char* name, Maker maker);
  };
  static bool Step(SceneLoad& load);  // by the frame; true: done
 private:
  static void Activate(SceneLoad& load);
  static void Clear(int scene);
};
#define SCENE(Name)                                                        \
  static void MakeScene##Name(engine::Ref<engine::SceneObject> scene);     \
  static const engine::Scenes::Known scene##Name(#Name, &MakeScene##Name); \
  static void MakeScene##Name([[maybe_unused]] engine::Ref<engine::SceneObject> scene)

}  // namespace engine

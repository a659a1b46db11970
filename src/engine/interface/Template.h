#pragma once
#include <stdexcept>
#include <string>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// All errors in a template, one per line: "file:line: Panel/Title: message".
struct TemplateError : std::runtime_error {
  using runtime_error::runtime_error;
};

// Screens, popups and widgets, which text files in assets/templates/ define; the README there describes the format.
class Templates {
 public:
  static Owned<SceneObject> Load(const std::string& path);  // path: such as "screens/home"; the result isn't in a scene yet
  static Ref<SceneObject> Make(const std::string& path, Ref<SceneObject> parent = nullptr);  // the same, placed in the scene
  // Generates a simple template for a registered component, with a stock widget for each of its references. Load uses it if
  // "screens/PauseMenu" has no file; saved as that file, it is a first draft.
  static std::string Draft(const std::string& component);
  static std::vector<std::string> All();
  static void Prepare();  // assembles all templates in advance, so that they load faster; may run on another thread
  static bool Exists(const std::string& path);
  static void SetText(const std::string& path, std::string text);  // replaces that file until the world is reset; for tests
};

}  // namespace engine

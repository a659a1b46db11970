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

// Creates screens, popups and widgets from the text files in assets/templates/. The README there describes the format.
class Templates {
 public:
  // path: below assets/templates/, without ".json", such as "screens/HomeScreen". The result isn't in a scene yet.
  static Owned<SceneObject> Load(const std::string& path);
  static Ref<SceneObject> Make(const std::string& path, Ref<SceneObject> parent = nullptr);  // like Load, but into the scene
  // Returns the text of a simple template for a component class, with a plain widget for each field that refers to an object or
  // component. Load uses it for a path without a file. To begin a new template, save this text and edit it.
  static std::string Draft(const std::string& component);
  static std::vector<std::string> All();  // the paths of all templates, as for Load
  static void Prepare();                  // assembles all templates in advance, so that they load faster; may run on another thread
  static bool Exists(const std::string& path);
  static void SetText(const std::string& path, std::string text);  // replaces a template until the world is reset; for tests
};

}  // namespace engine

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
  // In all functions, a path begins below assets/templates/ and has no ending: "screens/HomeScreen".

  // Creates the template's objects in the scene. Throws TemplateError.
  static Ref<SceneObject> Make(const std::string& path, Ref<SceneObject> parent = nullptr);
  // Like Make, but the objects aren't in a scene yet.
  static Owned<SceneObject> Load(const std::string& path);

  static bool Exists(const std::string& path);
  static std::vector<std::string> All();  // paths of all templates
  static void Prepare();                  // reads all templates in advance, so that they load faster; may run on another thread

  // Returns the text of a simple template for a component class, with a plain widget for each field that refers to an object or
  // component. Load uses it for a path without a file. To begin a new template, save this text and edit it.
  static std::string Draft(const std::string& component);
  static void SetText(const std::string& path, std::string text);  // replaces a template until the world is reset; for tests
};

}  // namespace engine

#pragma once
#include <stdexcept>
#include <string>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// All that is wrong with a template, a line for each fault: "file:line: Panel/Title: what".
struct TemplateError : std::runtime_error {
  using runtime_error::runtime_error;
};

// Screens, popups and widgets as text, in assets/templates/; its README describes the form.
class Templates {
 public:
  static Owned<SceneObject> Load(const std::string& path);                         // "screens/home"; stands in no scene yet
  static Ref<SceneObject> Make(const std::string& path, Ref<SceneObject> parent);  // the same, placed
  // The text of a plain template for a component: a stock widget for each of its references. Load uses it where
  // "screens/PauseMenu" has no file; saved as that file, it is a first draft to work on.
  static std::string Draft(const std::string& component);
  static std::vector<std::string> All();
  static void Prepare();  // puts all together once, in another thread: then they are made faster
  static bool Exists(const std::string& path);
  static void SetText(const std::string& path, std::string text);  // stands for that file until the world begins anew: for tests
};

// Values that a template gives for one shape of the screen only. The loader makes one for each object that has any; it follows
// the canvas.
class ShapeValues : public Component {
 public:
  struct Entry {
    Ref<SceneObject> target;
    Ref<Component> component;  // none: the target's own switch, "active"
    std::string field, portrait, landscape;
    void Declare(Declaration& d);
  };
  std::vector<Entry> entries;
  void Apply();
  void AtLoaded() override { Apply(); }
  void AtCreation() override;
  void Declare(Declaration& d) override;

 private:
  void Follow(bool isTurned);
};

}  // namespace engine

#pragma once
#include <string>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// Values that a template defines for one screen shape only. The loader adds this component to objects with such values; it applies
// them whenever the shape of the canvas changes.
class ShapeValues : public Component {
 public:
  struct Entry {
    Ref<SceneObject> target;
    Ref<Component> component;  // null: "active" of the target itself
    std::string field;         // "size", or a part of a record: "place/size"
    std::string portrait;
    std::string landscape;
    void Declare(Declaration& d);
  };
  std::vector<Entry> entries;
  void Apply();  // sets the values for the current shape
  void AtLoaded() override { Apply(); }
  void AtCreation() override;
  void Declare(Declaration& d) override;

 private:
  void AtScreenResized(bool isTurned);  // listens to Canvas::Resized
};

}  // namespace engine

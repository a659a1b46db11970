#pragma once
#include <string>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// Values that a template defines separately for portrait and landscape. The loader adds this component to objects with such values;
// it applies them whenever the shape of the canvas changes.
class ShapeValues : public Component {
 public:
  struct Entry {
    Ref<SceneObject> target;
    Ref<Component> component;  // null: the entry switches the target itself on or off
    std::string field;         // "size", or a part of a record: "place/size"
    std::string portrait;      // the value as text, as in the template
    std::string landscape;
    void Declare(Declaration& d);
  };
  std::vector<Entry> entries;
  void Apply();  // sets the values for the current shape
  void AtLoaded() override { Apply(); }
  void AtCreation() override;
  void Declare(Declaration& d) override;

 private:
  void AtScreenResized(bool isTurned);  // listens to Canvas::resized
};

}  // namespace engine

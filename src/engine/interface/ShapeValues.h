#pragma once
#include <string>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// Values that a template defines separately for the two shapes of the screen, portrait and landscape. The loader adds this
// component to objects with such values. It applies them when the object is made, and whenever the screen is turned.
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
  void AtLoaded() override { Apply(); }
  void AtCreation() override;
  void Declare(Declaration& d) override;

 private:
  void Apply();                         // sets the values for the current shape of the screen
  void AtScreenResized(bool isTurned);  // listens to Canvas::resized
};

}  // namespace engine

#include "engine/interface/ShapeValues.h"
#include <algorithm>
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"

namespace engine {

REGISTER(ShapeValues);

void ShapeValues::Entry::Declare(Declaration& d) {
  FIELD(target);
  FIELD(component);
  FIELD(field);
  FIELD(portrait);
  FIELD(landscape);
}

void ShapeValues::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(entries);
}

void ShapeValues::AtCreation() {
  Apply();  // the screen may have been turned since the object was loaded
  Canvas::resized.Add<&ShapeValues::AtScreenResized>(this);
}

void ShapeValues::AtScreenResized(bool isTurned) {
  if (isTurned) Apply();
}

// Sets a field, "size", or a part of a record, "place/size". The template's loader has checked both path and value.
static void SetByPath(const Declaration& declaration, std::string_view path, const std::string& value, SceneObject& owner) {
  const std::string_view name = path.substr(0, path.find('/'));
  const auto field = std::ranges::find(declaration.fields, name, &Declaration::Entry::name);
  if (name == path) {
    field->type->read(field->field, value, owner);
    return;
  }
  Declaration parts;
  field->type->declareRecord(field->field, parts);
  SetByPath(parts, path.substr(name.size() + 1), value, owner);
}

void ShapeValues::Apply() {
  for (auto& entry : entries) {
    if (!entry.target) continue;
    const std::string& value = Canvas::shape == eShape::Portrait ? entry.portrait : entry.landscape;
    if (!entry.component) {
      entry.target->SetActive(value == "true");
      continue;
    }
    Declaration declaration;
    entry.component->Declare(declaration);
    SetByPath(declaration, entry.field, value, *entry.target);
    entry.component->AtLoaded();  // the component reacts as after loading
  }
}

}  // namespace engine

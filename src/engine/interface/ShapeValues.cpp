#include "engine/interface/ShapeValues.h"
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
  Apply();
  Canvas::resized.Add<&ShapeValues::AtScreenResized>(this);
}
void ShapeValues::AtScreenResized(bool isTurned) {
  if (isTurned) Apply();
}

// Reads a field, "size", or a part of a record, "place/size". The template's loader has checked both name and value.
static void ReadPart(const Declaration& declaration, std::string_view field, const std::string& value, SceneObject& owner) {
  const std::string_view name = field.substr(0, field.find('/'));
  for (auto& entry : declaration.fields) {
    if (entry.name != name) continue;
    if (name == field) {
      entry.type->read(entry.field, value, owner);
      return;
    }
    Declaration parts;
    entry.type->declareRecord(entry.field, parts);
    return ReadPart(parts, field.substr(name.size() + 1), value, owner);
  }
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
    ReadPart(declaration, entry.field, value, *entry.target);
    entry.component->AtLoaded();  // the component reacts as after loading
  }
}

}  // namespace engine

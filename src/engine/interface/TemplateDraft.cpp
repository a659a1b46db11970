// Generates a simple template for a component that has none yet.
#include <cctype>
#include "engine/core/Register.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Template.h"
#include "engine/interface/TemplateText.h"

namespace engine {

// Returns the text of a widget for a type of reference; "%" stands for the reference's name. Subclasses get the same widget.
static std::string StockWidget(const std::type_info& type) {
  const ComponentRegistration* registration = ComponentRegistration::Find(type);
  if (!registration) return "";  // a plain object, or an interface
  // Creates an instance, to test whether the type is a subclass of the classes below. RectTransform isn't, so it needs no instance.
  Owned<SceneObject> object = SceneObject::CreateTemplate("");
  const Component* component = registration->name == "RectTransform" ? nullptr : registration->add(*object);
  if (dynamic_cast<const TextLabel*>(component)) return R"("use": "text/body", "TextLabel": { "text": "%" })";
  if (dynamic_cast<const Button*>(component))
    return R"("use": "widgets/button", "set": { "Caption": { "TextLabel": { "text": "%" } } })";
  if (dynamic_cast<const Toggle*>(component)) return R"("use": "widgets/toggle")";
  if (dynamic_cast<const FillBar*>(component)) return R"("use": "widgets/fill-bar")";
  if (registration->name == "Image") return R"("rect": ["center", 0, 0, 96, 96], "Image": { "color": "raised" })";
  return "\"" + std::string(registration->name) + "\": {}";
}

std::string Templates::Draft(const std::string& component) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(component);
  Declaration declaration;
  ComponentRegistration::Find(component)->add(*object)->Declare(declaration);

  // The template has a row for each reference, with a widget of its type.
  std::string rows;
  for (auto& field : declaration.fields) {
    if (!field.type->isReference) continue;
    std::string name(ChildName(field.name));  // "Title" for "m_title"
    name[0] = char(std::toupper((unsigned char)name[0]));
    std::string content = StockWidget(field.type->type);
    if (size_t mark = content.find('%'); mark != content.npos) content.replace(mark, 1, name);
    rows += "      \"" + name + "\": { " + content + " },\n";  // templates may have a comma after the last row
  }
  return R"({ "use": "widgets/panel", ")" + component + R"(": {},
  "children": {
    "Rows": { "rect": ["fill", 48, 48, 48, 48], "VerticalLayout": { "spacing": 32, "stretch": false }, "children": {
)" + rows +
      "    } } } }\n";
}

}  // namespace engine

// Generates a simple template for a component that has none yet.
#include <cctype>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "engine/interface/TemplateText.h"

namespace engine {

// Returns the content of an object to which a reference can refer. type: class of the reference; caption: for widgets with a text
static std::string WidgetFor(const std::type_info& type, const std::string& caption) {
  const ComponentRegistration* registration = ComponentRegistration::Find(type);
  if (!registration) return "";  // a plain object, or an interface
  const std::string className(registration->name);
  const std::string text = R"("TextLabel": { "text": ")" + caption + R"(" })";
  if (className == "TextLabel") return R"("use": "text/body", )" + text;
  if (className == "Button" || className == "KovraButton")
    return R"("use": "widgets/button", "set": { "Caption": { )" + text + " } }";
  if (className == "Toggle") return R"("use": "widgets/toggle")";
  if (className == "FillBar") return R"("use": "widgets/fill-bar")";
  if (className == "Image") return R"("rect": ["center", 0, 0, 96, 96], "Image": { "color": "raised" })";
  return "\"" + className + "\": {}";
}

std::string Templates::Draft(const std::string& component) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(component);
  Declaration declaration;
  ComponentRegistration::Find(component)->add(*object)->Declare(declaration);

  std::string rows;  // a row for each field that is a reference
  for (auto& field : declaration.fields) {
    if (!field.type->isReference) continue;
    std::string name(ChildName(field.name));  // "Title" for "m_title"
    name[0] = char(std::toupper((unsigned char)name[0]));
    rows += "      \"" + name + "\": { " + WidgetFor(field.type->type, name) + " },\n";  // a comma after the last row is valid
  }
  return R"({ "use": "widgets/panel", ")" + component + R"(": {},
  "children": {
    "Rows": { "rect": ["fill", 48, 48, 48, 48], "VerticalLayout": { "spacing": 32, "stretch": false }, "children": {
)" + rows +
      "    } } } }\n";
}

}  // namespace engine

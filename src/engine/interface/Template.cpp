#include "engine/interface/Template.h"
#include <algorithm>
#include <cctype>
#include <functional>
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/interface/Action.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Controls.h"
#include "engine/interface/TemplateText.h"

namespace engine {

REGISTER(ShapeValues);

template <class List> static std::string Joined(const List& list) {
  std::string all;
  for (auto& item : list) all += (all.empty() ? "" : ", ") + std::string(item.name);
  return all.empty() ? "nothing" : all;
}

namespace {

bool IsClass(std::string_view key) { return !key.empty() && std::isupper((unsigned char)key[0]); }
std::string_view ChildName(std::string_view field) {  // child that a reference field uses by default
  if (field.starts_with("m_")) return field.substr(2);
  return field.starts_with('_') ? field.substr(1) : field;
}

// ---- making the objects

class Maker {
 public:
  explicit Maker(std::vector<std::string>& errors) : errors(errors) {}

  Owned<SceneObject> Make(const Node& node, const std::string& name) {
    Owned<SceneObject> root = SceneObject::CreateTemplate(name);
    top = root.get();
    Fill(node, *root);
    for (auto& later : deferred) later();  // references and operations, which need the whole tree
    for (auto& component : created) FindReferences(component);
    for (auto& entry : shapes) {
      // Beside its target, so that copies of the target adapt, too. "active" belongs to the parent: an
      // inactive object can't activate itself.
      const Ref<SceneObject> holder = entry.component || entry.target == top ? entry.target : entry.target->Parent();
      Ref<ShapeValues> values = holder->Get<ShapeValues>();
      if (!values) values = holder->Add<ShapeValues>();
      values->entries.push_back(entry);
    }
    if (errors.empty())
      for (auto& component : root->All<Component>(Scope::Descendants, Inactive::Include))
        Invoke<&Component::AtLoaded>(component.Get());
    return root;
  }

 private:
  struct CreatedComponent {
    Component* component;
    std::string name;
    const Node* node;
    std::vector<std::string> specifiedFields;  // fields that the template sets
  };

  std::string PathOf(const SceneObject& object) const {
    std::string path = object.Path();
    return path.size() > top->name.size() ? path.substr(top->name.size() + 1) : path;
  }
  void AddError(const Node& node, const SceneObject& object, const std::string& message) {
    errors.push_back(node.Location() + ": " + PathOf(object) + ": " + message);
  }

  void Fill(const Node& node, SceneObject& object) {
    RectTransform& rect = RectOf(object);
    for (auto& [key, value] : node.members) {
      std::string_view field = WithoutShape(key), shape = std::string_view(key).substr(std::min(key.size(), field.size() + 1));
      if (!shape.empty() && shape != "portrait" && shape != "landscape")
        AddError(value, object, "unknown screen shape \"" + std::string(shape) + "\"");
      else if (field == "rect") Set(rect, "RectTransform", "place", shape, value, node, field);
      else if (field == "active") SetActive(object, shape, value, node);
      else if (key == "children") {
        for (auto& [name, child] : value.members) Fill(child, *SceneObject::Create(std::string(name), &object));
      } else if (IsClass(key) && shape.empty()) AddComponent(std::string(key), value, object);
      else AddError(value, object, "\"" + std::string(key) + "\" is unknown here; component names begin with a capital letter");
    }
  }

  void SetActive(SceneObject& object, std::string_view shape, const Node& value, const Node& node) {
    if (value.kind != Node::Bool) return AddError(value, object, "\"active\" must be true or false");
    if (shape.empty()) return object.SetActive(value.text == "true");
    const Node* other = node.Find("active");
    AddShapeValue(object, nullptr, "active", shape, value.FieldText(), other ? other->FieldText() : "true");
  }

  void AddComponent(const std::string& name, const Node& value, SceneObject& object) {
    const ComponentRegistration* registration = ComponentRegistration::Find(name);
    if (!registration) return AddError(value, object, "unknown component: " + name);
    if (value.kind != Node::Map) return AddError(value, object, name + " must be an object: { field: value }");
    Component* component = name == "RectTransform" ? &RectOf(object) : registration->add(object);
    CreatedComponent& entry = created.emplace_back(CreatedComponent{component, name, &value, {}});
    for (auto& [key, field] : value.members) {
      std::string_view fieldName = WithoutShape(key);
      entry.specifiedFields.emplace_back(fieldName);
      Set(*component, name, fieldName, std::string_view(key).substr(std::min(key.size(), fieldName.size() + 1)), field, value,
          fieldName);
    }
  }

  // Sets a field. Its value for the other screen shape is among the siblings, under the same key.
  void Set(Component& component, const std::string& kind, std::string_view field, std::string_view shape, const Node& value,
      const Node& siblings, std::string_view key) {
    Declaration declaration;
    component.Declare(declaration);
    auto entry = std::find_if(declaration.fields.begin(), declaration.fields.end(), [&](auto& f) { return f.name == field; });
    if (entry == declaration.fields.end())
      return AddError(
          value, *component.object, kind + " has no field \"" + std::string(field) + "\"; it has " + Joined(declaration.fields));
    if (!shape.empty()) {
      if (shape != "portrait" && shape != "landscape")
        return AddError(value, *component.object, "unknown screen shape \"" + std::string(shape) + "\"");
      const Node* other = siblings.Find(key);
      if (!other) other = siblings.Find(std::string(key) + (shape == "portrait" ? "@landscape" : "@portrait"));
      if (!other) return AddError(value, *component.object, "\"" + std::string(key) + "\" has no value for the other shape");
      AddShapeValues(component, std::string(field), shape, value, *other);
    }
    Read(*entry, component, kind, value);
  }

  // Adds each part of a record separately. Parts that this shape leaves out are the same in both.
  void AddShapeValues(
      Component& component, const std::string& field, std::string_view shape, const Node& value, const Node& other) {
    if (value.kind == Node::List && !value.members.empty() && value.members[0].second.kind == Node::Map)
      return AddError(value, *component.object, "\"" + field + "\" is a list of records, which has to be the same in both shapes");
    if (value.kind != Node::Map && other.kind != Node::Map)
      return AddShapeValue(*component.object, &component, field, shape, value.FieldText(), other.FieldText());
    if (value.kind != other.kind) return AddError(value, *component.object, "\"" + field + "\" is a record in one shape only");
    for (auto& [name, part] : value.members)
      if (const Node* otherPart = other.Find(name)) AddShapeValues(component, JoinPath(field, name), shape, part, *otherPart);
      else AddError(part, *component.object, "\"" + JoinPath(field, name) + "\" has no value for the other shape");
  }

  void Read(const Declaration::Entry& entry, Component& component, const std::string& kind, const Node& value) {
    if (value.kind == Node::Map) {  // a record
      if (!entry.type->declareRecord)
        return AddError(value, *component.object, kind + "." + std::string(entry.name) + " isn't a record");
      Declaration parts;
      entry.type->declareRecord(entry.field, parts);
      for (auto& [name, part] : value.members) {
        auto field = std::find_if(parts.fields.begin(), parts.fields.end(), [&, &name = name](auto& f) { return f.name == name; });
        if (field == parts.fields.end())
          AddError(part, *component.object,
              std::string(entry.name) + " has no \"" + std::string(name) + "\"; it has " + Joined(parts.fields));
        else Read(*field, component, kind, part);
      }
      return;
    }
    if (value.kind == Node::None) return;  // stays null
    if (value.kind == Node::List && entry.type->recordAt && !value.members.empty() && value.members[0].second.kind == Node::Map) {
      const FieldType* recordType;
      // resized only once, since records must not move afterwards
      entry.type->recordAt(entry.field, value.members.size() - 1, recordType);
      for (size_t i = 0; i < value.members.size(); ++i) {
        void* record = entry.type->recordAt(entry.field, i, recordType);
        Read({entry.name, record, recordType}, component, kind, value.members[i].second);
      }
      return;
    }
    deferred.push_back([this, entry, &component, kind, &value] {
      if (entry.type->read(entry.field, value.FieldText(), *component.object)) return;
      std::string shown = value.text.empty() ? "this list" : "\"" + value.FieldText() + "\"";
      AddError(value, *component.object, kind + "." + std::string(entry.name) + " can't be " + shown);
    });
  }

  // Adds a value for one screen shape, and another for the other shape.
  void AddShapeValue(SceneObject& object, Component* component, std::string_view field, std::string_view shape,
      const std::string& value, const std::string& other) {
    const bool isPortrait = shape == "portrait";
    for (auto& s : shapes) {
      if (s.target.Get() != &object || s.component.Get() != component || s.field != field) continue;
      if (isPortrait) s.portrait = value;
      else s.landscape = value;
      return;
    }
    shapes.push_back({&object, component, std::string(field), isPortrait ? value : other, isPortrait ? other : value});
  }

  // A reference that the template leaves out uses the nearest descendant with the field's name.
  void FindReferences(const CreatedComponent& entry) {
    Declaration declaration;
    entry.component->Declare(declaration);
    for (auto& field : declaration.fields) {
      if (!field.type->isReference ||
          std::find(entry.specifiedFields.begin(), entry.specifiedFields.end(), field.name) != entry.specifiedFields.end())
        continue;
      const std::string_view name = ChildName(field.name);
      std::vector<SceneObject*> level{entry.component->object}, found;
      while (found.empty() && !level.empty()) {
        std::vector<SceneObject*> next;
        for (SceneObject* o : level)
          for (auto& child : o->Children()) {
            next.push_back(child.get());
            if (EqualIgnoringCase(name, child->name)) found.push_back(child.get());
          }
        level = std::move(next);
      }
      std::string fullName = entry.name + "." + std::string(field.name);
      if (found.empty() && field.isOptional) continue;
      if (found.empty())
        AddError(*entry.node, *entry.component->object, fullName + " needs a child of that name; write null if there is none");
      else if (found.size() > 1)
        AddError(
            *entry.node, *entry.component->object, fullName + " is ambiguous: " + PathOf(*found[0]) + " or " + PathOf(*found[1]));
      else if (!field.type->read(field.field, found[0]->name, *found[0]->Parent()))
        AddError(*entry.node, *entry.component->object,
            fullName + " can't refer to " + PathOf(*found[0]) + ", which lacks the required component");
    }
  }

  std::vector<std::string>& errors;
  SceneObject* top = nullptr;
  std::vector<CreatedComponent> created;
  std::vector<std::function<void()>> deferred;
  std::vector<ShapeValues::Entry> shapes;
};

}  // namespace

Owned<SceneObject> Templates::Load(const std::string& path) {
  std::vector<std::string> errors;
  const std::shared_ptr<const Node> root = ReadTemplate(path, errors);
  Owned<SceneObject> object;
  if (errors.empty()) object = Maker(errors).Make(*root, path.substr(path.rfind('/') + 1));
  if (errors.empty()) return object;
  std::string all;
  for (auto& error : errors) all += (all.empty() ? "" : "\n") + error;
  throw TemplateError(all);
}

// A widget for each type of reference; "%" stands for its name. Subclasses get the same widget.
static std::string StockWidget(const std::type_info& type) {
  const ComponentRegistration* registration = ComponentRegistration::Find(type);
  if (!registration) return "";  // a plain object, or an interface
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
  std::string rows;
  for (auto& field : declaration.fields) {
    if (!field.type->isReference) continue;
    std::string name(ChildName(field.name)), content = StockWidget(field.type->type);
    name[0] = char(std::toupper((unsigned char)name[0]));
    if (size_t mark = content.find('%'); mark != content.npos) content.replace(mark, 1, name);
    rows += "      \"" + name + "\": { " + content + " },\n";
  }
  return "{ \"use\": \"widgets/panel\", \"" + component +
      "\": {},\n  \"children\": {\n    \"Rows\": { \"rect\": [\"fill\", 48, 48, 48, 48], " +
      "\"VerticalLayout\": { \"spacing\": 32, \"stretch\": false }, \"children\": {\n" + rows + "    } } } }\n";
}

Ref<SceneObject> Templates::Make(const std::string& path, Ref<SceneObject> parent) {
  return SceneObject::AddToScene(Load(path), parent);
}

// ---- values for one shape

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
  Canvas::Resized.Add<&ShapeValues::ApplyIfTurned>(this);
}
void ShapeValues::ApplyIfTurned(bool isTurned) {
  if (isTurned) Apply();
}

// The field may be a part of a record: "place/size".
static void ReadPart(const Declaration& declaration, std::string_view field, const std::string& value, SceneObject& near) {
  const std::string_view name = field.substr(0, field.find('/'));
  for (auto& entry : declaration.fields) {
    if (entry.name != name) continue;
    if (name == field) {
      entry.type->read(entry.field, value, near);
      return;
    }
    Declaration parts;
    entry.type->declareRecord(entry.field, parts);
    return ReadPart(parts, field.substr(name.size() + 1), value, near);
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
    entry.component->AtLoaded();
  }
}

}  // namespace engine

#include "engine/interface/Template.h"
#include <algorithm>
#include <cctype>
#include <functional>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/interface/RectTransform.h"
#include "engine/interface/ShapeValues.h"
#include "engine/interface/TemplateText.h"

namespace engine {

// Returns the names of fields for an error message.
template <class List> static std::string NamesIn(const List& list) {
  std::string all;
  for (auto& item : list) all += (all.empty() ? "" : ", ") + std::string(item.name);
  return all.empty() ? "nothing" : all;
}

namespace {

bool IsKnownShape(std::string_view shape) { return shape.empty() || shape == "portrait" || shape == "landscape"; }
bool IsClass(std::string_view key) { return !key.empty() && std::isupper((unsigned char)key[0]); }
bool IsRecordList(const TemplateNode& value) {
  return value.kind == TemplateNode::List && !value.members.empty() && value.members[0].second.kind == TemplateNode::Map;
}

// Creates the objects and components that an assembled template describes. Faults are collected, so that all can be reported.
class Maker {
 public:
  explicit Maker(std::vector<std::string>& errors) : errors(errors) {}

  // 1. Creates all objects and components.
  // 2. Reads their values, which may refer to any object.
  // 3. Finds the references that the template leaves out.
  // 4. Stores the values that differ between the screen's shapes.
  // 5. Notifies the components.
  Owned<SceneObject> Make(const TemplateNode& node, const std::string& name) {
    Owned<SceneObject> root = SceneObject::CreateTemplate(name);
    top = root.get();
    Fill(node, *root);
    for (auto& assignment : deferred) assignment();
    for (auto& component : created) FindReferences(component);
    for (auto& entry : shapeValues) AddToHolder(entry);
    if (errors.empty())
      for (auto& component : root->All<Component>(Scope::Descendants, Inactive::Include))
        Invoke<&Component::AtLoaded>(component.Get());
    return root;
  }

 private:
  struct CreatedComponent {
    Component* component;
    std::string name;
    const TemplateNode* node;
    std::vector<std::string> specifiedFields;  // fields that the template sets
  };

  // The path below the template's root, for error messages.
  std::string PathOf(const SceneObject& object) const {
    std::string path = object.Path();
    return path.size() > top->name.size() ? path.substr(top->name.size() + 1) : path;
  }
  void AddError(const TemplateNode& node, const SceneObject& object, const std::string& message) {
    errors.push_back(node.Location() + ": " + PathOf(object) + ": " + message);
  }

  // A value in the template for a field of a component.
  struct Assignment {
    std::string_view field;
    const TemplateNode& value;
    std::string_view key;          // key in the template, without the shape; the same as the field, except "rect" for "place"
    std::string_view shape;        // see ShapeIn
    const TemplateNode& siblings;  // the node that contains the value, and possibly another value for the other screen shape
  };

  void Fill(const TemplateNode& node, SceneObject& object) {
    RectTransform& rect = RectOf(object);  // every object of a template has a rectangle
    for (auto& [key, value] : node.members) {
      const std::string_view field = WithoutShape(key);
      const std::string_view shape = ShapeIn(key);
      if (!IsKnownShape(shape)) AddError(value, object, "unknown screen shape \"" + std::string(shape) + "\"");
      else if (field == "rect")
        Set(rect, "RectTransform", {.field = "place", .value = value, .key = "rect", .shape = shape, .siblings = node});
      else if (field == "active") SetActive(object, shape, value, node);
      else if (key == "children") {
        for (auto& [name, child] : value.members) Fill(child, *SceneObject::Create(std::string(name), &object));
      } else if (IsClass(key) && shape.empty()) AddComponent(std::string(key), value, object);
      else AddError(value, object, "\"" + std::string(key) + "\" is unknown here; component names begin with a capital letter");
    }
  }

  void SetActive(SceneObject& object, std::string_view shape, const TemplateNode& value, const TemplateNode& node) {
    if (value.kind != TemplateNode::Bool) return AddError(value, object, "\"active\" must be true or false");
    if (shape.empty()) return object.SetActive(value.text == "true");
    const TemplateNode* other = node.Find("active");  // the value without a shape applies to the other shape
    const std::string otherText = other ? std::string(other->FieldText()) : "true";
    StoreShapeValue(object, /*component=*/nullptr, "active", shape, value.FieldText(), otherText);
  }

  void AddComponent(const std::string& name, const TemplateNode& node, SceneObject& object) {
    const ComponentRegistration* registration = ComponentRegistration::Find(name);
    if (!registration) return AddError(node, object, "unknown component: " + name);
    if (node.kind != TemplateNode::Map) return AddError(node, object, name + " must be an object: { field: value }");
    Component* component = name == "RectTransform" ? &RectOf(object) : registration->add(object);
    CreatedComponent& entry = created.emplace_back(CreatedComponent{component, name, &node, {}});
    for (auto& [key, value] : node.members) {
      const std::string_view field = WithoutShape(key);
      entry.specifiedFields.emplace_back(field);
      Set(*component, name, {.field = field, .value = value, .key = field, .shape = ShapeIn(key), .siblings = node});
    }
  }

  void Set(Component& component, const std::string& className, const Assignment& assignment) {
    const auto& [fieldName, value, key, shape, siblings] = assignment;
    SceneObject& object = *component.object;
    Declaration declaration;
    component.Declare(declaration);
    const auto field = std::ranges::find(declaration.fields, fieldName, &Declaration::Entry::name);
    if (field == declaration.fields.end())
      return AddError(
          value, object, className + " has no field \"" + std::string(fieldName) + "\"; it has " + NamesIn(declaration.fields));
    if (!IsKnownShape(shape)) return AddError(value, object, "unknown screen shape \"" + std::string(shape) + "\"");
    if (!shape.empty()) {
      const TemplateNode* other = siblings.Find(key);
      if (!other) other = siblings.Find(std::string(key) + (shape == "portrait" ? "@landscape" : "@portrait"));
      if (!other) return AddError(value, object, "\"" + std::string(key) + "\" has no value for the other shape");
      SplitShapeValue(component, std::string(fieldName), shape, value, *other);
    }
    Read(*field, component, className, value);  // even if it is for one shape only: this checks the value
  }

  // Stores a value for one shape. Each part of a record is stored separately: "style@portrait": { "size": 5 } only stores
  // "style/size". The other parts are the same in both shapes.
  void SplitShapeValue(Component& component, const std::string& field, std::string_view shape, const TemplateNode& value,
      const TemplateNode& other) {
    if (IsRecordList(value))
      return AddError(value, *component.object, "\"" + field + "\" is a list of records, which has to be the same in both shapes");
    if (value.kind != TemplateNode::Map && other.kind != TemplateNode::Map)
      return StoreShapeValue(*component.object, &component, field, shape, value.FieldText(), other.FieldText());
    if (value.kind != other.kind) return AddError(value, *component.object, "\"" + field + "\" is a record in one shape only");
    for (auto& [name, part] : value.members)
      if (const TemplateNode* otherPart = other.Find(name))
        SplitShapeValue(component, JoinPath(field, name), shape, part, *otherPart);
      else AddError(part, *component.object, "\"" + JoinPath(field, name) + "\" has no value for the other shape");
  }

  // Plain values are read later, since they may refer to objects that don't exist yet.
  void Read(const Declaration::Entry& field, Component& component, const std::string& className, const TemplateNode& value) {
    if (value.kind == TemplateNode::None) return;  // null in the template: the field stays empty
    if (value.kind == TemplateNode::Map) return ReadRecord(field, component, className, value);
    if (field.type->recordAt && IsRecordList(value)) return ReadRecordList(field, component, className, value);
    deferred.push_back([this, field, &component, className, &value] {
      if (field.type->read(field.field, value.FieldText(), *component.object)) return;
      const std::string shown = value.text.empty() ? "this list" : "\"" + value.FieldText() + "\"";
      AddError(value, *component.object, className + "." + std::string(field.name) + " can't be " + shown);
    });
  }

  void ReadRecord(const Declaration::Entry& field, Component& component, const std::string& className, const TemplateNode& value) {
    if (!field.type->declareRecord)
      return AddError(value, *component.object, className + "." + std::string(field.name) + " isn't a record");
    Declaration parts;
    field.type->declareRecord(field.field, parts);
    for (auto& [name, partValue] : value.members) {
      const auto part = std::ranges::find(parts.fields, name, &Declaration::Entry::name);
      if (part != parts.fields.end()) Read(*part, component, className, partValue);
      else
        AddError(partValue, *component.object,
            std::string(field.name) + " has no \"" + std::string(name) + "\"; it has " + NamesIn(parts.fields));
    }
  }

  void ReadRecordList(
      const Declaration::Entry& field, Component& component, const std::string& className, const TemplateNode& value) {
    const FieldType* recordType;
    const size_t count = value.members.size();
    field.type->recordAt(field.field, count - 1, recordType);  // resizes the list only once, since records must not move afterwards
    for (size_t i = 0; i < count; ++i) {
      void* record = field.type->recordAt(field.field, i, recordType);
      Read({field.name, record, recordType}, component, className, value.members[i].second);
    }
  }

  // Stores the value for one screen shape. component: null for the object's own value "active". The other shape gets `other`,
  // unless its value was stored before.
  void StoreShapeValue(SceneObject& object, Component* component, std::string_view field, std::string_view shape,
      const std::string& value, const std::string& other) {
    const bool isPortrait = shape == "portrait";
    for (auto& s : shapeValues) {
      if (s.target.Get() != &object || s.component.Get() != component || s.field != field) continue;
      if (isPortrait) s.portrait = value;
      else s.landscape = value;
      return;
    }
    shapeValues.push_back({&object, component, std::string(field), isPortrait ? value : other, isPortrait ? other : value});
  }

  // Stores the value in a component of its target, so that copies of the target adapt, too. "active" is stored in the parent
  // instead, since an inactive object can't activate itself.
  void AddToHolder(const ShapeValues::Entry& entry) {
    const bool isActiveState = !entry.component;
    const Ref<SceneObject> holder = isActiveState && entry.target != top ? entry.target->Parent() : entry.target;
    Ref<ShapeValues> values = holder->Get<ShapeValues>();
    if (!values) values = holder->Add<ShapeValues>();
    values->entries.push_back(entry);
  }

  // Returns the descendants with that name on the nearest level that has any. Ignores case: fields begin with a small letter.
  static std::vector<SceneObject*> FindNearest(SceneObject& object, std::string_view name) {
    std::vector<SceneObject*> level{&object};
    std::vector<SceneObject*> found;
    while (found.empty() && !level.empty()) {
      std::vector<SceneObject*> next;
      for (SceneObject* o : level)
        for (auto& child : o->Children()) {
          next.push_back(child.get());
          if (EqualIgnoringCase(name, child->name)) found.push_back(child.get());
        }
      level = std::move(next);
    }
    return found;
  }

  // A reference that the template leaves out uses the nearest descendant with the field's name.
  void FindReferences(const CreatedComponent& entry) {
    SceneObject& object = *entry.component->object;
    Declaration declaration;
    entry.component->Declare(declaration);
    for (auto& field : declaration.fields) {
      const bool isSpecified = std::ranges::find(entry.specifiedFields, field.name) != entry.specifiedFields.end();
      if (!field.type->isReference || isSpecified) continue;
      const std::vector<SceneObject*> found = FindNearest(object, ChildName(field.name));
      if (found.empty() && field.isOptional) continue;
      const std::string fullName = entry.name + "." + std::string(field.name);
      if (found.empty()) AddError(*entry.node, object, fullName + " needs a child of that name; write null if there is none");
      else if (found.size() > 1)
        AddError(*entry.node, object, fullName + " is ambiguous: " + PathOf(*found[0]) + " or " + PathOf(*found[1]));
      else if (!field.type->read(field.field, found[0]->name, *found[0]->Parent()))
        AddError(*entry.node, object, fullName + " can't refer to " + PathOf(*found[0]) + ", which lacks the required component");
    }
  }

  std::vector<std::string>& errors;
  SceneObject* top = nullptr;  // root of the new objects
  std::vector<CreatedComponent> created;
  // Assignments that need the whole tree. They refer to nodes and components, which exist until Make has ended.
  std::vector<std::function<void()>> deferred;
  std::vector<ShapeValues::Entry> shapeValues;  // values for one shape of the screen
};

}  // namespace

Owned<SceneObject> Templates::Load(const std::string& path) {
  std::vector<std::string> errors;
  const std::shared_ptr<const TemplateNode> root = ReadTemplate(path, errors);
  Owned<SceneObject> object;
  if (errors.empty()) object = Maker(errors).Make(*root, path.substr(path.rfind('/') + 1));
  if (errors.empty()) return object;
  std::string all;
  for (auto& error : errors) all += (all.empty() ? "" : "\n") + error;
  throw TemplateError(all);
}

Ref<SceneObject> Templates::Make(const std::string& path, Ref<SceneObject> parent) {
  return SceneObject::AddToScene(Load(path), parent);
}

}  // namespace engine

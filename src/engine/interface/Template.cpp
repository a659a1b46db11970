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

namespace {

// Creates the objects and components that an assembled template describes. Faults are collected, so that all can be reported.
class TemplateMaker {
 public:
  std::vector<std::string> errors;
  Owned<SceneObject> Make(const TemplateNode& node, const std::string& name);

 private:
  // A value that the template has for one shape of the screen, and the value for the other shape.
  struct ShapedValue {
    std::string_view shape;  // "portrait" or "landscape"
    const TemplateNode& value;
    const TemplateNode& other;
  };
  struct CreatedComponent {
    Component& component;
    const TemplateNode& node;
  };

  std::string PathOf(const SceneObject& object) const;  // path below the root, for error messages
  void AddError(const TemplateNode& node, const SceneObject& object, const std::string& message);
  void AddFieldError(const TemplateNode& node, const Component& component, std::string_view field, const std::string& problem);

  // ---- objects and components
  void Fill(SceneObject& object, const TemplateNode& node);
  void AddComponent(SceneObject& object, const std::string& className, const TemplateNode& node);
  // SetActive and SetField read the member `key` of the node. The key may name a shape of the screen: "size@portrait"
  void SetActive(SceneObject& object, const TemplateNode& node, std::string_view key);
  void SetField(Component& component, std::string_view name, const TemplateNode& node, std::string_view key);
  bool CheckShape(std::string_view shape, const TemplateNode& value, const SceneObject& object);  // reports an unknown shape

  // ---- values of fields
  void Read(const Declaration::Entry& field, Component& component, const TemplateNode& value);
  void ReadRecord(const Declaration::Entry& field, Component& component, const TemplateNode& value);
  void ReadRecordList(const Declaration::Entry& field, Component& component, const TemplateNode& value);

  // ---- values for one shape of the screen
  void CollectShapeValues(Component& component, const std::string& field, const ShapedValue& shaped);
  void AddShapeValue(const ShapeValues::Entry& field, std::string_view shape, const std::string& value, const std::string& other);

  void FindReferences(const CreatedComponent& created);

  SceneObject* root = nullptr;
  std::vector<CreatedComponent> createdComponents;
  // Assignments that need the whole tree. They refer to nodes and components, which exist until Make has ended.
  std::vector<std::function<void()>> deferredAssignments;
  std::vector<ShapeValues::Entry> shapeValues;
};

}  // namespace

// Stores the value in a component of its target, so that copies of the target adapt, too. "active" is stored in the parent instead,
// since an inactive object can't activate itself.
static void StoreShapeValue(const ShapeValues::Entry& entry, const SceneObject& root) {
  const bool isActiveState = !entry.component;
  const bool isRoot = entry.target.Get() == &root;
  const Ref<SceneObject> holder = isActiveState && !isRoot ? entry.target->Parent() : entry.target;
  Ref<ShapeValues> values = holder->Get<ShapeValues>();
  if (!values) values = holder->Add<ShapeValues>();
  values->entries.push_back(entry);
}

Owned<SceneObject> TemplateMaker::Make(const TemplateNode& node, const std::string& name) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(name);
  root = object.get();
  Fill(*object, node);
  for (auto& assignment : deferredAssignments) assignment();
  for (auto& created : createdComponents) FindReferences(created);
  for (auto& entry : shapeValues) StoreShapeValue(entry, *root);
  if (errors.empty())
    for (auto& component : object->All<Component>(Scope::Descendants, Inactive::Include))
      Invoke<&Component::AtLoaded>(component.Get());
  return object;
}

// ---- errors

std::string TemplateMaker::PathOf(const SceneObject& object) const {
  return &object == root ? root->name : object.Path().substr(root->name.size() + 1);
}

void TemplateMaker::AddError(const TemplateNode& node, const SceneObject& object, const std::string& message) {
  errors.push_back(node.Location() + ": " + PathOf(object) + ": " + message);
}

void TemplateMaker::AddFieldError(
    const TemplateNode& node, const Component& component, std::string_view field, const std::string& problem) {
  AddError(node, *component.object, ClassName(typeid(component)) + "." + std::string(field) + " " + problem);
}

// Returns the names of fields for an error message.
static std::string NamesOf(const std::vector<Declaration::Entry>& fields) {
  std::string names;
  for (auto& field : fields) names += (names.empty() ? "" : ", ") + std::string(field.name);
  return names.empty() ? "nothing" : names;
}

// ---- objects and components

static bool IsComponentName(std::string_view key) {
  return !key.empty() && std::isupper((unsigned char)key[0]) && ShapeIn(key).empty();
}

void TemplateMaker::Fill(SceneObject& object, const TemplateNode& node) {
  RectTransform& rect = RectOf(object);  // every object of a template has a rectangle
  for (auto& [key, value] : node.members) {
    const std::string_view name = WithoutShape(key);
    if (name == "rect") SetField(rect, "place", node, key);
    else if (name == "active") SetActive(object, node, key);
    else if (key == "children") {
      for (auto& [childName, child] : value.members) Fill(*SceneObject::Create(std::string(childName), &object), child);
    } else if (IsComponentName(key)) AddComponent(object, std::string(key), value);
    else AddError(value, object, "\"" + std::string(key) + "\" is unknown here; component names begin with a capital letter");
  }
}

void TemplateMaker::AddComponent(SceneObject& object, const std::string& className, const TemplateNode& node) {
  const ComponentRegistration* registration = ComponentRegistration::Find(className);
  if (!registration) return AddError(node, object, "unknown component: " + className);
  if (node.kind != TemplateNode::Map) return AddError(node, object, className + " must be an object: { field: value }");
  Component& component = className == "RectTransform" ? RectOf(object) : *registration->add(object);
  createdComponents.push_back({component, node});
  for (auto& [key, value] : node.members) SetField(component, WithoutShape(key), node, key);
}

// Returns the value that the other shape of the screen has: for "size@portrait", that is "size" or, without it, "size@landscape".
static const TemplateNode* FindOtherValue(const TemplateNode& node, std::string_view key) {
  const std::string name(WithoutShape(key));
  if (const TemplateNode* common = node.Find(name)) return common;
  return node.Find(name + (ShapeIn(key) == "portrait" ? "@landscape" : "@portrait"));
}

bool TemplateMaker::CheckShape(std::string_view shape, const TemplateNode& value, const SceneObject& object) {
  const bool isKnown = shape.empty() || shape == "portrait" || shape == "landscape";
  if (!isKnown) AddError(value, object, "unknown screen shape \"" + std::string(shape) + "\"");
  return isKnown;
}

void TemplateMaker::SetActive(SceneObject& object, const TemplateNode& node, std::string_view key) {
  const TemplateNode& value = *node.Find(key);
  const std::string_view shape = ShapeIn(key);
  if (!CheckShape(shape, value, object)) return;
  if (value.kind != TemplateNode::Bool) return AddError(value, object, "\"active\" must be true or false");
  if (shape.empty()) return object.SetActive(value.text == "true");
  const TemplateNode* other = FindOtherValue(node, key);
  AddShapeValue({.target = &object, .field = "active"}, shape, value.FieldText(), other ? other->FieldText() : "true");
}

void TemplateMaker::SetField(Component& component, std::string_view name, const TemplateNode& node, std::string_view key) {
  const TemplateNode& value = *node.Find(key);
  const std::string_view shape = ShapeIn(key);
  SceneObject& object = *component.object;
  Declaration declaration;
  component.Declare(declaration);
  const auto field = std::ranges::find(declaration.fields, name, &Declaration::Entry::name);
  if (field == declaration.fields.end())
    return AddError(value, object,
        ClassName(typeid(component)) + " has no field \"" + std::string(name) + "\"; it has " + NamesOf(declaration.fields));
  if (!CheckShape(shape, value, object)) return;
  if (!shape.empty()) {
    const TemplateNode* other = FindOtherValue(node, key);
    if (!other) return AddError(value, object, "\"" + std::string(WithoutShape(key)) + "\" has no value for the other shape");
    CollectShapeValues(component, std::string(name), {.shape = shape, .value = value, .other = *other});
  }
  Read(*field, component, value);  // even if it is for one shape only: this checks the value
}

// ---- values of fields

static bool IsRecordList(const TemplateNode& value) {
  return value.kind == TemplateNode::List && !value.members.empty() && value.members[0].second.kind == TemplateNode::Map;
}

// Plain values are read later, since they may refer to objects that don't exist yet.
void TemplateMaker::Read(const Declaration::Entry& field, Component& component, const TemplateNode& value) {
  if (value.kind == TemplateNode::None) return;  // null in the template: the field stays empty
  if (value.kind == TemplateNode::Map) return ReadRecord(field, component, value);
  if (field.type->recordAt && IsRecordList(value)) return ReadRecordList(field, component, value);
  deferredAssignments.push_back([this, field, &component, &value] {
    if (field.type->read(field.field, value.FieldText(), *component.object)) return;
    const std::string shown = value.text.empty() ? "this list" : "\"" + value.FieldText() + "\"";
    AddFieldError(value, component, field.name, "can't be " + shown);
  });
}

void TemplateMaker::ReadRecord(const Declaration::Entry& field, Component& component, const TemplateNode& value) {
  if (!field.type->declareRecord) return AddFieldError(value, component, field.name, "isn't a record");
  Declaration parts;
  field.type->declareRecord(field.field, parts);
  for (auto& [name, partValue] : value.members) {
    const auto part = std::ranges::find(parts.fields, name, &Declaration::Entry::name);
    if (part != parts.fields.end()) Read(*part, component, partValue);
    else
      AddError(partValue, *component.object,
          std::string(field.name) + " has no \"" + std::string(name) + "\"; it has " + NamesOf(parts.fields));
  }
}

void TemplateMaker::ReadRecordList(const Declaration::Entry& field, Component& component, const TemplateNode& value) {
  const size_t count = value.members.size();
  field.type->recordAt(field.field, count - 1);  // resizes the list only once, since records must not move afterwards
  for (size_t i = 0; i < count; ++i) {
    void* record = field.type->recordAt(field.field, i);
    Read({field.name, record, field.type->recordType}, component, value.members[i].second);
  }
}

// ---- values for one shape of the screen

// Collects each part of a record separately: "style@portrait": { "size": 5 } only affects "style/size". The other parts are the same
// in both shapes.
void TemplateMaker::CollectShapeValues(Component& component, const std::string& field, const ShapedValue& shaped) {
  const auto& [shape, value, other] = shaped;
  const SceneObject& object = *component.object;
  if (IsRecordList(value))
    return AddError(value, object, "\"" + field + "\" is a list of records, which has to be the same in both shapes");
  if (value.kind != TemplateNode::Map && other.kind != TemplateNode::Map)
    return AddShapeValue(
        {.target = component.object, .component = &component, .field = field}, shape, value.FieldText(), other.FieldText());
  if (value.kind != other.kind) return AddError(value, object, "\"" + field + "\" is a record in one shape only");

  for (auto& [name, part] : value.members) {
    const std::string path = JoinPath(field, name);
    const TemplateNode* otherPart = other.Find(name);
    if (otherPart) CollectShapeValues(component, path, {.shape = shape, .value = part, .other = *otherPart});
    else AddError(part, object, "\"" + path + "\" has no value for the other shape");
  }
}

// field: an entry without values. other: the value for the other shape, unless the template also has one for that shape only
void TemplateMaker::AddShapeValue(
    const ShapeValues::Entry& field, std::string_view shape, const std::string& value, const std::string& other) {
  const auto isSameField = [&](const ShapeValues::Entry& entry) {
    return entry.target == field.target && entry.component == field.component && entry.field == field.field;
  };
  auto entry = std::ranges::find_if(shapeValues, isSameField);
  if (entry == shapeValues.end()) {
    entry = shapeValues.insert(entry, field);
    entry->portrait = entry->landscape = other;
  }
  (shape == "portrait" ? entry->portrait : entry->landscape) = value;
}

// ---- references

// Returns the descendants with that name on the nearest level that has any. Ignores case: fields begin with a small letter.
static std::vector<SceneObject*> FindNearest(SceneObject& object, std::string_view name) {
  std::vector<SceneObject*> level{&object};
  std::vector<SceneObject*> found;
  while (found.empty() && !level.empty()) {
    std::vector<SceneObject*> next;
    for (SceneObject* parent : level)
      for (auto& child : parent->Children()) {
        next.push_back(child.get());
        if (EqualIgnoringCase(name, child->name)) found.push_back(child.get());
      }
    level = std::move(next);
  }
  return found;
}

// A reference that the template leaves out uses the nearest descendant with the field's name.
void TemplateMaker::FindReferences(const CreatedComponent& created) {
  const auto& [component, node] = created;
  Declaration declaration;
  component.Declare(declaration);
  for (auto& field : declaration.fields) {
    const bool isInTemplate =
        std::ranges::any_of(node.members, [&](auto& member) { return WithoutShape(member.first) == field.name; });
    if (!field.type->isReference || isInTemplate) continue;
    const std::vector<SceneObject*> found = FindNearest(*component.object, ChildName(field.name));
    if (found.empty() && field.isOptional) continue;
    if (found.empty()) AddFieldError(node, component, field.name, "needs a child of that name; write null if there is none");
    else if (found.size() > 1)
      AddFieldError(node, component, field.name, "is ambiguous: " + PathOf(*found[0]) + " or " + PathOf(*found[1]));
    else if (!field.type->read(field.field, found[0]->name, *found[0]->Parent()))
      AddFieldError(node, component, field.name, "can't refer to " + PathOf(*found[0]) + ", which lacks the required component");
  }
}

// ---- loading

Owned<SceneObject> Templates::Load(const std::string& path) {
  const std::shared_ptr<const TemplateNode> node = AssembleTemplate(path);
  TemplateMaker maker;
  Owned<SceneObject> object = maker.Make(*node, BaseName(path));
  ThrowErrors(maker.errors);
  return object;
}

Ref<SceneObject> Templates::Make(const std::string& path, Ref<SceneObject> parent) {
  return SceneObject::AddToScene(Load(path), parent);
}

}  // namespace engine

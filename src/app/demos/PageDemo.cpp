// Any template with sample data, in any state and language: ./play --demo page:popups/LeaderboardPopup:previous:de
// assets/samples/README.md describes the sample files. Here, a page is the object that is created from the template.
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "app/demos/SampleValues.h"
#include "engine/core/Assets.h"
#include "engine/core/Core.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Split.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/CrowdedTexts.h"
#include "engine/interface/Template.h"
#include "engine/interface/TemplateText.h"
#include "toolkit/widgets/DynamicHeadline.h"

using namespace engine;

namespace {

// ---- fields of components

// Sets a field, or several fields of a record. Returns false if there is no field of this name. Fails if it can't have the value.
bool TrySetField(Declaration& declaration, std::string_view name, const TemplateNode& value, SceneObject& owner) {
  const auto field = std::ranges::find(declaration.fields, name, &Declaration::Entry::name);
  if (field == declaration.fields.end()) return false;

  const bool isRecord = value.kind == TemplateNode::Map && field->type->declareRecord;
  if (!isRecord) {
    const bool isRead = field->type->read(field->field, value.FieldText(), owner);
    if (!isRead) Fail(value, std::string(name) + " can't have this value");
    return true;
  }
  Declaration record;
  field->type->declareRecord(field->field, record);
  for (auto& [fieldName, fieldValue] : value.members) {
    const bool isSet = TrySetField(record, fieldName, fieldValue, owner);
    if (!isSet) Fail(fieldValue, std::string(name) + " has no " + std::string(fieldName));
  }
  return true;
}
bool TrySetField(Component& component, std::string_view name, const TemplateNode& value) {
  Declaration declaration;
  component.Declare(declaration);
  if (!TrySetField(declaration, name, value, *component.object)) return false;
  component.AtLoaded();
  return true;
}

// Returns the object's component of this class, or adds it as the page's class would.
Component& GetOrAdd(SceneObject& object, const ComponentRegistration& registration) {
  for (auto& component : object.All<Component>())
    if (typeid(*component) == registration.type) return *component;
  return *registration.add(object);
}

// Sets a field of any component ("interactable": false), or several of one component ("Button": { "interactable": false }).
void SetField(SceneObject& object, std::string_view name, const TemplateNode& value) {
  if (const ComponentRegistration* registration = ComponentRegistration::Find(name)) {
    for (auto& [fieldName, fieldValue] : value.members)
      if (!TrySetField(GetOrAdd(object, *registration), fieldName, fieldValue))
        Fail(fieldValue, std::string(name) + " has no field " + std::string(fieldName));
    return;
  }
  for (auto& component : object.All<Component>())
    if (TrySetField(*component, name, value)) return;
  Fail(value, object.name + " has no field " + std::string(name));
}

// ---- the contents of objects

void ShowMap(SceneObject& object, const TemplateNode& map);

// Shows a list as copies of a row: Row1, Row2 … Items that "use" a template become children of the row instead. The row itself
// stays visible only if it has such children.
void ShowList(SceneObject& row, const TemplateNode& items) {
  int count = 0;
  bool hasChildren = false;
  for (auto& [unused, item] : items.members) {
    const TemplateNode* templatePath = item.Find("use");
    const Ref<SceneObject> object = templatePath ? Templates::Make(templatePath->FieldText(), &row) : row.Copy(row.Parent());
    hasChildren |= templatePath != nullptr;
    object->name = row.name + std::to_string(++count);
    object->SetActive(true);
    if (item.kind == TemplateNode::Map) ShowMap(*object, item);
    else ShowValue(*object, item);
  }
  row.SetActive(hasChildren);
}

// key: the name of a child, "Child.field", or ".field" of the object itself
void ShowMember(SceneObject& object, std::string_view key, const TemplateNode& value) {
  const size_t dot = key.find('.');
  const std::string name(key.substr(0, dot));
  const Ref<SceneObject> child = name.empty() ? Ref<SceneObject>(&object) : object.FindDescendant(name);
  if (!child) Fail(value, object.name + " has no " + name);

  if (dot != key.npos) return SetField(*child, key.substr(dot + 1), value);
  if (value.kind == TemplateNode::Bool) return child->SetActive(value.text == "true");
  if (value.kind == TemplateNode::List) return ShowList(*child, value);
  child->SetActive(true);
  if (value.kind == TemplateNode::Map) ShowMap(*child, value);
  else ShowValue(*child, value);
}

void ShowMap(SceneObject& object, const TemplateNode& map) {
  const std::string_view currentShape = Canvas::shape == eShape::Portrait ? "@portrait" : "@landscape";
  for (auto& [key, value] : map.members) {
    const bool isForShape = key == "@portrait" || key == "@landscape";
    const bool isInstruction = key == "like" || key == "use";  // read by ShowState and ShowList
    if (key == currentShape) ShowMap(object, value);
    else if (!isForShape && !isInstruction) ShowMember(object, key, value);
  }
}

// ---- states

constexpr std::string_view sampleFolder = "samples/", sampleEnding = ".json";

// Returns the states in the sample file of a template; none if it has no such file.
TemplateNode ReadStates(const std::string& templatePath) {
  const std::string samplePath = std::string(sampleFolder) + templatePath + std::string(sampleEnding);
  return AssetPath(samplePath).empty() ? TemplateNode{} : ReadNode(ReadAsset(samplePath), samplePath);
}

const TemplateNode& StateNamed(const TemplateNode& states, const std::string& name) {
  const TemplateNode* state = states.Find(name);
  if (!state) throw std::invalid_argument(std::string(states.file) + " has no state " + name);
  return *state;
}

// Returns null if there are no states.
const TemplateNode* FirstState(const TemplateNode& states) {
  for (auto& [name, node] : states.members)
    if (node.kind == TemplateNode::Map) return &node;  // other entries aren't states, such as "frame"
  return nullptr;
}

// Shows a state, after the states on which it is based. Their names are in "like".
void ShowState(SceneObject& page, const TemplateNode& states, const TemplateNode& state) {
  if (const TemplateNode* base = state.Find("like")) {
    if (base->kind == TemplateNode::Text) ShowState(page, states, StateNamed(states, base->FieldText()));
    for (auto& [unused, name] : base->members) ShowState(page, states, StateNamed(states, name.FieldText()));
  }
  ShowMap(page, state);
}

// name: "" for the first state
void ShowState(SceneObject& page, const TemplateNode& states, const std::string& name) {
  const TemplateNode* state = name.empty() ? FirstState(states) : &StateNamed(states, name);
  if (state) ShowState(page, states, *state);
}

// ---- the demo

// Creates the template that surrounds the page. A sample names it as its "frame", with a state if needed: "demo/Home:garage".
Ref<SceneObject> MakeFrame(const TemplateNode& states) {
  const TemplateNode* frame = states.Find("frame");
  const std::vector<std::string> parts = Split(frame ? frame->FieldText() : "demo/Backdrop", ':');
  const std::string state = parts.size() > 1 ? parts[1] : "";
  const Ref<SceneObject> object = Templates::Make(parts[0], MakeInterface());
  ShowState(*object, ReadStates(parts[0]), state);
  return object;
}

Routine LogFaultyTexts(Ref<SceneObject> page) {
  co_await RealSeconds(1.5f);  // until all elements are in place
  for (const std::string& fault : FindCrowdedTexts(*page)) LogWarning(fault);
}

std::string PagesWithSamples() {
  std::string names;
  for (const std::string& file : ListAssets(sampleFolder, sampleEnding))
    names += "\n  " + file.substr(sampleFolder.size(), file.size() - sampleFolder.size() - sampleEnding.size());
  return names;
}

PictureAfter Begin(const std::string& choice) {
  const std::vector<std::string> parts = Split(choice, ':');
  const std::string& path = parts[0];
  if (!Templates::Exists(path))
    throw std::invalid_argument("unknown page \"" + path + "\"; these have samples:" + PagesWithSamples());
  std::string state;
  for (size_t i = 1; i < parts.size(); ++i)
    if (!SetLanguage(parts[i])) state = parts[i];

  const TemplateNode states = ReadStates(path);
  const Ref<SceneObject> page = Templates::Make(path, MakeFrame(states)->Child("Page"));
  ShowState(*page, states, state);
  for (auto& headline : page->All<DynamicHeadline>(Scope::Descendants)) headline->Animate({.force = true});
  page->Transform()->StartRoutine(LogFaultyTexts(page));
  return PictureAfter{2};
}

const Demo demo("page",
    "a template with sample data; page:popups/LeaderboardPopup:previous:de\n"
    "shows its state \"previous\" in German",
    &Begin);

}  // namespace

// Assembles templates, by resolving three members of their objects, which assets/templates/README.md explains:
//   "use"     inserts another template; the object can replace its values
//   "set"     changes descendants by their names, such as those of the used template
//   "repeat"  makes numbered copies of the object
#include <algorithm>
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/core/WorkerPool.h"
#include "engine/interface/Template.h"
#include "engine/interface/TemplateStore.h"
#include "engine/interface/TemplateText.h"

namespace engine {

namespace {

using SharedNode = std::shared_ptr<const TemplateNode>;
using Members = std::vector<std::pair<std::string_view, TemplateNode>>;

// Assembles a template and those that it uses. Faults are collected, so that all can be reported.
class TemplateAssembler {
 public:
  std::vector<std::string> errors;
  SharedNode Assemble(const std::string& templatePath);

 private:
  // objectPath, parentPath: path of an object within the template, for error messages
  void AddError(const TemplateNode& node, const std::string& objectPath, const std::string& message);
  void Expand(TemplateNode& object, const std::string& objectPath);
  void ExpandChildren(TemplateNode& object, const std::string& objectPath);
  void AddCopies(std::string_view name, TemplateNode& child, Members& to, const std::string& parentPath);
  void ApplySet(TemplateNode& object, const std::string& objectPath);

  std::vector<std::string> templatesInProgress;  // the outermost first
};

}  // namespace

// ---- one template

// Returns the template's text. If there is no such file, but a component class of that name, generates a template: see
// Templates::Draft. That creates a component, which only the main thread may do.
static std::string TextOrDraft(const std::string& path) {
  const std::string text = templateStore.TextOf(path);
  if (!text.empty()) return text;
  const std::string name = BaseName(path);
  const bool canDraft = MainThread::IsCurrent() && ComponentRegistration::Find(name);
  if (!canDraft) throw TemplateError(path + ".json: template not found");
  return Templates::Draft(name);
}

SharedNode TemplateAssembler::Assemble(const std::string& templatePath) {
  if (SharedNode existing = templateStore.FindAssembled(templatePath)) return existing;
  if (std::ranges::find(templatesInProgress, templatePath) != templatesInProgress.end())
    throw TemplateError(templatePath + ".json: the template contains itself");

  const int storeVersion = templateStore.Version();
  const size_t errorsBefore = errors.size();
  TemplateNode node = ReadNode(TextOrDraft(templatePath), templatePath + ".json");
  templatesInProgress.push_back(templatePath);
  Expand(node, "");
  templatesInProgress.pop_back();
  const SharedNode root = std::make_shared<const TemplateNode>(std::move(node));
  if (errors.size() == errorsBefore) templateStore.AddAssembled(templatePath, root, storeVersion);
  return root;
}

void TemplateAssembler::AddError(const TemplateNode& node, const std::string& objectPath, const std::string& message) {
  errors.push_back(node.Location() + ": " + (objectPath.empty() ? "" : objectPath + ": ") + message);
}

// ---- one object

static void EraseMember(TemplateNode& node, std::string_view key) {
  std::erase_if(node.members, [&](auto& member) { return member.first == key; });
}

// Erases "size@portrait" and "size@landscape" for "size".
static void EraseShapeValues(TemplateNode& node, std::string_view key) {
  std::erase_if(node.members, [&](auto& member) { return !ShapeIn(member.first).empty() && WithoutShape(member.first) == key; });
}

// Values in `over` replace those in `base`; components and children are merged recursively. A value for both shapes of the screen
// also replaces those for a single shape.
static void Merge(TemplateNode& base, const TemplateNode& over) {
  for (auto& [key, value] : over.members) {
    const bool countsForBothShapes = ShapeIn(key).empty();
    if (countsForBothShapes) EraseShapeValues(base, key);
  }
  for (auto& [key, value] : over.members) {
    if (key == "use") continue;  // resolved already
    TemplateNode* existing = base.Find(key);
    if (!existing) {
      base.members.emplace_back(key, value);
      continue;
    }
    // A "rect" is replaced as a whole, since a mixture of two placements would be meaningless.
    const bool canMerge = existing->kind == TemplateNode::Map && value.kind == TemplateNode::Map && key != "rect";
    if (canMerge) Merge(*existing, value);
    else *existing = value;
  }
}

// Resolves "use" and "set" of this object, and also "repeat" in its descendants. "set" comes last, since it can change objects that
// "use" has inserted.
void TemplateAssembler::Expand(TemplateNode& object, const std::string& objectPath) {
  if (object.kind != TemplateNode::Map) return AddError(object, objectPath, "expected an object: { … }");
  ExpandChildren(object, objectPath);
  if (const TemplateNode* use = object.Find("use")) {
    TemplateNode used;
    try {
      used = *Assemble(std::string(use->text));
    } catch (const TemplateError& e) {
      return AddError(*use, objectPath, e.what());
    }
    Merge(used, object);
    object = std::move(used);
  }
  ApplySet(object, objectPath);
}

// ---- "repeat"

void TemplateAssembler::ExpandChildren(TemplateNode& object, const std::string& objectPath) {
  TemplateNode* children = object.Find("children");
  if (!children) return;
  Members expanded;
  for (auto& [name, child] : children->members) {
    Expand(child, JoinPath(objectPath, name));
    if (child.Find("repeat")) AddCopies(name, child, expanded, objectPath);
    else expanded.emplace_back(name, child);
  }
  children->members = std::move(expanded);
}

// Adds as many copies of a child as its "repeat" says. They are named Row1, Row2 …
void TemplateAssembler::AddCopies(std::string_view name, TemplateNode& child, Members& to, const std::string& parentPath) {
  const TemplateNode& repeat = *child.Find("repeat");
  int count = 0;
  if (!ReadNumber(repeat.text, count) || count < 1)
    return AddError(repeat, parentPath, "\"repeat\" must be a number of at least 1");
  EraseMember(child, "repeat");
  for (int i = 1; i <= count; ++i) to.emplace_back(Intern(std::string(name) + std::to_string(i)), child);
}

// ---- "set"

// Returns the nearest descendant with that name or path; null if there is none, or if several are equally near.
static TemplateNode* FindDescendant(TemplateNode& object, std::string_view path) {
  const std::string_view first = path.substr(0, path.find('/'));
  std::vector<TemplateNode*> level{&object};
  std::vector<TemplateNode*> found;
  while (found.empty() && !level.empty()) {
    std::vector<TemplateNode*> next;
    for (TemplateNode* parent : level) {
      TemplateNode* children = parent->Find("children");
      if (!children) continue;
      for (auto& [name, child] : children->members) (name == first ? found : next).push_back(&child);
    }
    level = std::move(next);
  }
  if (found.size() != 1) return nullptr;
  return first.size() == path.size() ? found[0] : FindDescendant(*found[0], path.substr(first.size() + 1));
}

// Changes descendants by name. Example: "set": { "Title": { "active": false } } hides the nearest descendant named Title.
void TemplateAssembler::ApplySet(TemplateNode& object, const std::string& objectPath) {
  TemplateNode* set = object.Find("set");
  if (!set) return;
  TemplateNode changes = std::move(*set);
  EraseMember(object, "set");
  for (auto& [name, change] : changes.members) {
    TemplateNode* target = FindDescendant(object, name);
    if (!target) {
      AddError(change, objectPath, "\"set\" needs exactly one \"" + std::string(name) + "\" below this object");
      continue;
    }

    // A change can contain another "set". If it also inserts a template by "use", its "set" is about the objects of that template,
    // and Expand applies it. Otherwise, it is about objects below the target, and is applied once the change is merged into it.
    const std::string targetPath = JoinPath(objectPath, name);
    if (change.Find("use")) Expand(change, targetPath);
    else ExpandChildren(change, targetPath);
    Merge(*target, change);
    ApplySet(*target, targetPath);
  }
}

std::shared_ptr<const TemplateNode> AssembleTemplate(const std::string& path) {
  TemplateAssembler assembler;
  const SharedNode root = assembler.Assemble(path);
  ThrowErrors(assembler.errors);
  return root;
}

}  // namespace engine

// Assembles templates, by resolving three members of their objects, which assets/templates/README.md explains:
//   "use"     inserts another template, whose values the object can replace
//   "set"     changes descendants by their names, such as those of the used template
//   "repeat"  makes numbered copies of the object
#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include "engine/core/Assets.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "engine/core/WorkerPool.h"
#include "engine/interface/Template.h"
#include "engine/interface/TemplateText.h"

namespace engine {

namespace {

using SharedNode = std::shared_ptr<const TemplateNode>;
using Members = std::vector<std::pair<std::string_view, TemplateNode>>;

// The texts of templates, and a cache of those that were assembled without errors. All threads may use it.
class TemplateStore : StaticBase {
 public:
  std::string TextOf(const std::string& path) {  // "" if there is no such file
    {
      std::lock_guard lock(mutex);
      if (const auto found = replacedTexts.find(path); found != replacedTexts.end()) return found->second;
    }
    return AssetPath("templates/" + path + ".json").empty() ? "" : ReadAsset("templates/" + path + ".json");
  }
  void ReplaceText(const std::string& path, std::string text) {
    std::lock_guard lock(mutex);
    replacedTexts[path] = std::move(text);
    ForgetAssembled();
  }

  SharedNode FindAssembled(const std::string& path) {
    std::lock_guard lock(mutex);
    const auto found = assembled.find(path);
    return found == assembled.end() ? nullptr : found->second;
  }
  // versionAtStart: that of the texts when the assembly began. If a text was replaced meanwhile, the result is outdated.
  void AddAssembled(const std::string& path, const SharedNode& root, int versionAtStart) {
    std::lock_guard lock(mutex);
    if (versionAtStart == textVersion) assembled[path] = root;
  }
  int TextVersion() const { return textVersion; }

  void ResetValue() override {
    std::lock_guard lock(mutex);
    replacedTexts.clear();
    ForgetAssembled();
  }

 private:
  void ForgetAssembled() {
    assembled.clear();
    ++textVersion;
  }
  std::mutex mutex;
  std::map<std::string, std::string> replacedTexts;
  std::map<std::string, SharedNode> assembled;
  std::atomic<int> textVersion = 0;  // changes with each replaced text
};
TemplateStore templateStore;

class Assembler {
 public:
  std::vector<std::string> errors;

  // Reads and assembles a template.
  SharedNode Read(const std::string& path) {
    if (SharedNode existing = templateStore.FindAssembled(path)) return existing;
    if (std::ranges::find(templatesInProgress, path) != templatesInProgress.end())
      throw TemplateError(path + ".json: the template contains itself");
    const int version = templateStore.TextVersion();
    const size_t errorsBefore = errors.size();
    TemplateNode node = ReadNode(TextOrDraft(path), path + ".json");
    templatesInProgress.push_back(path);
    Expand(node, "");
    templatesInProgress.pop_back();
    const SharedNode root = std::make_shared<const TemplateNode>(std::move(node));
    if (errors.size() == errorsBefore) templateStore.AddAssembled(path, root, version);
    return root;
  }

 private:
  // Returns the template's text. If there is no such file, but a component class of that name, generates a template: see
  // Templates::Draft. That creates a component, which only the main thread may do.
  static std::string TextOrDraft(const std::string& path) {
    std::string text = templateStore.TextOf(path);
    if (!text.empty()) return text;
    const std::string name = path.substr(path.rfind('/') + 1);
    const bool canDraft = MainThread::IsCurrent() && ComponentRegistration::Find(name);
    if (!canDraft) throw TemplateError(path + ".json: template not found");
    return Templates::Draft(name);
  }

  // where: path of the object within the template
  void AddError(const TemplateNode& node, const std::string& where, const std::string& message) {
    errors.push_back(node.Location() + ": " + (where.empty() ? "" : where + ": ") + message);
  }

  // Resolves "use" and "set" of this object, and also "repeat" in its descendants. "set" comes last, since it can change objects
  // that "use" has inserted.
  void Expand(TemplateNode& node, const std::string& where) {
    if (node.kind != TemplateNode::Map) return AddError(node, where, "expected an object: { … }");
    ExpandChildren(node, where);
    if (TemplateNode* use = node.Find("use")) {
      TemplateNode used;
      try {
        used = *Read(std::string(use->text));
      } catch (const TemplateError& e) {
        return AddError(*use, where, e.what());
      }
      Merge(used, node);
      node = std::move(used);
    }
    ApplySet(node, where);
  }

  void ExpandChildren(TemplateNode& node, const std::string& where) {
    TemplateNode* children = node.Find("children");
    if (!children) return;
    Members expanded;
    for (auto& [name, child] : children->members) {
      Expand(child, JoinPath(where, name));
      if (child.Find("repeat")) AddCopies(name, child, expanded, where);
      else expanded.emplace_back(name, child);
    }
    children->members = std::move(expanded);
  }

  // Adds as many copies of a child as its "repeat" says. They are named Row1, Row2 …
  void AddCopies(std::string_view name, TemplateNode& child, Members& to, const std::string& where) {
    const TemplateNode& repeat = *child.Find("repeat");
    int count = 0;
    if (!ReadNumber(repeat.text, count) || count < 1) return AddError(repeat, where, "\"repeat\" must be a number of at least 1");
    std::erase_if(child.members, [](auto& m) { return m.first == "repeat"; });
    for (int i = 1; i <= count; ++i) to.emplace_back(Intern(std::string(name) + std::to_string(i)), child);
  }

  // Changes descendants by name. Example: "set": { "Title": { "active": false } } hides the nearest descendant named Title. Such a
  // change can contain another "set", for objects below Title.
  void ApplySet(TemplateNode& node, const std::string& where) {
    TemplateNode* set = node.Find("set");
    if (!set) return;
    TemplateNode changes = std::move(*set);
    std::erase_if(node.members, [](auto& m) { return m.first == "set"; });
    for (auto& [name, change] : changes.members) {
      const std::string targetPath = JoinPath(where, name);
      TemplateNode* target = FindDescendant(node, name);
      if (!target) {
        AddError(change, where, "\"set\" needs exactly one \"" + std::string(name) + "\" below this object");
        continue;
      }
      // A "set" within this change is about objects below the target, which are only complete after Merge: see ApplySet below. But
      // if the change inserts a template by "use", its "set" is about the objects of that template, and Expand applies it first.
      if (change.Find("use")) Expand(change, targetPath);
      else ExpandChildren(change, targetPath);
      Merge(*target, change);
      ApplySet(*target, targetPath);
    }
  }

  // Erases "size@portrait" and "size@landscape" for "size".
  static void EraseShapeValues(TemplateNode& node, std::string_view key) {
    std::erase_if(node.members, [&](auto& member) { return !ShapeIn(member.first).empty() && WithoutShape(member.first) == key; });
  }

  // Values in `over` replace those in `base`; components and children are merged recursively. A value for both shapes of the screen
  // also replaces those for a single shape.
  void Merge(TemplateNode& base, const TemplateNode& over) {
    for (auto& [key, value] : over.members) {
      const bool countsForBothShapes = ShapeIn(key).empty();
      if (countsForBothShapes) EraseShapeValues(base, key);
    }
    for (auto& [key, value] : over.members) {
      TemplateNode* existing = base.Find(key);
      if (key == "use") continue;  // resolved already
      if (!existing) base.members.emplace_back(key, value);
      // A "rect" is replaced as a whole, since a mixture of two placements would be meaningless.
      else if (existing->kind == TemplateNode::Map && value.kind == TemplateNode::Map && key != "rect") Merge(*existing, value);
      else *existing = value;
    }
  }

  // Returns the nearest descendant with that name or path; null if there is none, or if several are equally near.
  TemplateNode* FindDescendant(TemplateNode& node, std::string_view path) {
    const std::string_view first = path.substr(0, path.find('/'));
    std::vector<TemplateNode*> level{&node}, found;
    while (found.empty() && !level.empty()) {
      std::vector<TemplateNode*> next;
      for (TemplateNode* n : level) {
        TemplateNode* children = n->Find("children");
        if (!children) continue;
        for (auto& [name, child] : children->members) {
          if (name == first) found.push_back(&child);
          else next.push_back(&child);
        }
      }
      level = std::move(next);
    }
    if (found.size() != 1) return nullptr;
    return first.size() == path.size() ? found[0] : FindDescendant(*found[0], path.substr(first.size() + 1));
  }

  std::vector<std::string> templatesInProgress;  // the outermost first
};

}  // namespace

std::shared_ptr<const TemplateNode> ReadTemplate(const std::string& path, std::vector<std::string>& errors) {
  Assembler assembler;
  const SharedNode root = assembler.Read(path);
  errors = std::move(assembler.errors);
  return root;
}

// ---- all templates

std::vector<std::string> Templates::All() {
  std::vector<std::string> all;
  for (std::string name : ListAssets("templates", ".json")) {
    constexpr std::string_view folder = "templates/";
    constexpr std::string_view suffix = ".json";
    if (name.starts_with(folder)) name.erase(0, folder.size());
    all.push_back(name.substr(0, name.size() - suffix.size()));
  }
  return all;
}
bool Templates::Exists(const std::string& path) { return !templateStore.TextOf(path).empty(); }
void Templates::SetText(const std::string& path, std::string text) { templateStore.ReplaceText(path, std::move(text)); }
void Templates::Prepare() {
  for (const std::string& path : All()) {  // errors are reported when the template is needed
    try {
      Assembler().Read(path);
    } catch (const TemplateError&) {}
  }
}

}  // namespace engine

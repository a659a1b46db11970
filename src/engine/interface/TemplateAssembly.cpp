// Assembles templates as text: resolves "use", "set" and "repeat".
#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include "engine/core/Assets.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/core/WorkerPool.h"
#include "engine/interface/Template.h"
#include "engine/interface/TemplateText.h"

namespace engine {

static Static<std::map<std::string, std::string>> replacedTexts;  // template texts that SetText has replaced, by path

static std::string TextOf(const std::string& path) {  // "" if there is no such file
  auto found = replacedTexts.find(path);
  if (found != replacedTexts.end()) return found->second;
  return AssetPath("templates/" + path + ".json").empty() ? "" : ReadAsset("templates/" + path + ".json");
}

namespace {

using SharedNode = std::shared_ptr<const Node>;

// Cache of assembled templates without errors, for all threads.
class TemplateCache : StaticBase {
 public:
  SharedNode Find(const std::string& path) {
    std::lock_guard lock(mutex);
    const auto found = templates.find(path);
    return found == templates.end() ? nullptr : found->second;
  }
  void Add(const std::string& path, const SharedNode& root, int versionAtStart) {  // versionAtStart: when its assembly began
    std::lock_guard lock(mutex);
    if (versionAtStart == version) templates[path] = root;
  }
  void ResetValue() override {
    std::lock_guard lock(mutex);
    templates.clear();
    ++version;
  }
  int Version() const { return version; }

 private:
  std::mutex mutex;
  std::map<std::string, SharedNode> templates;
  std::atomic<int> version = 0;
};
TemplateCache templateCache;

class Assembler {
 public:
  std::vector<std::string> errors;

  // Reads and assembles a template. Without a file, a component of that name gets a draft; only the main thread can create
  // components.
  SharedNode Read(const std::string& path) {
    if (SharedNode existing = templateCache.Find(path)) return existing;
    if (std::find(open.begin(), open.end(), path) != open.end()) throw TemplateError(path + ".json: the template contains itself");
    const int version = templateCache.Version();
    const size_t errorsBefore = errors.size();
    std::string text = TextOf(path);
    if (text.empty()) {
      const std::string name = path.substr(path.rfind('/') + 1);
      const bool canDraft = MainThread::IsCurrent() && ComponentRegistration::Find(name);
      if (!canDraft) throw TemplateError(path + ".json: template not found");
      text = Templates::Draft(name);
    }
    Node node = ReadNode(std::move(text), path + ".json");
    open.push_back(path);
    Expand(node, "");
    open.pop_back();
    const SharedNode root = std::make_shared<const Node>(std::move(node));
    if (errors.size() == errorsBefore) templateCache.Add(path, root, version);
    return root;
  }

 private:
  void AddError(const Node& node, const std::string& path, const std::string& message) {
    errors.push_back(node.Location() + ": " + (path.empty() ? "" : path + ": ") + message);
  }

  // Replaces "use", "set" and "repeat" by their results.
  void Expand(Node& node, const std::string& where) {
    if (node.kind != Node::Map) return AddError(node, where, "expected an object: { … }");
    ExpandChildren(node, where);
    if (Node* use = node.Find("use")) {
      Node used;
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

  void ExpandChildren(Node& node, const std::string& where) {
    Node* children = node.Find("children");
    if (!children) return;
    std::vector<std::pair<std::string_view, Node>> expanded;
    for (auto& [name, child] : children->members) {
      Expand(child, JoinPath(where, name));
      const Node* repeat = child.Find("repeat");
      if (!repeat) {
        expanded.emplace_back(name, child);
        continue;
      }
      const int count = std::atoi(repeat->text.data());
      if (count < 1) AddError(*repeat, where, "\"repeat\" must be at least 1");
      std::erase_if(child.members, [](auto& m) { return m.first == "repeat"; });
      for (int i = 1; i <= count; ++i) expanded.emplace_back(Intern(std::string(name) + std::to_string(i)), child);
    }
    children->members = std::move(expanded);
  }

  // "set" changes descendants by name; a change can contain another "set".
  void ApplySet(Node& node, const std::string& where) {
    Node* set = node.Find("set");
    if (!set) return;
    Node changes = std::move(*set);
    std::erase_if(node.members, [](auto& m) { return m.first == "set"; });
    for (auto& [name, change] : changes.members) {
      const std::string targetPath = JoinPath(where, name);
      Node* target = FindDescendant(node, name);
      if (!target) {
        AddError(change, where, "\"set\" needs exactly one \"" + std::string(name) + "\" below this object");
        continue;
      }
      if (change.Find("use")) Expand(change, targetPath);
      else ExpandChildren(change, targetPath);
      Merge(*target, change);
      ApplySet(*target, targetPath);
    }
  }

  // Values in `over` replace those in `base`; components and children are merged recursively.
  void Merge(Node& base, const Node& over) {
    for (auto& [key, value] : over.members)
      if (ShapeIn(key).empty())  // counts for both shapes, so it replaces the values for a single one
        std::erase_if(base.members, [&, &key = key](auto& m) { return !ShapeIn(m.first).empty() && WithoutShape(m.first) == key; });
    for (auto& [key, value] : over.members) {
      Node* existing = base.Find(key);
      if (key == "use") continue;
      if (!existing) base.members.emplace_back(key, value);
      else if (existing->kind == Node::Map && value.kind == Node::Map && key != "rect") Merge(*existing, value);
      else *existing = value;
    }
  }

  // Returns the nearest descendant with that name or path; null if its level has several.
  Node* FindDescendant(Node& node, std::string_view path) {
    const std::string_view first = path.substr(0, path.find('/'));
    std::vector<Node*> level{&node}, found;
    while (found.empty() && !level.empty()) {
      std::vector<Node*> next;
      for (Node* n : level) {
        Node* children = n->Find("children");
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

  std::vector<std::string> open;  // templates that are being assembled, the outermost first
};

}  // namespace

std::shared_ptr<const Node> ReadTemplate(const std::string& path, std::vector<std::string>& errors) {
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
bool Templates::Exists(const std::string& path) { return !TextOf(path).empty(); }
void Templates::SetText(const std::string& path, std::string text) {
  replacedTexts[path] = std::move(text);
  templateCache.ResetValue();
}
void Templates::Prepare() {
  for (const std::string& path : All()) {  // errors are reported when the template is needed
    try {
      Assembler().Read(path);
    } catch (const TemplateError&) {}
  }
}

}  // namespace engine

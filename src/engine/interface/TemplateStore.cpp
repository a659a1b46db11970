#include "engine/interface/TemplateStore.h"
#include "engine/core/Assets.h"
#include "engine/interface/Template.h"

namespace engine {

TemplateStore templateStore;

static constexpr std::string_view templateFolder = "templates/";
static constexpr std::string_view templateSuffix = ".json";

// ---- texts

std::string TemplateStore::TextOf(const std::string& path) {
  const std::lock_guard lock(mutex);
  if (const auto replaced = replacedTexts.find(path); replaced != replacedTexts.end()) return replaced->second;
  const std::string file = std::string(templateFolder).append(path).append(templateSuffix);
  return AssetPath(file).empty() ? "" : ReadAsset(file);
}

void TemplateStore::ReplaceText(const std::string& path, std::string text) {
  const std::lock_guard lock(mutex);
  replacedTexts[path] = std::move(text);
  ClearCache();
}

int TemplateStore::Version() {
  const std::lock_guard lock(mutex);
  return version;
}

void TemplateStore::ResetValue() {
  const std::lock_guard lock(mutex);
  replacedTexts.clear();
  ClearCache();
}

// ---- assembled templates

std::shared_ptr<const TemplateNode> TemplateStore::FindAssembled(const std::string& path) {
  const std::lock_guard lock(mutex);
  const auto found = assembled.find(path);
  return found == assembled.end() ? nullptr : found->second;
}

void TemplateStore::AddAssembled(const std::string& path, std::shared_ptr<const TemplateNode> root, int versionAtStart) {
  const std::lock_guard lock(mutex);
  if (versionAtStart == version) assembled[path] = std::move(root);
}

// Call it while the mutex is locked.
void TemplateStore::ClearCache() {
  assembled.clear();
  ++version;
}

// ---- functions of Templates

bool Templates::Exists(const std::string& path) { return !templateStore.TextOf(path).empty(); }

void Templates::SetText(const std::string& path, std::string text) { templateStore.ReplaceText(path, std::move(text)); }

std::vector<std::string> Templates::All() {
  std::vector<std::string> paths;
  for (const std::string& file : ListAssets("templates", templateSuffix))
    paths.push_back(file.substr(templateFolder.size(), file.size() - templateFolder.size() - templateSuffix.size()));
  return paths;
}

void Templates::Prepare() {
  for (const std::string& path : All()) {
    try {
      AssembleTemplate(path);
    } catch (const TemplateError&) {}  // the errors are reported when the template is needed
  }
}

}  // namespace engine

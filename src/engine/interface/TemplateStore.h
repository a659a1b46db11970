#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include "engine/core/Static.h"
#include "engine/interface/TemplateText.h"

namespace engine {

// The texts of all templates, and a cache of those that were assembled without errors. All threads may use it.
class TemplateStore : StaticBase {
 public:
  std::string TextOf(const std::string& path);  // "" if there is no such template
  void ReplaceText(const std::string& path, std::string text);
  int Version();  // changes with each replaced text

  std::shared_ptr<const TemplateNode> FindAssembled(const std::string& path);  // null if it isn't in the cache
  // versionAtStart: version of the store when the assembly began. If a text was replaced meanwhile, the result isn't stored.
  void AddAssembled(const std::string& path, std::shared_ptr<const TemplateNode> root, int versionAtStart);

 private:
  void ResetValue() override;
  void ClearCache();

  std::mutex mutex;
  std::map<std::string, std::string> replacedTexts;
  std::map<std::string, std::shared_ptr<const TemplateNode>> assembled;
  int version = 0;
};
extern TemplateStore templateStore;

}  // namespace engine

// What the interface's frame needs of the game's assets: templates of screens and popups, shared timings.
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "engine/render/Material.h"
#include "toolkit/assets/Assets.h"

using engine::Templates;

bool Assets::HasTemplate(const std::string& path) {
  return Templates::Exists(path) || engine::ComponentName::Find(path.substr(path.rfind('/') + 1));
}

engine::Ref<engine::SceneObject> Assets::MakeTemplate(const std::string& path, engine::Ref<engine::SceneObject> parent) {
  if (path.empty()) return nullptr;
  try {
    return Templates::Make(path, parent);
  } catch (const std::exception& fault) {
    engine::LogError(fault.what());
    return nullptr;
  }
}

// A template is named after the class that it is for; a class that isn't there has none.
static std::string PathOf(const std::string& folder, const std::string& className) {
  const std::string path = folder + className;
  return Assets::HasTemplate(path) ? path : "";
}

std::vector<UIScreenAsset> Assets::screenTemplatePaths() {
  std::vector<UIScreenAsset> all;
  for (auto& [name, value] : engine::EnumNames<UIScreenType>::All())
    if (value >= 0 && value < int(UIScreenType::COUNT))
      all.push_back({UIScreenType(value), PathOf("screens/", std::string(name) + "Screen")});
  return all;
}

std::string Assets::GetScreenPath(UIScreenType type) {
  for (const UIScreenAsset& asset : screenTemplatePaths())
    if (asset.type == type) return asset.path;
  return "";
}

std::vector<UIPopupAsset> Assets::popupTemplatePaths() {
  std::vector<UIPopupAsset> all;
  for (auto& [name, value] : engine::EnumNames<UIPopupType>::All())
    if (value >= 0) all.push_back({UIPopupType(value), PathOf("popups/", PopupClass(UIPopupType(value)))});
  return all;
}

engine::Ref<engine::Material> Assets::glowMaterial() {
  static const engine::Owned<engine::Material> glow = engine::Material::Create("Interface/Glow");
  return glow.get();
}

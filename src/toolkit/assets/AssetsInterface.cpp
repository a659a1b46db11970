// The part of Assets that the interface framework needs: templates of screens and popups, and the glow material.
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "engine/render/Material.h"
#include "toolkit/assets/Assets.h"

using engine::Templates;

// Also returns true if there is only a class of that name: Templates::Draft then makes a simple template for it.
bool Assets::HasTemplate(const std::string& path) {
  return Templates::Exists(path) || engine::ComponentRegistration::Find(path.substr(path.rfind('/') + 1));
}

engine::Ref<engine::SceneObject> Assets::MakeTemplate(const std::string& path, engine::Ref<engine::SceneObject> parent) {
  if (path.empty()) return nullptr;
  try {
    return Templates::Make(path, parent);
  } catch (const std::exception& error) {
    engine::LogError(error.what());
    return nullptr;
  }
}

// Returns the path of a class's template, which has the class's name; "" if there is none.
static std::string TemplatePath(const std::string& folder, const std::string& className) {
  const std::string path = folder + className;
  return Assets::HasTemplate(path) ? path : "";
}

std::string Assets::GetScreenPath(UIScreenType type) {
  if (type <= UIScreenType::None || type >= UIScreenType::COUNT) return "";
  return TemplatePath("screens/", std::string(engine::EnumNames<UIScreenType>::Of(type)) + "Screen");
}

std::vector<UIScreenAsset> Assets::screenTemplatePaths() {
  std::vector<UIScreenAsset> all;
  for (int i = 0; i < int(UIScreenType::COUNT); ++i) {
    const auto type = UIScreenType(i);
    all.push_back({type, GetScreenPath(type)});
  }
  return all;
}

std::vector<UIPopupAsset> Assets::popupTemplatePaths() {
  std::vector<UIPopupAsset> all;
  for (auto& [name, value] : engine::EnumNames<UIPopupType>::All()) {
    const auto type = UIPopupType(value);
    if (type != UIPopupType::None) all.push_back({type, TemplatePath("popups/", PopupClass(type))});
  }
  return all;
}

engine::Ref<engine::Material> Assets::glowMaterial() {
  static const engine::Owned<engine::Material> glow = engine::Material::Create("Interface/Glow");
  return glow.get();
}

#pragma once
#include <vector>
#include "boot/ResourceDirectory.h"
#include "data/DCopy.h"
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"
#include "ui/framework/AnimationDefinition.h"
#include "ui/framework/UIPopupType.h"
#include "ui/framework/UIScreenType.h"

namespace engine { class Material; class RawImage; class Texture; }

// Loads what is packaged with the game, by folder and name. Sprites are known by their names. A texture is counted:
// whoever got one gives it back. What isn't there is shown as a fallback.
class Assets {
 public:
  using Texture = engine::Ref<engine::Texture>;

  static constexpr ResourceDirectory garageSpriteAtlas{"Garage/"};
  static inline const std::string iconMissingSprite = "icon/missing", carMissingSprite = "icon/car", carPartMissingSprite = "icon/wheel";

  static std::string GetSprite(const ResourceDirectory& atlas, const std::string& name) { return atlas + name; }
  static std::string LoadSprite(const ResourceDirectory& folder, const std::string& name, const std::string& fallback) {
    return name.empty() ? fallback : folder + name;
  }

  static Texture LoadTexture(const ResourceDirectory&, const std::string&) { return engine::NotBuilt("Assets::LoadTexture"); }
  static void LoadTextureAsync(const ResourceDirectory&, const std::string&, engine::Ref<engine::RawImage>) {
    engine::NotBuilt("Assets::LoadTextureAsync");
  }
  static Texture LoadInBuiltAvatar(int) { return engine::NotBuilt("Assets::LoadInBuiltAvatar"); }
  static Texture avatarMissingTexture() { return engine::NotBuilt("Assets::avatarMissingTexture"); }     // in the place of a player's picture
  static void UnloadResourcesTexture(Texture) { engine::NotBuilt("Assets::UnloadResourcesTexture"); }    // gives it back
  static engine::Ref<engine::Material> LoadMaterial(const std::string&) { return engine::NotBuilt("Assets::LoadMaterial"); }

  static void AddFallbackFontIfNecessary(DCopy::eLanguage) { engine::NotBuilt("Assets::AddFallbackFontIfNecessary"); }

  // ---- what the interface is made from. A template's path ends with the name of its class.
  static std::vector<UIScreenAsset> screenTemplatePaths();             // one for each screen; without a path if its class isn't there
  static std::vector<UIPopupAsset> popupTemplatePaths();
  static std::string GetScreenPath(UIScreenType type);                 // "" when there is none
  static bool HasTemplate(const std::string& path);
  // None, with a line in the log, when it can't be made.
  static engine::Ref<engine::SceneObject> MakeTemplate(const std::string& path, engine::Ref<engine::SceneObject> parent);
  template <class T> static engine::Ref<T> LoadAndInstantiate(const std::string& path, engine::Ref<engine::SceneObject> parent = nullptr) {
    engine::Ref<engine::SceneObject> made = MakeTemplate(path, parent);
    return made ? made->Get<T>() : nullptr;
  }

  static const AnimationDefinition& popupOpenAnimation() { return AnimationDefinition::Get("popupOpen"); }
  static const AnimationDefinition& popupCloseAnimation() { return AnimationDefinition::Get("popupClose"); }
  static const AnimationDefinition& popupBgFadeAnimation() { return AnimationDefinition::Get("popupBgFade"); }
  static const AnimationDefinition& buttonDownAnimation() { return AnimationDefinition::Get("buttonDown"); }
  static const AnimationDefinition& buttonUpAnimation() { return AnimationDefinition::Get("buttonUp"); }
  static engine::Ref<engine::Material> glowMaterial(); // light over a picture's own shape, as strong as its "_Glow"
};

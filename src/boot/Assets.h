#pragma once
#include <vector>
#include "boot/ResourceDirectory.h"
#include "data/DCopy.h"
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"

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
  static engine::Ref<engine::Material> LoadMaterial(const std::string&) { return engine::NotBuilt("Assets::LoadMaterial"); }

  static void AddFallbackFontIfNecessary(DCopy::eLanguage) { engine::NotBuilt("Assets::AddFallbackFontIfNecessary"); }
};

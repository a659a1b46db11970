#include "game/data/dialogue/DStoryCharacter.h"
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "engine/interface/Graphics.h"
#include "toolkit/assets/Assets.h"

// The image of the calm face is called "Char_Wrenna". All others name mood and moment: "Char_Wrenna_Glad_Talks".
static engine::Ref<engine::Texture> LoadCharacter(
    const std::string& id, DStoryCharacter::eMood mood, std::string_view moment = "") {
  const bool isDefaultImage = mood == DStoryCharacter::eMood::Calm && moment.empty();
  std::string name = id;
  if (!isDefaultImage) name.append("_").append(engine::EnumNames<DStoryCharacter::eMood>::Of(mood)).append(moment);
  return Assets::LoadTexture(ResourceDirectory::uiCharacterImages, name);
}

engine::Ref<engine::Texture> DStoryCharacter::GetCharacterImage(eMood mood, std::string_view moment) const {
  return LoadCharacter(id, mood, moment);
}
void DStoryCharacter::GetCharacterImageAsync(engine::Ref<engine::RawImage> image) const {
  Assets::LoadTextureAsync(ResourceDirectory::uiCharacterImages, id, image);
}
void DStoryCharacter::LoadCharacterToRawImage(engine::Ref<engine::RawImage> image, const std::string& characterId, eMood mood) {
  if (!image) return;
  image->object->SetActive(!characterId.empty());
  if (characterId.empty()) return;
  image->SetTexture(LoadCharacter(characterId, mood));
  image->SetColor({1, 1, 1, 1});
}

engine::Ref<engine::Texture> DStoryCharacter::GetBackgroundImage(const std::string& background) {
  return Assets::LoadTexture(ResourceDirectory::uiBackgrounds, background);
}
void DStoryCharacter::GetBackgroundImageAsync(const std::string& background, engine::Ref<engine::RawImage> image) {
  Assets::LoadTextureAsync(ResourceDirectory::uiBackgrounds, background, image);
}

engine::Vector2 DStoryCharacter::GetCharacterImageOffset(const std::string& context) const {
  const std::string file = ResourceDirectory::uiCharacterImageMetaData + (id + "_" + context + ".json");
  if (context.empty() || engine::AssetPath(file).empty()) return {0, 0};
  const engine::Value offset = engine::ReadJson(engine::ReadAsset(file))["offset"];
  return {offset[0].AsFloat(), offset[1].AsFloat()};
}

#include "game/data/dialogue/DStoryCharacter.h"
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "engine/interface/Graphics.h"
#include "toolkit/assets/Assets.h"

using engine::Ref;

// ---- the character

// Returns "Char_Wrenna" for the calm face at rest. The names of all other images contain the mood, and what the face does:
// "Char_Wrenna_Glad", "Char_Wrenna_Calm_Talks".
static std::string NameOfImage(const std::string& characterId, DStoryCharacter::eMood mood, DStoryCharacter::eMoment moment) {
  using enum DStoryCharacter::eMood;
  using enum DStoryCharacter::eMoment;
  if (mood == Calm && moment == Rests) return characterId;
  std::string name = characterId;
  name.append("_").append(engine::EnumNames<DStoryCharacter::eMood>::Of(mood));
  if (moment != Rests) name.append("_").append(engine::EnumNames<DStoryCharacter::eMoment>::Of(moment));
  return name;
}

Ref<engine::Texture> DStoryCharacter::GetCharacterImage(eMood mood, eMoment moment) const {
  return Assets::LoadTexture(ResourceDirectory::uiCharacterImages, NameOfImage(id, mood, moment));
}

void DStoryCharacter::GetCharacterImageAsync(Ref<engine::RawImage> image) const {
  Assets::LoadTextureAsync(ResourceDirectory::uiCharacterImages, id, image);
}

void DStoryCharacter::LoadCharacterToRawImage(Ref<engine::RawImage> image, const std::string& characterId, eMood mood) {
  if (!image) return;
  image->object->SetActive(!characterId.empty());
  if (characterId.empty()) return;
  image->SetTexture(Assets::LoadTexture(ResourceDirectory::uiCharacterImages, NameOfImage(characterId, mood, eMoment::Rests)));
  image->SetColor({1, 1, 1, 1});
}

engine::Vector2 DStoryCharacter::GetCharacterImageOffset(const std::string& context) const {
  const std::string file = ResourceDirectory::uiCharacterImageMetaData + (id + "_" + context + ".json");
  if (context.empty() || engine::AssetPath(file).empty()) return {0, 0};
  const engine::Value offset = engine::ReadJson(engine::ReadAsset(file))["offset"];
  return {offset[0].AsFloat(), offset[1].AsFloat()};
}

// ---- the background

Ref<engine::Texture> DStoryCharacter::GetBackgroundImage(const std::string& background) {
  return Assets::LoadTexture(ResourceDirectory::uiBackgrounds, background);
}

void DStoryCharacter::GetBackgroundImageAsync(const std::string& background, Ref<engine::RawImage> image) {
  Assets::LoadTextureAsync(ResourceDirectory::uiBackgrounds, background, image);
}

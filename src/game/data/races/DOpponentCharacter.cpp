/*
 * Loads an opponent's pictures by the names in its row, each from a resource directory of its own.
 * The avatar can also be loaded asynchronously, into an image that the caller supplies.
 */
#include "game/data/races/DOpponentCharacter.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/ResourceDirectory.h"

engine::Ref<engine::Texture> DOpponentCharacter::GetAvatar() const {
  return Assets::LoadTexture(ResourceDirectory::uiOpponentAvatars, avatarImage);
}

engine::Ref<engine::Texture> DOpponentCharacter::GetTakedownIcon() const {
  return Assets::LoadTexture(ResourceDirectory::uiTakedownTargetIcons, takedownHUDIcon);
}

void DOpponentCharacter::AvatarAsyncAsync(engine::Ref<engine::RawImage> image) const {
  Assets::LoadTextureAsync(ResourceDirectory::uiOpponentAvatars, avatarImage, image);
}

/*
 * Loads a pack's icon, directly or into an image; the row's id is the picture's name.
 */
#include "game/data/store/DCashPack.h"
#include "toolkit/assets/Assets.h"

engine::Ref<engine::Texture> DCashPack::GetIcon() const { return Assets::LoadTexture(ResourceDirectory::uiIAPIcons, id); }

// ---- not called by the game yet

void DCashPack::GetIconAsync(engine::Ref<engine::RawImage> image) const {
  Assets::LoadTextureAsync(ResourceDirectory::uiIAPIcons, id, image);
}

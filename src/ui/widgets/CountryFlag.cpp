#include "ui/widgets/CountryFlag.h"
#include "boot/Assets.h"
#include "engine/core/Text.h"

std::string CountryFlag(const std::string& code, const std::string& otherwise) {
  return Assets::GetSprite(Assets::garageSpriteAtlas, "flag_" + (code.empty() ? "??" : engine::ToLower(code)), otherwise);
}

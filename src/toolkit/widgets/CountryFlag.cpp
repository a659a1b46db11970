/*
 * Turns a country code into a sprite name, so that DE looks up flag_de.
 */
#include "toolkit/widgets/CountryFlag.h"
#include "engine/core/Text.h"
#include "toolkit/assets/Assets.h"

std::string CountryFlag(const std::string& code, const std::string& fallback) {
  return Assets::GetSprite(Assets::garageSpriteAtlas, "flag_" + (code.empty() ? "??" : engine::ToLower(code)), fallback);
}

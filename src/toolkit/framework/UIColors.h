#pragma once
#include "engine/core/Color.h"

// Colours that code sets. Templates use the names in engine/interface/Colors.h.
namespace UIColors {

inline constexpr engine::Color Font_White = engine::Color::Hex(0xFFFFFF);
inline constexpr engine::Color Font_Black = engine::Color::Hex(0x0B0905);
inline constexpr engine::Color Font_Grey = engine::Color::Hex(0x989799);
inline constexpr engine::Color Font_LightGrey = engine::Color::Hex(0x798287);  // bluish, and darker than Font_Grey
inline constexpr engine::Color Font_Green = engine::Color::Hex(0x5AF800);
inline constexpr engine::Color Font_Red = engine::Color::Hex(0xF40446);
inline constexpr engine::Color UI_Selected = engine::Color::Hex(0x60C360);
inline constexpr engine::Color HUD_Yellow = engine::Color::Hex(0xFFDA00);
inline constexpr engine::Color HUD_Orange = engine::Color::Hex(0xFAB700);

// Rarities of cards, from common to legendary. The first three have older names.
inline constexpr engine::Color Stock = engine::Color::Hex(0x97A3AC);        // common
inline constexpr engine::Color Performance = engine::Color::Hex(0x46A3F4);  // uncommon
inline constexpr engine::Color Custom = engine::Color::Hex(0xFB6E07);       // rare
inline constexpr engine::Color Epic = engine::Color::Hex(0xB950FF);
inline constexpr engine::Color Legendary = engine::Color::Hex(0xE8CF44);

inline constexpr engine::Color News_Purple = engine::Color::Hex(0x9648CA);
inline constexpr engine::Color News_Blue = engine::Color::Hex(0x2BACFF);
inline constexpr engine::Color News_Yellow = engine::Color::Hex(0xFFFF4A);
inline constexpr engine::Color News_Orange = engine::Color::Hex(0xFD8025);
inline constexpr engine::Color News_Red = engine::Color::Hex(0xFF114A);
inline constexpr engine::Color News_Green = engine::Color::Hex(0x25FFAD);

// For labels, from the top of each character to its bottom: label->SetColor(HUDGradient.top); label->SetLower(HUDGradient.bottom);
inline constexpr struct { engine::Color top, bottom; } HUDGradient{HUD_Yellow, HUD_Orange};

}  // namespace UIColors

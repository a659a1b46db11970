#pragma once
#include "engine/core/Color.h"

// The game's palette.
namespace UIColors {

inline constexpr engine::Color Font_White = engine::Color::Hex(0xFFFFFF), Font_Black = engine::Color::Hex(0x0B0905),
                               Font_Grey = engine::Color::Hex(0x989799), Font_LightGrey = engine::Color::Hex(0x798287),
                               Font_Green = engine::Color::Hex(0x5AF800), Font_Red = engine::Color::Hex(0xF40446),
                               UI_Selected = engine::Color::Hex(0x60C360), HUD_Yellow = engine::Color::Hex(0xFFDA00),
                               HUD_Orange = engine::Color::Hex(0xFAB700), Stock = engine::Color::Hex(0x97A3AC),
                               Performance = engine::Color::Hex(0x46A3F4), Custom = engine::Color::Hex(0xFB6E07),
                               Epic = engine::Color::Hex(0xB950FF), Legendary = engine::Color::Hex(0xE8CF44),
                               News_Purple = engine::Color::Hex(0x9648CA), News_Blue = engine::Color::Hex(0x2BACFF),
                               News_Yellow = engine::Color::Hex(0xFFFF4A), News_Orange = engine::Color::Hex(0xFD8025),
                               News_Red = engine::Color::Hex(0xFF114A), News_Green = engine::Color::Hex(0x25FFAD);

// Gradient of each character from top to bottom: label->SetColor(HUDGradient.top), label->SetLower(HUDGradient.bottom)
inline constexpr struct { engine::Color top, bottom; } HUDGradient{HUD_Yellow, HUD_Orange};

}  // namespace UIColors

#pragma once
#include "engine/core/Colour.h"

// The game's palette.
namespace UIColors {

inline constexpr engine::Colour Font_White = engine::Colour::Hex(0xFFFFFF), Font_Black = engine::Colour::Hex(0x0B0905),
                                Font_Grey = engine::Colour::Hex(0x989799), Font_LightGrey = engine::Colour::Hex(0x798287),
                                Font_Green = engine::Colour::Hex(0x5AF800), Font_Red = engine::Colour::Hex(0xF40446),
                                UI_Selected = engine::Colour::Hex(0x60C360), HUD_Yellow = engine::Colour::Hex(0xFFDA00),
                                HUD_Orange = engine::Colour::Hex(0xFAB700), Stock = engine::Colour::Hex(0x97A3AC),
                                Performance = engine::Colour::Hex(0x46A3F4), Custom = engine::Colour::Hex(0xFB6E07),
                                Epic = engine::Colour::Hex(0xB950FF), Legendary = engine::Colour::Hex(0xE8CF44),
                                News_Purple = engine::Colour::Hex(0x9648CA), News_Blue = engine::Colour::Hex(0x2BACFF),
                                News_Yellow = engine::Colour::Hex(0xFFFF4A), News_Orange = engine::Colour::Hex(0xFD8025),
                                News_Red = engine::Colour::Hex(0xFF114A), News_Green = engine::Colour::Hex(0x25FFAD);

// Gradient of each character from top to bottom: label->SetColor(HUDGradient.top), label->SetLower(HUDGradient.bottom)
inline constexpr struct { engine::Colour top, bottom; } HUDGradient{HUD_Yellow, HUD_Orange};

}  // namespace UIColors

#pragma once
#include <initializer_list>
#include "content/pictures/People.h"

// The clothes of the characters, and the brushes for clothes, hair and hats.
namespace content::people {

engine::Path TorsoPath(const Person& person);
// Shades the clothes: darker on the right, between arms and chest, and below the head.
void ShadeTorso(engine::Drawing& d, const Person& person);

void PaintShirt(engine::Drawing& d, engine::Color color);
void PaintLapels(engine::Drawing& d, engine::Color color);

void PaintJacket(engine::Drawing& d, const Person& person);
void PaintHoodie(engine::Drawing& d, const Person& person);
void PaintHighCollar(engine::Drawing& d, const Person& person);
void PaintVest(engine::Drawing& d, const Person& person);
void PaintRaceSuit(engine::Drawing& d, const Person& person);
void PaintTankTop(engine::Drawing& d, const Person& person);

// ---- brushes

using Corners = std::initializer_list<engine::Vector2>;
void FillPolygon(engine::Drawing& d, Corners corners, const engine::Paint& paint);
void DrawLine(engine::Drawing& d, Corners corners, float thickness, engine::Color color);
inline engine::Color Hex(uint32_t hex) { return engine::Color::Hex(hex); }
engine::Paint LitPaint(engine::Color color);    // lit from the left, for heads
engine::Paint ClothPaint(engine::Color color);  // darker at the bottom of the picture

}  // namespace content::people

#pragma once
#include <initializer_list>
#include "content/pictures/People.h"

// The clothes of the characters, and the brushes for clothes, hair and hats. Positions are in the units of Person.
namespace content::people {

// ---- the body

engine::Path TorsoPath(const Person& person);
// Shades the painted clothes: darker on the right, between arms and chest, and below the head.
void ShadeTorso(engine::Drawing& d, const Person& person);

// ---- clothes for Person::paintClothes, in the person's colours

void PaintJacket(engine::Drawing& d, const Person& person);
void PaintHoodie(engine::Drawing& d, const Person& person);
void PaintHighCollar(engine::Drawing& d, const Person& person);
void PaintVest(engine::Drawing& d, const Person& person);
void PaintRaceSuit(engine::Drawing& d, const Person& person);
void PaintTankTop(engine::Drawing& d, const Person& person);

// ---- parts of clothes, in any colour

void PaintShirt(engine::Drawing& d, engine::Color color);
void PaintLapels(engine::Drawing& d, engine::Color color);

// ---- brushes

using Corners = std::initializer_list<engine::Vector2>;
void FillPolygon(engine::Drawing& d, Corners corners, const engine::Paint& paint);
void DrawLine(engine::Drawing& d, Corners corners, float thickness, engine::Color color);
constexpr engine::Color Hex(uint32_t rgb) { return engine::Color::Hex(rgb); }
engine::Paint LitPaint(engine::Color color);    // lit from the left, for heads
engine::Paint ClothPaint(engine::Color color);  // darker at the bottom of the picture

}  // namespace content::people

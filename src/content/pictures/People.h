#pragma once
#include <initializer_list>
#include <string_view>
#include "content/pictures/Faces.h"
#include "engine/interface/Drawing.h"

// The characters of the story: busts of a few clear planes, lit from the left, each with a silhouette of its own.
namespace content::people {

// The build of a character. Lengths in units of a picture of 400 by 500; the middle of the face is at 200, 200.
struct Person {
  std::string_view name;
  uint32_t skin;
  uint32_t hair;
  uint32_t cloth;
  uint32_t trim;         // second colour of the clothes
  faces::Features face;  // its skin and hair are ignored; the two colours above are used instead
  float halfShoulderWidth;
  float shoulderDrop = 0;  // how much lower the shoulders are than usual
  float browDrop = 0;      // how far the brows are lowered in a neutral mood
  float mouthLift = 0;     // how far the corners of the mouth are raised in a neutral mood

  void (*paintBehind)(engine::Drawing&, const Person&) = nullptr;  // hair, hood or collar behind the head, if any
  void (*paintClothes)(engine::Drawing&, const Person&);
  void (*paintFront)(engine::Drawing&, const Person&);  // hair, hats and glasses in front of the face
};

// Returns the character with that name, or null.
const Person* FindPerson(std::string_view name);

// ---- clothes

engine::Path TorsoPath(const Person& person);
// Shades the clothes: darker on the right, between arms and chest, and below the head.
void ShadeTorso(engine::Drawing& d, const Person& person);

void PaintShirt(engine::Drawing& d, uint32_t color);
void PaintLapels(engine::Drawing& d, uint32_t color);

void PaintJacket(engine::Drawing& d, const Person& person);
void PaintHoodie(engine::Drawing& d, const Person& person);
void PaintHighCollar(engine::Drawing& d, const Person& person);
void PaintVest(engine::Drawing& d, const Person& person);
void PaintRaceSuit(engine::Drawing& d, const Person& person);
void PaintTankTop(engine::Drawing& d, const Person& person);

// ---- brushes, only for Clothes.cpp, Characters.cpp and People.cpp

using Corners = std::initializer_list<engine::Vector2>;
void FillPolygon(engine::Drawing& d, Corners corners, const engine::Paint& paint);
void DrawLine(engine::Drawing& d, Corners corners, float thickness, engine::Color color);
inline engine::Color Hex(uint32_t hex) { return engine::Color::Hex(hex); }
engine::Paint LitPaint(uint32_t hex);    // lit from the left, for heads
engine::Paint ClothPaint(uint32_t hex);  // darker at the bottom of the picture

}  // namespace content::people

// The clothes of the characters of the story, in units of a picture of 400 by 500, see People.h.
#include "content/pictures/Clothes.h"

using namespace engine;

namespace content::people {

// ---- brushes, which Characters.cpp uses as well

void FillPolygon(Drawing& d, Corners corners, const Paint& paint) { d.Fill(Path::Polygon(corners), paint); }
void DrawLine(Drawing& d, Corners corners, float thickness, Color color) { d.Stroke(Path::Polygon(corners), thickness, color); }
Paint LitPaint(Color color) { return Paint::Across(color.Lighter(.16f), color.Darker(.3f), 110, 300); }
Paint ClothPaint(Color color) { return Paint::Down(color.Lighter(.06f), color.Darker(.3f), 320, 500); }

// ---- the body

namespace {
struct Torso {
  float left, right;  // x of the arms' outer sides
  float shoulderY;
  float neckY;  // where the neck meets the shoulders
  explicit Torso(const Person& person)
      : left(200 - person.halfShoulderWidth),
        right(200 + person.halfShoulderWidth),
        shoulderY(352 + person.shoulderDrop),
        neckY(332 + person.shoulderDrop / 2) {}
};
// x of the neck's sides, below the chin and at neckY
constexpr float neckLeft = 158, neckRight = 242;
constexpr float neckBaseLeft = 134, neckBaseRight = 266;
}  // namespace

Path TorsoPath(const Person& person) {
  const auto [left, right, shoulderY, neckY] = Torso(person);
  constexpr float neckTopY = 312;  // behind the chin
  return Path::Polygon({
      {left - 2, 500},
      {left, shoulderY + 76},
      {left + 14, shoulderY + 28},
      {left + 46, shoulderY},
      {neckBaseLeft, neckY},
      {neckLeft, neckTopY},
      {neckRight, neckTopY},
      {neckBaseRight, neckY},
      {right - 46, shoulderY},
      {right - 14, shoulderY + 28},
      {right, shoulderY + 76},
      {right + 2, 500},
  });
}

void ShadeTorso(Drawing& d, const Person& person) {
  const auto [left, right, shoulderY, neckY] = Torso(person);
  const float armpitY = shoulderY + 66;
  const Corners leftShoulder = {{neckLeft, 306}, {neckBaseLeft, neckY}, {left + 46, shoulderY}, {left + 14, shoulderY + 28},
      {left, shoulderY + 76}, {left + 40, shoulderY + 32}, {128, shoulderY + 6}, {152, 340}};
  const Corners besideLeftArm = {{left + 60, armpitY}, {left + 74, 500}, {left + 54, 500}};
  const Corners leftFold = {{left + 60, armpitY}, {left + 112, armpitY - 26}, {left + 74, armpitY + 18}};
  const Corners rightChest = {
      {258, 320}, {right - 46, shoulderY}, {right - 62, armpitY}, {right - 74, 500}, {226, 500}, {246, 396}};
  const Corners rightArm = {
      {right - 46, shoulderY}, {right - 14, shoulderY + 28}, {right + 2, 500}, {right - 74, 500}, {right - 60, armpitY}};
  const Corners rightFold = {{right - 60, armpitY}, {right - 108, armpitY - 22}, {right - 70, armpitY + 22}};

  const Color shade = Hex(0x0A0E1A), light = Hex(0xFFF3DC);
  const auto fill = [&](Corners corners, Color color) { FillPolygon(d, corners, color); };
  d.Clip(TorsoPath(person));
  fill(leftShoulder, light.TimesAlpha(.2f));
  fill(besideLeftArm, shade.TimesAlpha(.5f));
  fill(leftFold, shade.TimesAlpha(.2f));
  fill(rightChest, shade.TimesAlpha(.2f));
  fill(rightArm, shade.TimesAlpha(.42f));
  fill(rightFold, shade.TimesAlpha(.3f));
  d.Clip({});
  faces::PaintShadow(d, TorsoPath(person));
}

// ---- clothes

void PaintShirt(Drawing& d, Color color) {
  const Corners front = {{156, 314}, {244, 314}, {226, 400}, {200, 500}, {174, 400}};  // between the lapels
  FillPolygon(d, front, LitPaint(color));
}

void PaintLapels(Drawing& d, Color color) {
  const Corners left = {{158, 308}, {128, 340}, {148, 378}, {134, 388}, {192, 500}, {176, 400}};
  const Corners right = {{242, 308}, {272, 340}, {252, 378}, {266, 388}, {208, 500}, {224, 400}};
  FillPolygon(d, left, color.Lighter(.12f));
  FillPolygon(d, right, color.Darker(.2f));
}

void PaintJacket(Drawing& d, const Person& person) {
  PaintShirt(d, person.trim);
  PaintLapels(d, person.cloth);
}

void PaintHoodie(Drawing& d, const Person& person) {
  const Corners hood = {{124, 336}, {156, 306}, {200, 372}, {244, 306}, {276, 336}, {200, 420}};
  FillPolygon(d, hood, person.cloth.Darker(.25f));
  for (float x : {184.f, 216.f}) {
    const Corners cord = {{x, 404}, {x - 2, 462}};
    DrawLine(d, cord, 5, person.trim);
  }
}

void PaintHighCollar(Drawing& d, const Person& person) {
  const Corners collar = {{142, 284}, {200, 322}, {258, 284}, {268, 344}, {200, 384}, {132, 344}};
  const Corners zip = {{200, 340}, {200, 500}};
  FillPolygon(d, collar, LitPaint(person.cloth));
  DrawLine(d, zip, 4, person.trim);
}

void PaintVest(Drawing& d, const Person& person) {
  const Corners vest = {{112, 358}, {160, 328}, {240, 328}, {288, 358}, {292, 500}, {108, 500}};
  FillPolygon(d, vest, ClothPaint(person.trim));
  for (float x : {134.f, 238.f}) {
    const Corners strap = {{x, 336}, {x + 26, 328}, {x + 28, 500}, {x + 2, 500}};
    const Corners pocket = {{x - 8, 440}, {x + 36, 440}, {x + 36, 488}, {x - 8, 488}};
    FillPolygon(d, strap, person.trim.Darker(.3f));
    FillPolygon(d, pocket, person.trim.Lighter(.12f));
  }
}

void PaintRaceSuit(Drawing& d, const Person& person) {
  const Corners collar = {{148, 304}, {252, 304}, {258, 346}, {142, 346}};
  const Corners zip = {{200, 346}, {200, 500}};
  FillPolygon(d, collar, person.trim);
  for (float x : {84.f, 292.f}) {
    const Corners stripe = {{x, 362}, {x + 24, 348}, {x + 24, 500}, {x, 500}};
    FillPolygon(d, stripe, person.trim);
  }
  DrawLine(d, zip, 5, person.trim.Darker(.4f));
}

void PaintTankTop(Drawing& d, const Person& person) {
  d.Fill(TorsoPath(person), ClothPaint(person.face.skin));
  const Corners top = {{122, 500}, {126, 412}, {134, 338}, {154, 328}, {168, 372}, {200, 392}, {232, 372}, {246, 328}, {266, 338},
      {274, 412}, {278, 500}};
  FillPolygon(d, top, ClothPaint(person.cloth));
  for (float y : {424.f, 444.f, 464.f}) {
    const Corners stripeOfTattoo = {{20, y}, {50, y + 10}, {82, y}, {82, y + 9}, {50, y + 20}, {20, y + 9}};  // on the left arm
    FillPolygon(d, stripeOfTattoo, person.cloth.TimesAlpha(.75f));
  }
}

}  // namespace content::people

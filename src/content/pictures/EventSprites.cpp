// Sprites of live events: "event/cloth", "event/border:5AF800".
#include "engine/core/Random.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::eventsprites {
namespace {

// ---- a cloth that hides the car of a community event

// Returns the outline of a cloth over a car. Its lower edge has waves.
Path ClothShape() {
  constexpr float right = 510, bottom = 276;  // where the lower edge begins
  constexpr int waves = 12;
  constexpr float waveWidth = 42.2f, halfWave = 21;
  Path cloth;
  cloth.Move(4, bottom)
      .Curve(-4, 190, 22, 158)
      .Curve(96, 118, 178, 98)
      .Curve(214, 40, 262, 14)
      .Curve(330, -4, 420, 12)
      .Curve(474, 40, 500, 96)
      .Curve(516, 150, right, 262);
  for (int i = 0; i < waves; ++i) {
    const float waveRight = right - waveWidth * float(i), waveLeft = right - waveWidth * float(i + 1);
    cloth.Curve(waveRight - halfWave, i % 2 ? 296.f : 262.f, waveLeft, bottom);
  }
  return cloth;
}

void PaintFolds(Drawing& d, Color light, Color dark) {
  constexpr float top = 84, bottom = 300;  // from the edge of the roof to the ground
  for (int i = 0; i < 13; ++i) {
    const float topX = 196 + 23.f * float(i), bottomX = -6 + 44.f * float(i);
    const Path fold = Path().Move(topX, top).Curve((topX + bottomX) / 2 + 10, 170, bottomX, bottom);
    d.Stroke(fold, /*thickness=*/11, (i % 2 ? light : dark).TimesAlpha(.34f), /*blur=*/8);
  }
}

void PaintCloth(Drawing& d) {
  const Color blue = Color::Hex(0x2F46D0), light = Color::Hex(0x9CB0FF);
  const Path cloth = ClothShape();
  const Path edgeOfRoof = Path().Move(178, 102).Curve(216, 44, 264, 19).Curve(330, 2, 420, 18);
  const Path star = Path::Star(262, 176, 44, 19.5f);
  d.Fill(cloth, Paint::Down(light.Mix(blue, .4f), blue.Darker(.55f), 0, 290));
  d.Clip(cloth);
  PaintFolds(d, light, blue.Darker(.6f));
  d.Stroke(edgeOfRoof, /*thickness=*/6, Color{1, 1, 1, .55f}, /*blur=*/4);
  d.Clip({});
  d.Fill(star, Color::Hex(0xFFDA00));
}

// ---- a pile of prizes

// Paints three cards with stars; the outer ones lean outwards.
void PaintFannedCards(Drawing& d) {
  constexpr float bottom = 108;
  const Color cardColors[] = {Color::Hex(0x46A3F4), Color::Hex(0xB950FF), Color::Hex(0xE8CF44)};
  for (int i = 0; i < 3; ++i) {
    const int side = i - 1;  // -1: left, 0: in the middle, 1: right
    const float x = 36 + 62.f * float(i), lean = float(side) * 14, top = 8 + 8.f * float(std::abs(side));
    const Path card = Path::Polygon({{x + lean, top}, {x + lean + 60, top}, {x + 56, bottom}, {x, bottom}});
    const Path star = Path::Star(x + 29 + lean * .6f, 46, 17, 7.6f);
    d.Fill(card, Paint::Down(cardColors[i].Lighter(.35f), cardColors[i].Darker(.25f), 8, bottom));
    d.Fill(star, Color{1, 1, 1, .85f});
  }
}

void PaintRowOfNotes(Drawing& d) {
  constexpr float width = 66, height = 38;
  const Color dark = Color::Hex(0x1F6E2C);
  for (int i = 0; i < 4; ++i) {
    const float x = 2 + 62.f * float(i), y = 98 + 9.f * float(i % 2);
    const Path edge = Path::Rectangle(x, y + 6, width, height, /*radius=*/5);
    const Path note = Path::Rectangle(x, y, width, height, /*radius=*/5);
    const Path emblem = Path::Circle(x + width / 2, y + height / 2, 9);
    d.Fill(edge, dark);
    d.Fill(note, Paint::Down(Color::Hex(0x8CEB6B), Color::Hex(0x2E9E3F), y, y + height));
    d.Fill(emblem, dark);
  }
}

void PaintPrizes(Drawing& d) {
  PaintFannedCards(d);
  PaintRowOfNotes(d);
}

// ---- light and shadow

void PaintHalo(Drawing& d) {
  constexpr float middle = 128, radius = 127;
  d.Fill(Path::Circle(middle, middle, radius), Paint::Around(Color{1, 1, 1, .75f}, Color{1, 1, 1, 0}, middle, middle, radius));
}

// Paints the shadow of a car that is seen diagonally from the front.
void PaintCarShadow(Drawing& d) {
  const Path shadow = Path::Polygon({{8, 78}, {60, 68}, {160, 58}, {166, 74}, {112, 96}, {24, 92}});
  d.Fill(shadow, Color{0, 0, 0, .8f}, /*blur=*/5);
}

void PaintLensFlare(Drawing& d) {
  constexpr float x = 256, y = 32;
  const Color white = colors::White, transparent = white.TimesAlpha(0);
  const Path streak = Path::Ellipse(x, y, 255, 5), core = Path::Ellipse(x, y, 60, 22);
  d.Fill(streak, Paint::Around(white, transparent, x, y, 255), /*blur=*/3);
  d.Fill(core, Paint::Around(white.TimesAlpha(.8f), transparent, x, y, 60), /*blur=*/4);
}

// ---- symbols

void PaintQuestionMark(Drawing& d) {
  const Path hook = Path().Move(20, 22).Curve(20, 9, 32, 9).Curve(45, 9, 45, 21).Curve(45, 30, 36, 33).Curve(32, 35, 32, 43);
  const Path dot = Path::Circle(32, 55, 5);
  d.Stroke(hook, /*thickness=*/8, colors::White);
  d.Fill(dot, colors::White);
}

void PaintCalendar(Drawing& d) {
  Path sheet = Path::Rectangle(7, 11, 50, 46, /*radius=*/6);
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      const Path day = Path::Rectangle(14 + 13.f * float(column), 26 + 9.5f * float(row), 9, 6);
      sheet.Append(day);  // cuts the day out of the sheet
    }
  d.Fill(sheet, colors::White);
  for (float x : {19.f, 40.f}) {
    const Path ring = Path::Rectangle(x, 5, 6, 12, /*radius=*/3);
    d.Fill(ring, colors::White);
  }
}

// ---- backgrounds

// Paints the background of the chapters of a special event: a dark map whose roads lead upwards.
void PaintMap(Drawing& d) {
  const float width = d.width, height = d.height, unit = height / 100;
  d.Fill(Path::Rectangle(0, 0, width, height), Paint::Down(Color::Hex(0x1B2533), Color::Hex(0x0C1016), 0, height));
  // The first argument of HashedRandom is a seed, which is different for each measure.
  for (int i = 0; i < 26; ++i) {
    const float x = width * HashedRandom(60, i), y = height * HashedRandom(61, i);
    const float size = unit * (5 + 9 * HashedRandom(62, i));
    const Path blockOfHouses = Path::Polygon(
        {{x, y}, {x + size * 1.2f, y + size * .35f}, {x + size * .9f, y + size * 1.2f}, {x - size * .3f, y + size * .85f}});
    d.Fill(blockOfHouses, Color::Hex(0x2A3748, .45f));
  }
  for (int i = 0; i < 4; ++i) {
    const float x = width * (.1f + .27f * float(i));
    const float firstBend = x + unit * 26 * (HashedRandom(63, i) - .3f);
    const float middle = x + unit * 20 * (HashedRandom(64, i) - .5f);
    const Path road = Path()
                          .Move(x, height * 1.05f)
                          .Curve(firstBend, height * .6f, middle, height * .3f)
                          .Curve(x - unit * 12, height * .1f, x + unit * 6, -unit * 5);
    d.Stroke(road, unit * 2.2f, Color::Hex(0x3A4A60, .55f));
    d.Stroke(road, unit * .22f, Color::Hex(0xFFDA00, .3f));
  }
}

// Paints the ground behind a chosen card: two beams of light that start in its middle. The card covers all but the edge, and the
// interface turns the picture, so that the light runs around the card.
void PaintBorder(Drawing& d, Color c) {
  constexpr float middle = 128, beyondEdge = 180;
  d.Fill(Path::Rectangle(0, 0, 256, 256), c.Darker(.45f));
  for (float direction : {0.f, 180.f})
    for (int i = 0; i < 10; ++i) {  // each beam is narrower and brighter than the previous one
      const float halfAngle = 30 - 2.6f * float(i);
      const Path beam = Path::Arc(middle, middle, beyondEdge, direction - halfAngle, direction + halfAngle).Line(middle, middle);
      d.Fill(beam, c.Lighter(.07f * float(i)).TimesAlpha(.3f));
    }
}

// ---- the sprites

enum class Coloring { Painted, ByInterface };  // ByInterface: the sprite is white, and the interface tints it
struct EventSprite {
  std::string_view name;
  Vector2 size;
  Coloring coloring;
  void (*paint)(Drawing&);
};
constexpr EventSprite eventSprites[] = {
    {"cloth", {516, 300}, Coloring::Painted, PaintCloth},  // as large as the picture of a car, which it replaces on cards
    {"pile", {256, 160}, Coloring::Painted, PaintPrizes},
    {"halo", {256, 256}, Coloring::ByInterface, PaintHalo},
    {"shadow", {172, 100}, Coloring::Painted, PaintCarShadow},
    {"flare", {512, 64}, Coloring::ByInterface, PaintLensFlare},
    {"help", {64, 64}, Coloring::ByInterface, PaintQuestionMark},
    {"calendar", {64, 64}, Coloring::ByInterface, PaintCalendar},
};

Sprite Event(std::string_view kind, float /*number*/, Color color) {
  if (kind == "map") return {.kind = Sprite::Free, .detail = .5f, .paint = PaintMap};
  if (kind == "border") return {.size = {256, 256}, .paint = [color](Drawing& d) { PaintBorder(d, color); }};
  const auto* sprite = std::ranges::find(eventSprites, kind, &EventSprite::name);
  if (sprite == std::end(eventSprites)) return {};
  return {.size = sprite->size, .paint = sprite->paint, .takesTextColor = sprite->coloring == Coloring::ByInterface};
}

const SpriteFamily eventFamily("event", &Event);

}  // namespace
}  // namespace content::eventsprites

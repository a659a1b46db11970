// Sprites of live events and leaderboards: "event/cloth", "event/border:5AF800", "medal/gold".
#include "engine/core/Random.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::eventsprites {
namespace {

// Paints a car under a cloth, which hides the model. It is as large as the picture of a cut-out car.
void PaintCloth(Drawing& d) {
  const Color blue = Color::Hex(0x2F46D0), light = Color::Hex(0x9CB0FF);
  Path shape;
  shape.Move(4, 276)
      .Curve(-4, 190, 22, 158)
      .Curve(96, 118, 178, 98)
      .Curve(214, 40, 262, 14)
      .Curve(330, -4, 420, 12)
      .Curve(474, 40, 500, 96)
      .Curve(516, 150, 510, 262);
  constexpr float right = 510;                       // right end of the cloth's hem
  constexpr float waveWidth = 42.2f, halfWave = 21;  // of the hem
  for (int i = 0; i < 12; ++i)
    shape.Curve(right - waveWidth * float(i) - halfWave, i % 2 ? 296.f : 262.f, right - waveWidth * float(i + 1), 276);
  d.Fill(shape, Paint::Down(light.Mix(blue, .4f), blue.Darker(.55f), 0, 290));
  d.Clip(shape);
  for (int i = 0; i < 13; ++i) {  // folds hang from the edge of the roof
    const float topX = 196 + 23.f * float(i), bottomX = -6 + 44.f * float(i);
    const Color foldColor = i % 2 ? light : blue.Darker(.6f);
    d.Stroke(Path().Move(topX, 84).Curve((topX + bottomX) / 2 + 10, 170, bottomX, 300), 11, foldColor.Alpha(.34f), /*blur=*/8);
  }
  d.Stroke(Path().Move(178, 102).Curve(216, 44, 264, 19).Curve(330, 2, 420, 18), 6, Color{1, 1, 1, .55f}, /*blur=*/4);
  d.Clip({});
  d.Fill(Path::Star(262, 176, 44, 19.5f), Color::Hex(0xFFDA00));
}

// The sponsors' logos: each has a shape of its own beside stripes.
struct Sponsor {
  std::string_view name;
  uint32_t color;
  void (*paintShape)(Drawing& d, Color color);
};
constexpr Sponsor sponsors[] = {
    {"vessant", 0x2BACFF,
        [](Drawing& d, Color c) {  // a wide V
          d.Fill(Path::Polygon({{8, 12}, {30, 12}, {44, 50}, {58, 12}, {80, 12}, {54, 68}, {34, 68}}), c);
        }},
    {"morvena", 0xFF5A36,
        [](Drawing& d, Color c) {  // an M
          d.Fill(Path::Polygon({{8, 68}, {8, 12}, {26, 12}, {44, 38}, {62, 12}, {80, 12}, {80, 68}, {62, 68}, {62, 40}, {44, 62},
                     {26, 40}, {26, 68}}),
              c);
        }},
    {"calvex", 0xFFDA00,
        [](Drawing& d, Color c) {  // an open ring
          d.Stroke(Path::Arc(44, 40, 25, 125, 415), 15, c);
        }},
};

void PaintSponsor(Drawing& d, const Sponsor& sponsor) {
  sponsor.paintShape(d, Color::Hex(sponsor.color));
  for (int i = 0; i < 3; ++i) {
    const float x = 12 * float(i), y = 18.f + float(i) * 17;
    const Path stripe = Path::Polygon({{106 + x, y}, {228, y}, {222, y + 10}, {100 + x, y + 10}});
    d.Fill(stripe, Color{1, 1, 1, 1 - .25f * float(i)});
  }
}

// Paints the background of the chapters: a dark map whose roads lead upwards.
void PaintMap(Drawing& d) {
  const float w = d.width, h = d.height, unit = h / 100;
  d.Fill(Path::Rectangle(0, 0, w, h), Paint::Down(Color::Hex(0x1B2533), Color::Hex(0x0C1016), 0, h));
  // The first argument of HashedRandom is a seed, which is different for each measure.
  for (int i = 0; i < 26; ++i) {
    const float x = w * HashedRandom(60, i), y = h * HashedRandom(61, i), size = unit * (5 + 9 * HashedRandom(62, i));
    const Path blockOfHouses = Path::Polygon(
        {{x, y}, {x + size * 1.2f, y + size * .35f}, {x + size * .9f, y + size * 1.2f}, {x - size * .3f, y + size * .85f}});
    d.Fill(blockOfHouses, Color::Hex(0x2A3748, .45f));
  }
  for (int i = 0; i < 4; ++i) {
    const float x = w * (.1f + .27f * float(i));
    const Path road =
        Path()
            .Move(x, h * 1.05f)
            .Curve(x + unit * 26 * (HashedRandom(63, i) - .3f), h * .6f, x + unit * 20 * (HashedRandom(64, i) - .5f), h * .3f)
            .Curve(x - unit * 12, h * .1f, x + unit * 6, -unit * 5);
    d.Stroke(road, unit * 2.2f, Color::Hex(0x3A4A60, .55f));
    d.Stroke(road, unit * .22f, Color::Hex(0xFFDA00, .3f));
  }
}

// Paints three cards with stars; the outer ones lean outwards.
void PaintFannedCards(Drawing& d) {
  constexpr float bottom = 108;
  const Color colors[] = {Color::Hex(0x46A3F4), Color::Hex(0xB950FF), Color::Hex(0xE8CF44)};
  for (int i = 0; i < 3; ++i) {
    const float x = 36 + 62.f * float(i), lean = float(i - 1) * 14, top = 8 + 8.f * float(std::abs(i - 1));
    const Path card = Path::Polygon({{x + lean, top}, {x + lean + 60, top}, {x + 56, bottom}, {x, bottom}});
    const Path star = Path::Star(x + 29 + lean * .6f, 46, 17, 7.6f);
    d.Fill(card, Paint::Down(colors[i].Lighter(.35f), colors[i].Darker(.25f), 8, bottom));
    d.Fill(star, Color{1, 1, 1, .85f});
  }
}

void PaintRowOfNotes(Drawing& d) {
  constexpr float width = 66, height = 38;
  const Color dark = Color::Hex(0x1F6E2C);
  for (int i = 0; i < 4; ++i) {
    const float x = 2 + 62.f * float(i), y = 98 + 9.f * float(i % 2);
    const Path edge = Path::Rectangle(x, y + 6, width, height, 5), note = Path::Rectangle(x, y, width, height, 5);
    const Path emblem = Path::Circle(x + width / 2, y + height / 2, 9);
    d.Fill(edge, dark);
    d.Fill(note, Paint::Down(Color::Hex(0x8CEB6B), Color::Hex(0x2E9E3F), y, y + height));
    d.Fill(emblem, dark);
  }
}

enum Coloring { Colored, Plain };  // Plain: white, so that the interface can tint it
struct EventSprite {
  std::string_view name;
  Vector2 size;
  Coloring coloring;
  void (*paint)(Drawing&);
};
const EventSprite eventSprites[] = {
    {"cloth", {516, 300}, Colored, PaintCloth},
    {"halo", {256, 256}, Plain,
        [](Drawing& d) {  // a soft disc of light
          d.Fill(Path::Circle(128, 128, 127), Paint::Around(Color{1, 1, 1, .75f}, Color{1, 1, 1, 0}, 128, 128, 127));
        }},
    {"shadow", {172, 100}, Colored,
        [](Drawing& d) {
          d.Fill(Path::Polygon({{8, 78}, {60, 68}, {160, 58}, {166, 74}, {112, 96}, {24, 92}}), Color{0, 0, 0, .8f}, 5);
        }},
    {"flare", {512, 64}, Plain,
        [](Drawing& d) {  // a wide lens flare
          d.Fill(Path::Ellipse(256, 32, 255, 5), Paint::Around(Color{1, 1, 1, 1}, Color{1, 1, 1, 0}, 256, 32, 255), 3);
          d.Fill(Path::Ellipse(256, 32, 60, 22), Paint::Around(Color{1, 1, 1, .8f}, Color{1, 1, 1, 0}, 256, 32, 60), 4);
        }},
    {"help", {64, 64}, Plain,
        [](Drawing& d) {  // a question mark
          const Path hook =
              Path().Move(20, 22).Curve(20, 9, 32, 9).Curve(45, 9, 45, 21).Curve(45, 30, 36, 33).Curve(32, 35, 32, 43);
          d.Stroke(hook, 8, colors::White);
          d.Fill(Path::Circle(32, 55, 5), colors::White);
        }},
    {"calendar", {64, 64}, Plain,
        [](Drawing& d) {  // a sheet with days cut out
          Path sheet = Path::Rectangle(7, 11, 50, 46, 6);
          for (int i = 0; i < 9; ++i) sheet.Append(Path::Rectangle(14 + 13.f * float(i % 3), 26 + 9.5f * float(i / 3), 9, 6));
          d.Fill(sheet, colors::White);
          for (float x : {19.f, 40.f}) d.Fill(Path::Rectangle(x, 5, 6, 12, 3), colors::White);
        }},
    {"pile", {256, 160}, Colored,
        [](Drawing& d) {  // prizes
          PaintFannedCards(d);
          PaintRowOfNotes(d);
        }},
};

// Returns a medal for one of the first three places.
Sprite Medal(std::string_view kind, float, Color) {
  static constexpr std::pair<std::string_view, uint32_t> metals[] = {
      {"gold", 0xFFC81E}, {"silver", 0xC4D0DC}, {"bronze", 0xD98A4E}};
  const auto* metal = std::ranges::find(metals, kind, &std::pair<std::string_view, uint32_t>::first);
  if (metal == std::end(metals)) return {};
  return {.size = {64, 64}, .paint = [c = Color::Hex(metal->second)](Drawing& d) {
            d.Fill(Path::Star(32, 32, 31, 26.5f, 12), Paint::Down(c.Darker(.15f), c.Darker(.5f), 0, 64));
            d.Fill(Path::Circle(32, 32, 24), Paint::Down(c.Lighter(.55f), c, 8, 56));
            d.Outline(Path::Circle(32, 32, 22), 1.6f, c.Darker(.3f));
          }};
}

// Paints the ground behind a chosen card: two beams of light that start in its middle. The card covers all but the edge, and the
// interface turns the picture, so that the light runs around the card.
void PaintBorder(Drawing& d, Color c) {
  d.Fill(Path::Rectangle(0, 0, 256, 256), c.Darker(.45f));
  for (float angle : {0.f, 180.f})
    for (int i = 0; i < 10; ++i) {
      const Path arc = Path::Arc(128, 128, 180, angle - 30 + 2.6f * float(i), angle + 30 - 2.6f * float(i));
      Path beam = arc;
      beam.Line(128, 128);
      d.Fill(beam, c.Lighter(.07f * float(i)).Alpha(.3f));
    }
}

// Returns a sprite of the table, or one of those that need a colour, any size, or a sponsor.
Sprite Event(std::string_view kind, float, Color color) {
  for (const EventSprite& sprite : eventSprites)
    if (sprite.name == kind) return {.size = sprite.size, .paint = sprite.paint, .takesTextColor = sprite.coloring == Plain};
  if (kind == "border") return {.size = {256, 256}, .paint = [color](Drawing& d) { PaintBorder(d, color); }};
  if (kind == "map") return {.kind = Sprite::Free, .detail = .5f, .paint = PaintMap};
  const auto* sponsor = std::ranges::find(sponsors, kind, &Sponsor::name);
  if (sponsor == std::end(sponsors)) return {};
  return {.size = {240, 80}, .paint = [sponsor](Drawing& d) { PaintSponsor(d, *sponsor); }};
}

const SpriteFamily eventFamily("event", &Event);
const SpriteFamily medalFamily("medal", &Medal);

}  // namespace
}  // namespace content::eventsprites

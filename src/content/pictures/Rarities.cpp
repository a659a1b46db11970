// Badges of the rarities, and cases in their colours.
#include <optional>
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::rarities {
namespace {

enum Rank { Stock, Performance, Custom, Epic, Legendary };
std::optional<Rank> RankOf(std::string_view rarity) {
  static constexpr std::string_view names[] = {"stock", "performance", "custom", "epic", "legendary"};
  const auto* found = std::ranges::find(names, rarity);
  if (found == std::end(names)) return {};
  return Rank(found - names);
}

// ---- badges: a shield in the rarity's colour, whose emblem grows with the rank

void PaintEmblem(Drawing& d, Rank rank, Color c) {
  const Paint ink = Paint::Down(Color{}, c.Lighter(.35f), 18, 54);
  const auto chevron = [&](float y) {
    d.Fill(Path::Polygon({{32, y}, {47, y + 11}, {47, y + 18}, {32, y + 7}, {17, y + 18}, {17, y + 11}}), ink);
  };
  switch (rank) {
    case Stock:  // a nut
      d.Fill(Path::Polygon({{32, 22}, {44, 29}, {44, 43}, {32, 50}, {20, 43}, {20, 29}}).Append(Path::Circle(32, 36, 6)), ink);
      break;
    case Performance: chevron(26); break;
    case Custom:
      chevron(19);
      chevron(33);
      break;
    case Epic:  // a gem
      d.Fill(Path::Polygon({{32, 16}, {47, 35}, {32, 56}, {17, 35}}), ink);
      d.Fill(Path::Polygon({{32, 16}, {39, 35}, {32, 56}, {25, 35}}), c.Alpha(.55f));
      break;
    case Legendary: d.Fill(Path::Star(32, 37, 19, 8.6f), ink); break;
  }
}

Sprite Badge(std::string_view kind, float /*number*/, Color /*color*/) {
  const std::optional<Rank> rank = RankOf(kind);
  if (!rank) return {};
  // The colours of the rarities have the same names, so FindColor always finds one.
  return {.size = {64, 72}, .paint = [rank = *rank, c = *FindColor(kind)](Drawing& d) {
            const auto shield = [](float inset) {  // inset: distance from the edge
              return Path::Polygon({{32, 2 + inset}, {60 - inset, 13 + inset * .6f}, {60 - inset, 46 - inset * .3f},
                  {32, 70 - inset * 1.2f}, {4 + inset, 46 - inset * .3f}, {4 + inset, 13 + inset * .6f}});
            };
            d.Fill(shield(0), Paint::Down(c.Lighter(.45f), c.Shade(.3f), 2, 70));
            d.Fill(shield(4.5f), Paint::Down(c.Shade(.45f), c.Shade(.72f), 6, 66));
            PaintEmblem(d, rank, c);
          }};
}

// ---- a case from the front: lid, latches, handle, and the lit emblem of its rank

const Color steel = Color::Hex(0xC9D2DB);

void PaintShell(Drawing& d, Color c) {
  const Path shell = Path::Rectangle(5, 17, 118, 79, 10);
  d.Fill(shell, Paint::Down(c.Lighter(.12f), c.Shade(.5f), 17, 96));
  d.Clip(shell);
  for (float x : {27.f, 42.f, 76.f, 91.f}) {  // ribs
    d.Fill(Path::Rectangle(x, 17, 10, 79), Paint::Down(c.Lighter(.32f), c.Shade(.36f), 17, 96));
    d.Fill(Path::Rectangle(x + 10, 17, 1.6f, 79), Color{0, 0, 0, .28f});
  }
  d.Fill(Path::Rectangle(0, 17, 128, 3), Color{1, 1, 1, .5f});      // light from above
  d.Fill(Path::Rectangle(0, 50, 128, 4.5f), Color{0, 0, 0, .62f});  // dark gap between lid and body
  d.Fill(Path::Rectangle(0, 54.5f, 128, 1.6f), Color{1, 1, 1, .32f});
  for (Vector2 corner : {Vector2(5, 17), Vector2(123, 17), Vector2(5, 96), Vector2(123, 96)}) {
    const float sizeX = corner.x < 64 ? 19 : -19, sizeY = corner.y < 50 ? 19 : -19;  // towards the middle of the case
    d.Fill(Path::Polygon({corner, {corner.x + sizeX, corner.y}, {corner.x, corner.y + sizeY}}),
        Paint::Down(steel.Lighter(.3f), steel.Darker(.5f), 17, 96));
  }
  d.Clip({});
}

void PaintLatches(Drawing& d) {
  for (float x : {22.f, 92.f}) {
    d.Fill(Path::Rectangle(x, 43, 14, 20, 2.5f), Color{0, 0, 0, .4f}, 1.5f);
    d.Fill(Path::Rectangle(x, 42, 14, 19, 2.5f), Paint::Down(steel.Lighter(.5f), steel.Darker(.4f), 42, 61));
    d.Fill(Path::Rectangle(x + 3, 51, 8, 2), steel.Darker(.65f));
  }
}

// Paints the emblem of the rank, lit on a dark plate. The lower ranks have one to three chevrons in the plate's middle.
void PaintLamp(Drawing& d, Rank rank, Color light) {
  d.Fill(Path::CutRectangle(46, 35, 36, 36, 5, 9), Paint::Down(Color::Hex(0x28313D), colors::Ink, 35, 71));
  if (rank == Legendary) {
    d.Fill(Path::Star(64, 54, 13, 5.9f), light);
    return;
  }
  if (rank == Epic) {
    d.Fill(Path::Polygon({{64, 41}, {74, 53}, {64, 66}, {54, 53}}), light);
    return;
  }
  for (int i = 0; i <= rank; ++i) {
    const float y = 49 - float(rank) * 4 + float(i) * 8;
    d.Fill(Path::Polygon({{64, y}, {74, y + 7}, {74, y + 11.5f}, {64, y + 4.5f}, {54, y + 11.5f}, {54, y + 7}}), light);
  }
}

Sprite Case(std::string_view kind, float, Color) {
  const std::optional<Rank> rank = RankOf(kind);
  if (!rank) return {};
  return {.size = {128, 104}, .paint = [rank = *rank, c = *FindColor(kind)](Drawing& d) {
            d.Fill(Path::Ellipse(64, 98, 54, 4), Color{0, 0, 0, .55f}, 4);  // the shadow
            d.Stroke(Path().Move(46, 20).Line(46, 11).Curve(46, 6, 51, 6).Line(77, 6).Curve(82, 6, 82, 11).Line(82, 20), 6.5f,
                Paint::Down(steel, steel.Darker(.55f), 4, 20));  // the handle
            PaintShell(d, c);
            PaintLatches(d);
            PaintLamp(d, rank, c.Lighter(.3f));
          }};
}

const SpriteFamily badgeFamily("badge", &Badge);
const SpriteFamily caseFamily("case", &Case);

}  // namespace
}  // namespace content::rarities

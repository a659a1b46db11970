// Badges of the rarities, "badge/epic", and cases in their colours, "case/epic". In all pictures, x points right, and y down.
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

// The interface has a colour with the name of each rarity.
Color ColorOf(std::string_view rarity) { return FindColor(rarity).value(); }

// ---- badges: a shield in the rarity's colour, whose emblem grows with the rank

void PaintEmblem(Drawing& d, Rank rank, Color color) {
  const Paint ink = Paint::Down(colors::White, color.Lighter(.35f), 18, 54);
  const auto chevron = [&](float y) {
    d.Fill(Path::Polygon({{32, y}, {47, y + 11}, {47, y + 18}, {32, y + 7}, {17, y + 18}, {17, y + 11}}), ink);
  };
  switch (rank) {
    case Stock: {
      const Path hole = Path::Circle(32, 36, 6);
      Path nut = Path::Polygon({{32, 22}, {44, 29}, {44, 43}, {32, 50}, {20, 43}, {20, 29}});
      d.Fill(nut.Append(hole), ink);
      break;
    }
    case Performance: chevron(26); break;
    case Custom:
      chevron(19);
      chevron(33);
      break;
    case Epic: {
      const Path gem = Path::Polygon({{32, 16}, {47, 35}, {32, 56}, {17, 35}});
      const Path middleFacet = Path::Polygon({{32, 16}, {39, 35}, {32, 56}, {25, 35}});
      d.Fill(gem, ink);
      d.Fill(middleFacet, color.TimesAlpha(.55f));
      break;
    }
    case Legendary: d.Fill(Path::Star(32, 37, 19, 8.6f), ink); break;
  }
}

// inset: distance from the badge's edge
Path Shield(float inset) {
  return Path::Polygon({{32, 2 + inset}, {60 - inset, 13 + inset * .6f}, {60 - inset, 46 - inset * .3f}, {32, 70 - inset * 1.2f},
      {4 + inset, 46 - inset * .3f}, {4 + inset, 13 + inset * .6f}});
}

void PaintBadge(Drawing& d, Rank rank, Color color) {
  d.Fill(Shield(0), Paint::Down(color.Lighter(.45f), color.Shade(.3f), 2, 70));
  d.Fill(Shield(4.5f), Paint::Down(color.Shade(.45f), color.Shade(.72f), 6, 66));
  PaintEmblem(d, rank, color);
}

Sprite Badge(std::string_view rarity, float /*number*/, Color /*color*/) {
  const std::optional<Rank> rank = RankOf(rarity);
  if (!rank) return {};
  return {.size = {64, 72}, .paint = [rank = *rank, color = ColorOf(rarity)](Drawing& d) { PaintBadge(d, rank, color); }};
}

const SpriteFamily badgeFamily("badge", &Badge);

// ---- a case from the front: lid, latches, handle, and the lit emblem of its rank

const Color steel = Color::Hex(0xC9D2DB);

void PaintShell(Drawing& d, Color color) {
  constexpr float left = 5, right = 123, top = 17, bottom = 96, height = bottom - top;
  const Path shell = Path::Rectangle(left, top, right - left, height, /*radius=*/10);
  d.Fill(shell, Paint::Down(color.Lighter(.12f), color.Shade(.5f), top, bottom));
  d.Clip(shell);
  for (float x : {27.f, 42.f, 76.f, 91.f}) {
    const Path rib = Path::Rectangle(x, top, 10, height), shadowOfRib = Path::Rectangle(x + 10, top, 1.6f, height);
    d.Fill(rib, Paint::Down(color.Lighter(.32f), color.Shade(.36f), top, bottom));
    d.Fill(shadowOfRib, Color{0, 0, 0, .28f});
  }

  // Edges that catch the light from above, and the dark gap between lid and body
  constexpr float width = 128, lidBottom = 50, bodyTop = 54.5f;
  const Path lidEdge = Path::Rectangle(0, top, width, 3), bodyEdge = Path::Rectangle(0, bodyTop, width, 1.6f);
  const Path gap = Path::Rectangle(0, lidBottom, width, bodyTop - lidBottom);
  d.Fill(lidEdge, Color{1, 1, 1, .5f});
  d.Fill(gap, Color{0, 0, 0, .62f});
  d.Fill(bodyEdge, Color{1, 1, 1, .32f});

  for (float y : {top, bottom})
    for (float x : {left, right}) {
      const float sizeX = x == left ? 19 : -19, sizeY = y == top ? 19 : -19;  // towards the middle of the case
      const Path steelCorner = Path::Polygon({{x, y}, {x + sizeX, y}, {x, y + sizeY}});
      d.Fill(steelCorner, Paint::Down(steel.Lighter(.3f), steel.Darker(.5f), top, bottom));
    }
  d.Clip({});
}

void PaintLatches(Drawing& d) {
  for (float x : {22.f, 92.f}) {
    constexpr float top = 42, height = 19;
    const Path shadow = Path::Rectangle(x, top + 1, 14, height + 1, 2.5f), latch = Path::Rectangle(x, top, 14, height, 2.5f);
    const Path slot = Path::Rectangle(x + 3, top + 9, 8, 2);
    d.Fill(shadow, Color{0, 0, 0, .4f}, /*blur=*/1.5f);
    d.Fill(latch, Paint::Down(steel.Lighter(.5f), steel.Darker(.4f), top, top + height));
    d.Fill(slot, steel.Darker(.65f));
  }
}

// Paints the emblem of the rank, lit on a dark plate. The lower ranks have one to three chevrons in the plate's middle.
void PaintLamp(Drawing& d, Rank rank, Color light) {
  const Path plate = Path::CutRectangle(46, 35, 36, 36, 5, 9);
  const Path star = Path::Star(64, 54, 13, 5.9f), gem = Path::Polygon({{64, 41}, {74, 53}, {64, 66}, {54, 53}});
  d.Fill(plate, Paint::Down(Color::Hex(0x28313D), colors::Ink, 35, 71));
  if (rank == Legendary) return d.Fill(star, light);
  if (rank == Epic) return d.Fill(gem, light);

  for (int i = 0; i <= rank; ++i) {
    const float y = 49 - float(rank) * 4 + float(i) * 8;
    d.Fill(Path::Polygon({{64, y}, {74, y + 7}, {74, y + 11.5f}, {64, y + 4.5f}, {54, y + 11.5f}, {54, y + 7}}), light);
  }
}

void PaintCase(Drawing& d, Rank rank, Color color) {
  const Path shadow = Path::Ellipse(64, 98, 54, 4);
  const Path handle = Path().Move(46, 20).Line(46, 11).Curve(46, 6, 51, 6).Line(77, 6).Curve(82, 6, 82, 11).Line(82, 20);
  d.Fill(shadow, Color{0, 0, 0, .55f}, /*blur=*/4);
  d.Stroke(handle, 6.5f, Paint::Down(steel, steel.Darker(.55f), 4, 20));
  PaintShell(d, color);
  PaintLatches(d);
  PaintLamp(d, rank, color.Lighter(.3f));
}

Sprite Case(std::string_view rarity, float /*number*/, Color /*color*/) {
  const std::optional<Rank> rank = RankOf(rarity);
  if (!rank) return {};
  return {.size = {128, 104}, .paint = [rank = *rank, color = ColorOf(rarity)](Drawing& d) { PaintCase(d, rank, color); }};
}

const SpriteFamily caseFamily("case", &Case);

}  // namespace
}  // namespace content::rarities

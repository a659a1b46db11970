// The badges of the ten leagues, "league/1" to "league/10"; each is richer than the one before. "league/edge1" and "league/sign1"
// are only the outline and the emblem, in white, for the light that runs over them.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::leagues {
namespace {

// What distinguishes the badges, besides their emblems.
struct LeagueLook {
  uint32_t color;
  int feathers = 0;       // on each side of the badge
  bool hasCrown = false;  // a badge with a crown also has golden feathers and a golden rim
};

constexpr LeagueLook looks[] = {
    // from league 1 on
    {.color = 0x8C99A6},
    {.color = 0xB5733F},
    {.color = 0xE5812E},
    {.color = 0x3DA35C, .feathers = 1},
    {.color = 0x1FA3B5, .feathers = 1},
    {.color = 0x2F7BE6, .feathers = 2},
    {.color = 0x8B4DEB, .feathers = 2},
    {.color = 0xE0264A, .feathers = 3},
    {.color = 0xF0B41C, .feathers = 3, .hasCrown = true},
    {.color = 0xFFE9A0, .feathers = 3, .hasCrown = true},
};

// ---- shapes, in a square of 128 by 128 units; y points down

constexpr float middle = 64;  // x of the badge's axis of symmetry

// inset: distance from the badge's edge. Pointed corners move further, so that a rim between two shields is evenly wide.
Path Shield(float inset) {
  return Path::Polygon({{middle, 8 + inset * 1.1f}, {102 - inset, 22 + inset * .5f}, {102 - inset, 74 - inset * .4f},
      {middle, 114 - inset * 1.35f}, {26 + inset, 74 - inset * .4f}, {26 + inset, 22 + inset * .5f}});
}

// Returns a feather of the right wing. i: 0 is the topmost one
Path RightFeather(int i) {
  const float y = 26 + float(i) * 17, tipX = 124 - float(i) * 7;
  return Path::Polygon({{98, y + 2}, {tipX, y - 8}, {tipX - 6, y + 6}, {98, y + 15}});
}

Path Mirrored(Path path) {
  for (Path::Point& point : path.points) point.position.x = 2 * middle - point.position.x;
  return path;
}

Path Crown() { return Path::Polygon({{42, 24}, {36, 2}, {52, 11}, {middle, 0}, {76, 11}, {92, 2}, {86, 24}}); }

// ---- emblems

// Returns chevrons that point up, one below the other.
Path Chevrons(int count) {
  constexpr float halfWidth = 19, drop = halfWidth * .72f, thickness = 9;
  Path chevrons;
  for (int i = 0; i < count; ++i) {
    const float tip = 47 - float(count - 1) * 7.5f + float(i) * 15;
    chevrons.Append(Path::Polygon({{middle, tip}, {middle + halfWidth, tip + drop}, {middle + halfWidth, tip + drop + thickness},
        {middle, tip + thickness}, {middle - halfWidth, tip + drop + thickness}, {middle - halfWidth, tip + drop}}));
  }
  return chevrons;
}

// Returns a gem of one to three outlines, one within the other. The second one is a hole, the third one a core in the hole.
Path Gem(int outlines) {
  Path gem = Path::Polygon({{middle, 30}, {84, 54}, {middle, 80}, {44, 54}});
  if (outlines >= 2) gem.Append(Path::Polygon({{middle, 42}, {74, 54}, {middle, 67}, {54, 54}}));
  if (outlines >= 3) gem.Append(Path::Polygon({{middle, 48}, {69, 54}, {middle, 60.5f}, {59, 54}}));
  return gem;
}

// Returns chevrons for the lowest leagues, a gem from league 4 on, and a star from league 7 on.
Path Emblem(int league) {
  if (league <= 3) return Chevrons(league);
  if (league <= 6) return Gem(league - 3);

  Path star = Path::Star(middle, 57, 25, 11);
  const Path starHole = Path::Star(middle, 57, 11, 5), roundHole = Path::Circle(middle, 57, 7);
  if (league == 7) return star;
  return star.Append(league == 8 ? starHole : roundHole);
}

// ---- the badge

// Paints the feathers on both sides, the upper ones over the lower ones.
void PaintFeathers(Drawing& d, int count, Color steel, Color shade) {
  for (int i = count - 1; i >= 0; --i)
    for (const Path& feather : {RightFeather(i), Mirrored(RightFeather(i))}) {
      d.Fill(feather, Paint::Down(steel, shade, 18 + float(i) * 17, 44 + float(i) * 17));
      d.Outline(feather, 1.4f, Color{0, 0, 0, .4f});
    }
}

// Paints the rim, the rim's inner edge, and the field with its right half in shade.
void PaintShield(Drawing& d, Color steel, Color color, Color field) {
  d.Fill(Shield(0), Paint::Down(steel.Lighter(.3f), color.Darker(.45f), 8, 114));
  d.Fill(Shield(4), Paint::Down(color.Darker(.5f), color.Lighter(.1f), 8, 114));
  d.Fill(Shield(7), Paint::Down(field.Shade(.25f), field.Shade(.74f), 14, 106));
  d.Clip(Shield(7));
  d.Fill(Path::Rectangle(middle, 0, middle, 128), Color{0, 0, 0, .2f});
  d.Clip({});
}

void PaintBadge(Drawing& d, int league) {
  const LeagueLook& look = looks[league - 1];
  const Color color = Color::Hex(look.color);
  const Color steel = look.hasCrown ? Color::Hex(0xFFF1C0) : color.Lighter(.5f);
  const Color field = league == 10 ? Color::Hex(0x8C1024) : color;  // the highest league is gold on red
  const Path shadow = Path::Ellipse(middle, 116, 34, 5), emblem = Emblem(league);

  d.Fill(shadow, Color{0, 0, 0, .5f}, /*blur=*/4);
  PaintFeathers(d, look.feathers, steel, color.Darker(.35f));
  if (look.hasCrown) d.Fill(Crown(), Paint::Down(Color::Hex(0xFFF3B0), Color::Hex(0xE09A10), 0, 20));
  PaintShield(d, steel, color, field);
  d.Fill(emblem.Moved(0, 3), Color{0, 0, 0, .5f}, /*blur=*/1.5f);
  d.Fill(emblem, Paint::Down(colors::White, steel.Darker(.12f), 30, 84));
}

Sprite League(std::string_view part, float number, Color /*color*/) {
  const int league = int(number);
  if (league < 1 || league > int(std::size(looks))) return {};
  Sprite sprite{.size = {128, 128}};
  if (part.empty()) sprite.paint = [=](Drawing& d) { PaintBadge(d, league); };
  if (part == "edge") sprite.paint = [](Drawing& d) { d.Outline(Shield(3.5f), 7, colors::White); };
  if (part == "sign") sprite.paint = [=](Drawing& d) { d.Fill(Emblem(league), colors::White); };
  return sprite;
}

const SpriteFamily leagueFamily("league", &League);

}  // namespace
}  // namespace content::leagues

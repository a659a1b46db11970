// The badges of the ten leagues, "league/1" to "league/10"; each is richer than the one before. "league/edge1" and "league/sign1"
// are only the outline and the emblem, in white, for the light that runs over them.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::leagues {
namespace {

constexpr uint32_t leagueColors[] = {
    0x8C99A6, 0xB5733F, 0xE5812E, 0x3DA35C, 0x1FA3B5, 0x2F7BE6, 0x8B4DEB, 0xE0264A, 0xF0B41C, 0xFFE9A0};

// inset: distance from the badge's edge. Pointed corners move further, so that a rim between two shields is evenly wide.
Path Shield(float inset) {
  return Path::Polygon({{64, 8 + inset * 1.1f}, {102 - inset, 22 + inset * .5f}, {102 - inset, 74 - inset * .4f},
      {64, 114 - inset * 1.35f}, {26 + inset, 74 - inset * .4f}, {26 + inset, 22 + inset * .5f}});
}

Path Mirrored(Path path) {
  for (auto& point : path.points) point.position.x = 128 - point.position.x;
  return path;
}

// Returns a feather of the right wing. i: 0 is the topmost one
Path Feather(int i) {
  const float y = 26 + float(i) * 17, tipX = 124 - float(i) * 7;
  return Path::Polygon({{98, y + 2}, {tipX, y - 8}, {tipX - 6, y + 6}, {98, y + 15}});
}
Path Chevron(float y, float halfWidth = 19) {
  return Path::Polygon({{64, y}, {64 + halfWidth, y + halfWidth * .72f}, {64 + halfWidth, y + halfWidth * .72f + 9}, {64, y + 9},
      {64 - halfWidth, y + halfWidth * .72f + 9}, {64 - halfWidth, y + halfWidth * .72f}});
}
Path Crown() { return Path::Polygon({{42, 24}, {36, 2}, {52, 11}, {64, 0}, {76, 11}, {92, 2}, {86, 24}}); }

// Returns a league's emblem: chevrons for beginners, a gem from the fourth league on, a star from the seventh.
Path Emblem(int league) {
  Path emblem;
  if (league <= 3) {
    for (int i = 0; i < league; ++i) emblem.Append(Chevron(47 - float(league - 1) * 7.5f + float(i) * 15));
  } else if (league <= 6) {
    emblem.Append(Path::Polygon({{64, 30}, {84, 54}, {64, 80}, {44, 54}}));
    if (league > 4) emblem.Append(Path::Polygon({{64, 42}, {74, 54}, {64, 67}, {54, 54}}));
    if (league > 5) emblem.Append(Path::Polygon({{64, 48}, {69, 54}, {64, 60.5f}, {59, 54}}));
  } else {
    emblem.Append(Path::Star(64, 57, 25, 11));
    if (league == 8) emblem.Append(Path::Star(64, 57, 11, 5));
    if (league > 8) emblem.Append(Path::Circle(64, 57, 7));
  }
  return emblem;
}

int FeatherCount(int league) {  // number of feathers on each side of the league's badge
  if (league < 4) return 0;
  if (league < 6) return 1;
  return league < 8 ? 2 : 3;
}

void PaintBadge(Drawing& d, int league) {
  const bool hasCrown = league > 8;  // the two highest leagues have a crown and golden steel
  const Color color = Color::Hex(leagueColors[league - 1]);
  const Color steel = hasCrown ? Color::Hex(0xFFF1C0) : color.Lighter(.5f);
  const Color field = league == 10 ? Color::Hex(0x8C1024) : color;  // red for the highest league
  d.Fill(Path::Ellipse(64, 116, 34, 5), Color{0, 0, 0, .5f}, 4);
  for (int i = FeatherCount(league) - 1; i >= 0; --i)
    for (const Path& feather : {Feather(i), Mirrored(Feather(i))}) {
      d.Fill(feather, Paint::Down(steel, color.Darker(.35f), 18 + float(i) * 17, 44 + float(i) * 17));
      d.Outline(feather, 1.4f, Color{0, 0, 0, .4f});
    }
  if (hasCrown) d.Fill(Crown(), Paint::Down(Color::Hex(0xFFF3B0), Color::Hex(0xE09A10), 0, 20));
  // The shield: its rim, the rim's inner edge, and the field
  d.Fill(Shield(0), Paint::Down(steel.Lighter(.3f), color.Darker(.45f), 8, 114));
  d.Fill(Shield(4), Paint::Down(color.Darker(.5f), color.Lighter(.1f), 8, 114));
  d.Fill(Shield(7), Paint::Down(field.Shade(.25f), field.Shade(.74f), 14, 106));
  d.Clip(Shield(7));
  d.Fill(Path::Polygon({{64, 0}, {128, 0}, {128, 128}, {64, 128}}), Color{0, 0, 0, .2f});  // one half in shade
  d.Clip({});
  const Path emblem = Emblem(league);
  d.Fill(emblem.Moved(0, 3), Color{0, 0, 0, .5f}, 1.5f);
  d.Fill(emblem, Paint::Down(colors::White, steel.Darker(.12f), 30, 84));
}

Sprite League(std::string_view kind, float number, Color) {
  const int league = int(number);
  if (league < 1 || league > 10) return {};
  auto icon = [](std::function<void(Drawing&)> paint) { return Sprite{.size = {128, 128}, .paint = std::move(paint)}; };
  if (kind == "edge") return icon([](Drawing& d) { d.Outline(Shield(3.5f), 7, colors::White); });
  if (kind == "sign") return icon([=](Drawing& d) { d.Fill(Emblem(league), colors::White); });
  return kind.empty() ? icon([=](Drawing& d) { PaintBadge(d, league); }) : Sprite{};
}

const SpriteFamily leagueFamily("league", &League);

}  // namespace
}  // namespace content::leagues

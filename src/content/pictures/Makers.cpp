// The badges of car makers, with their initials: "maker/FordShelby" shows "FS". GarageIcons.cpp gives the badges the names that the
// garage uses.
#include "content/pictures/Lettering.h"
#include "core/TextHash.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::makers {
namespace {

// Returns the capitals of a name, the last three at most.
std::string Initials(std::string_view name) {
  std::string capitals;
  for (char c : name)
    if (c >= 'A' && c <= 'Z') capitals += c;
  return capitals.size() > 3 ? capitals.substr(capitals.size() - 3) : capitals;
}

// ---- the shapes, in a picture of 128 by 128

constexpr float size = 128, middle = size / 2;

enum class Shape { Round, Shield, Hexagon, Oval };

// inset: distance from the badge's outer edge
Path ShieldOutline(float inset) {
  const float left = 12 + inset, right = 116 - inset;
  const float top = 8 + inset, tip = 122 - inset;
  constexpr float bendTop = 66;  // y from which the sides bend towards the tip
  const float bend = 104 - inset;
  return Path()
      .Move(left, top)
      .Line(right, top)
      .Line(right, bendTop)
      .Curve(right - 4, bend, middle, tip)
      .Curve(left + 4, bend, left, bendTop);
}

Path HexagonOutline(float inset) {
  const float left = 10 + inset, right = 118 - inset;
  const float top = 4 + inset * 1.2f, bottom = 124 - inset * 1.2f;
  const float upper = 36 + inset * .5f, lower = 92 - inset * .5f;  // y of the corners on both sides
  return Path::Polygon({{middle, top}, {right, upper}, {right, lower}, {middle, bottom}, {left, lower}, {left, upper}});
}

Path Outline(Shape shape, float inset) {
  switch (shape) {
    case Shape::Round: return Path::Circle(middle, middle, 56 - inset);
    case Shape::Shield: return ShieldOutline(inset);
    case Shape::Hexagon: return HexagonOutline(inset);
    case Shape::Oval: return Path::Rectangle(2 + inset, 30 + inset, 124 - inset * 2, 68 - inset * 2, /*radius=*/34 - inset);
  }
  return {};
}

// ---- the badge

const Color steel = Color::Hex(0xDCE3EA);

struct Badge {
  Shape shape;
  Color enamel;
  std::string initials;
  float lean;  // slant of the initials, see Lettering
};

// Draws the initials in the middle of the badge, as large as it allows.
void WriteInitials(Drawing& d, const Badge& badge) {
  constexpr float maxSize = 2.8f;
  const float maxWidth = badge.shape == Shape::Oval ? 88 : 72;
  Lettering lettering{.size = 2.6f, .thickness = 3, .lean = badge.lean};                  // measures the initials first
  const float fittingSize = maxWidth / lettering.Width(badge.initials) * lettering.size;  // the width is proportional to the size
  lettering.size = std::min(maxSize, fittingSize);

  const float height = lettering.Height();
  const float left = middle - lettering.Width(badge.initials) / 2, top = middle - height / 2;
  constexpr float shadowOffset = 2.5f;
  lettering.Write(d, badge.initials, {left, top + shadowOffset}, Color{0, 0, 0, .5f});
  lettering.Write(d, badge.initials, {left, top}, Paint::Down(steel.Lighter(.6f), steel.Darker(.12f), top, top + height));
}

void PaintBadge(Drawing& d, const Badge& badge) {
  // The rim consists of two rings. The inner one is shaded the other way round, so that the rim looks raised.
  d.Fill(Outline(badge.shape, /*inset=*/0), Paint::Down(steel.Lighter(.4f), steel.Darker(.45f), 8, 120));
  d.Fill(Outline(badge.shape, /*inset=*/5), Paint::Down(steel.Darker(.5f), steel.Lighter(.2f), 8, 120));
  const Path face = Outline(badge.shape, /*inset=*/8);
  d.Fill(face, Paint::Down(badge.enamel.Lighter(.22f), badge.enamel.Darker(.35f), 20, 110));
  WriteInitials(d, badge);

  d.Clip(face);
  const Path reflection = Path().Move(0, 0).Line(size, 0).Line(size, 40).Curve(middle, 62, 0, 40);
  d.Fill(reflection, Color{1, 1, 1, .1f});
  d.Clip({});
}

Sprite Maker(std::string_view name, float /*number*/, Color /*color*/) {
  if (name == "UNBRANDED") return *Sprites::Find("icon/wheel");
  const std::string initials = Initials(name);
  if (initials.empty()) return {};
  static constexpr uint32_t enamels[] = {0x17335E, 0x6E1420, 0x20262E, 0x14513C, 0x7A4A12, 0x3C2A66};
  // Different divisors keep the three choices independent.
  const uint32_t seed = TextHash(name);
  const Badge badge{.shape = Shape(seed % 4),
      .enamel = Color::Hex(enamels[seed / 8 % std::size(enamels)]),
      .initials = initials,
      .lean = seed % 3 == 0 ? .15f : 0};
  return {.size = {size, size}, .paint = [badge](Drawing& d) { PaintBadge(d, badge); }};
}

const SpriteFamily makerFamily("maker", &Maker);

}  // namespace
}  // namespace content::makers

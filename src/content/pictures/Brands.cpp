// Logos of companies that make cars and parts, from their names: "brand/Veyrant" is a word, "maker/Trion" a badge with initials.
// GarageIcons.cpp gives them the names that the garage uses.
#include <cctype>
#include "content/pictures/Lettering.h"
#include "core/TextHash.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::brands {
namespace {

bool IsCapital(char c) { return c >= 'A' && c <= 'Z'; }
bool IsSmall(char c) { return c >= 'a' && c <= 'z'; }

// Returns a name in capitals, with blanks between its words: "NORV CUSTOMS" for "NorvCustoms".
std::string Words(std::string_view name) {
  std::string words;
  for (size_t i = 0; i < name.size(); ++i) {
    const bool startsWord = i > 0 && IsCapital(name[i]) && IsSmall(name[i - 1]);
    if (startsWord) words += ' ';
    if (IsCapital(name[i]) || IsSmall(name[i])) words += char(std::toupper(name[i]));
  }
  return words;
}

// Returns the capitals of a name, the last three at most, or its first letter if it has none.
std::string Initials(std::string_view name) {
  std::string capitals;
  for (char c : name)
    if (IsCapital(c)) capitals += c;
  if (capitals.empty()) return Words(name).substr(0, 1);
  return capitals.size() > 3 ? capitals.substr(capitals.size() - 3) : capitals;
}

enum class Decoration { None, Underline, Lines, Frame };
struct BrandStyle {
  Lettering lettering;
  Decoration decoration;
};
constexpr BrandStyle brandStyles[] = {
    {{.size = 1.5f, .thickness = 2.8f, .lean = .22f, .space = 5.5f}, Decoration::Underline},
    {{.size = 1.5f, .thickness = 3.6f, .lean = .22f, .space = 5.5f}, Decoration::None},
    {{.size = 1.5f, .thickness = 2.4f, .space = 8}, Decoration::Lines},
    {{.size = 1.5f, .thickness = 2.8f, .space = 5.5f}, Decoration::Frame},
};

// Adds lines or a frame to a name. margin: x at which the name begins; width: of the name. It stands between y = 8 and 34.
void Decorate(Drawing& d, Decoration decoration, float margin, float width) {
  switch (decoration) {
    case Decoration::None: break;
    case Decoration::Underline:
      d.Fill(Path::Polygon({{margin, 38}, {margin + width * .6f, 38}, {margin + width * .58f, 41}, {margin - 1, 41}}),
          colors::White.Alpha(.6f));
      break;
    case Decoration::Lines:  // above and below
      for (float y : {1.f, 39.f}) d.Fill(Path::Rectangle(margin, y, width, 2), colors::White.Alpha(.7f));
      break;
    case Decoration::Frame: d.Outline(Path::Rectangle(1.5f, 1.5f, width + margin * 2 - 3, 39, 8), 2.6f, colors::White); break;
  }
}

// Draws a brand's name in a style of its own. The name is white, so that a selected part can show it in another colour.
Sprite Brand(std::string_view name, float, Color) {
  const std::string word = Words(name);
  if (word.empty()) return {};
  const BrandStyle& style = brandStyles[TextHash(word) % std::size(brandStyles)];
  const float width = style.lettering.Width(word);
  const float margin = style.decoration == Decoration::Frame ? 12.f : 4;
  return {.size = {width + margin * 2, 44},
      .paint =
          [=](Drawing& d) {
            style.lettering.Write(d, word, {margin, 8}, colors::White);
            Decorate(d, style.decoration, margin, width);
          },
      .takesTextColor = true};
}

enum class BadgeShape { Round, Shield, Hexagon, Oval };

// Returns a badge's outline in a picture of 128 by 128. inset: from its edge
Path BadgeOutline(BadgeShape shape, float inset) {
  const float low = 8 + inset, high = 120 - inset;
  switch (shape) {
    case BadgeShape::Round: return Path::Circle(64, 64, 56 - inset);
    case BadgeShape::Shield:
      return Path()
          .Move(low + 4, low)
          .Line(high - 4, low)
          .Line(high - 4, 66)
          .Curve(high - 8, 104 - inset, 64, high + 2)
          .Curve(low + 8, 104 - inset, low + 4, 66);
    case BadgeShape::Hexagon:
      return Path::Polygon({{64, low - 4 + inset * .2f}, {high - 2, 36 + inset * .5f}, {high - 2, 92 - inset * .5f},
          {64, high + 4 - inset * .2f}, {low + 2, 92 - inset * .5f}, {low + 2, 36 + inset * .5f}});
    case BadgeShape::Oval: return Path::Rectangle(2 + inset, 30 + inset, 124 - inset * 2, 68 - inset * 2, 34 - inset);
  }
  return {};
}

struct Badge {
  BadgeShape shape;
  Color enamel;
  std::string initials;
  float lean;  // slant of the initials, see Lettering
};

const Color steel = Color::Hex(0xDCE3EA);

// Draws the initials in the middle of the badge, as large as it allows.
void WriteInitials(Drawing& d, const Badge& badge) {
  const float maxWidth = badge.shape == BadgeShape::Oval ? 88 : 72;
  Lettering lettering{.size = 2.6f, .thickness = 3, .lean = badge.lean};
  const float fittingSize = maxWidth / lettering.Width(badge.initials) * lettering.size;  // the width grows with the size
  lettering.size = std::min(2.8f, fittingSize);
  const float height = lettering.Height();
  const float x = 64 - lettering.Width(badge.initials) / 2, y = 64 - height / 2;
  lettering.Write(d, badge.initials, {x, y + 2.5f}, Color{0, 0, 0, .5f});  // a shadow
  lettering.Write(d, badge.initials, {x, y}, Paint::Down(steel.Lighter(.6f), steel.Darker(.12f), y, y + height));
}

void DrawBadge(Drawing& d, const Badge& badge) {
  // The rim consists of two rings. The inner one is shaded the other way round, so that the rim looks raised.
  d.Fill(BadgeOutline(badge.shape, 0), Paint::Down(steel.Lighter(.4f), steel.Darker(.45f), 8, 120));
  d.Fill(BadgeOutline(badge.shape, 5), Paint::Down(steel.Darker(.5f), steel.Lighter(.2f), 8, 120));
  const Path face = BadgeOutline(badge.shape, 8);
  d.Fill(face, Paint::Down(badge.enamel.Lighter(.22f), badge.enamel.Darker(.35f), 20, 110));
  WriteInitials(d, badge);
  d.Clip(face);
  d.Fill(Path().Move(0, 0).Line(128, 0).Line(128, 40).Curve(64, 62, 0, 40), Color{1, 1, 1, .1f});  // a reflection
  d.Clip({});
}

// Returns a maker's badge: enamel in a steel rim.
Sprite Maker(std::string_view name, float, Color) {
  if (name == "UNBRANDED") return *Sprites::Find("icon/wheel");
  const std::string initials = Initials(name);
  if (initials.empty()) return {};
  const uint32_t seed = TextHash(std::string(name));
  static constexpr uint32_t enamels[] = {0x17335E, 0x6E1420, 0x20262E, 0x14513C, 0x7A4A12, 0x3C2A66};
  // Different divisors keep the three choices independent.
  const Badge badge{.shape = BadgeShape(seed % 4),
      .enamel = Color::Hex(enamels[seed / 8 % std::size(enamels)]),
      .initials = initials,
      .lean = seed % 3 == 0 ? .15f : 0};
  return {.size = {128, 128}, .paint = [badge](Drawing& d) { DrawBadge(d, badge); }};
}

const SpriteFamily brandFamily("brand", &Brand);
const SpriteFamily makerFamily("maker", &Maker);

}  // namespace
}  // namespace content::brands

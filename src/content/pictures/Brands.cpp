// The names of companies that make car parts, as logos: "brand/NorvCustoms" shows "NORV CUSTOMS". GarageIcons.cpp gives the logos
// the names that the garage uses.
#include <cctype>
#include "content/pictures/Lettering.h"
#include "core/TextHash.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::brands {
namespace {

// Returns a name in capitals, with blanks between its words. Drops everything except letters.
std::string Words(std::string_view name) {
  const auto isCapital = [](char c) { return c >= 'A' && c <= 'Z'; };
  const auto isSmall = [](char c) { return c >= 'a' && c <= 'z'; };
  std::string words;
  for (size_t i = 0; i < name.size(); ++i) {
    const bool startsWord = i > 0 && isCapital(name[i]) && isSmall(name[i - 1]);
    if (startsWord) words += ' ';
    if (isCapital(name[i]) || isSmall(name[i])) words += char(std::toupper(name[i]));
  }
  return words;
}

enum class Decoration { None, Underline, Lines, Frame };
struct LogoStyle {
  Lettering lettering;
  Decoration decoration;
};
constexpr LogoStyle styles[] = {
    {{.size = 1.5f, .thickness = 2.8f, .lean = .22f, .space = 5.5f}, Decoration::Underline},
    {{.size = 1.5f, .thickness = 3.6f, .lean = .22f, .space = 5.5f}, Decoration::None},
    {{.size = 1.5f, .thickness = 2.4f, .space = 8}, Decoration::Lines},
    {{.size = 1.5f, .thickness = 2.8f, .space = 5.5f}, Decoration::Frame},
};

constexpr float logoHeight = 44;
constexpr float nameTop = 8;  // y; the name ends at about 34

// Paints a line with slanted ends below the first part of a name. left, width: of the name
void PaintUnderline(Drawing& d, float left, float width) {
  constexpr float top = 38, bottom = 41;
  const Path line = Path::Polygon({{left, top}, {left + width * .6f, top}, {left + width * .58f, bottom}, {left - 1, bottom}});
  d.Fill(line, colors::White.TimesAlpha(.6f));
}

// left, width: of the name
void Decorate(Drawing& d, Decoration decoration, float left, float width) {
  switch (decoration) {
    case Decoration::None: break;
    case Decoration::Underline: PaintUnderline(d, left, width); break;
    case Decoration::Lines:  // above and below the name
      for (float y : {1.f, 39.f}) d.Fill(Path::Rectangle(left, y, width, 2), colors::White.TimesAlpha(.7f));
      break;
    case Decoration::Frame:
      d.Outline(Path::Rectangle(1.5f, 1.5f, width + left * 2 - 3, 39, /*radius=*/8), /*thickness=*/2.6f, colors::White);
      break;
  }
}

// The logo is white, so that a selected part can show it in another colour.
Sprite Brand(std::string_view name, float /*number*/, Color /*color*/) {
  const std::string words = Words(name);
  if (words.empty()) return {};
  const LogoStyle& style = styles[TextHash(words) % std::size(styles)];
  const float width = style.lettering.Width(words);
  const float margin = style.decoration == Decoration::Frame ? 12.f : 4;  // on the left and on the right
  const auto paint = [=](Drawing& d) {
    style.lettering.Write(d, words, {margin, nameTop}, colors::White);
    Decorate(d, style.decoration, margin, width);
  };
  return {.size = {width + margin * 2, logoHeight}, .paint = paint, .takesTextColor = true};
}

const SpriteFamily brandFamily("brand", &Brand);

}  // namespace
}  // namespace content::brands

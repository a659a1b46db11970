// Logos of companies that make cars and parts, from their names: "Garage/customizeLogo_Veyrant" is a word,
// "Garage/manufacturerLogo_Trion" a badge with initials. Also titles of films.
#include <cctype>
#include "content/pictures/Lettering.h"
#include "core/TextHash.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::brands {
namespace {

std::string Words(std::string_view name) {  // "NorvCustoms": NORV CUSTOMS
  std::string words;
  for (size_t i = 0; i < name.size(); ++i) {
    const bool starts = i > 0 && std::isupper((unsigned char)name[i]) && std::islower((unsigned char)name[i - 1]);
    if (starts) words += ' ';
    if (std::isalpha((unsigned char)name[i])) words += char(std::toupper((unsigned char)name[i]));
  }
  return words;
}
std::string Initials(std::string_view name) {  // the last three at most
  std::string capitals;
  for (char c : name)
    if (std::isupper((unsigned char)c)) capitals += c;
  return capitals.empty() ? Words(name).substr(0, 1) : capitals.substr(std::max<size_t>(capitals.size(), 3) - 3);
}

// A brand's name in one of four styles. Plain, so that a selected part can show it in another colour.
Sprite Brand(std::string_view name, float, Color) {
  const std::string word = Words(name);
  if (word.empty()) return {};
  const int style = int(TextHash(word) % 4);
  static constexpr Lettering styles[] = {
      {.size = 1.5f, .thickness = 2.8f, .lean = .22f, .space = 5.5f},
      {.size = 1.5f, .thickness = 3.6f, .lean = .22f, .space = 5.5f},
      {.size = 1.5f, .thickness = 2.4f, .space = 8},
      {.size = 1.5f, .thickness = 2.8f, .space = 5.5f},
  };
  const Lettering lettering = styles[style];
  const float width = lettering.Width(word), margin = style == 3 ? 12.f : 4;
  return {.size = {width + margin * 2, 44},
      .paint =
          [=](Drawing& d) {
            const Color white;
            lettering.Write(d, word, {margin, 8}, white);
            if (style == 0)
              d.Fill(Path::Polygon({{margin, 38}, {margin + width * .6f, 38}, {margin + width * .58f, 41}, {margin - 1, 41}}),
                  white.Alpha(.6f));
            if (style == 2)
              for (float y : {1.f, 39.f}) d.Fill(Path::Rectangle(margin, y, width, 2), white.Alpha(.7f));
            if (style == 3) d.Outline(Path::Rectangle(1.5f, 1.5f, width + margin * 2 - 3, 39, 8), 2.6f, white);
          },
      .plain = true};
}

// An enamel badge in a steel rim.
Sprite Maker(std::string_view name, float, Color) {
  if (name == "UNBRANDED") return *Sprites::Find("icon/wheel");
  const std::string initials = Initials(name);
  if (initials.empty()) return {};
  const uint32_t seed = TextHash(std::string(name));
  static constexpr uint32_t enamels[] = {0x17335E, 0x6E1420, 0x20262E, 0x14513C, 0x7A4A12, 0x3C2A66};
  const Color enamel = Color::Hex(enamels[seed / 8 % 6]), steel = Color::Hex(0xDCE3EA);
  return {.size = {128, 128}, .paint = [=](Drawing& d) {
            auto rim = [&](float inset) {
              const float a = 8 + inset, b = 120 - inset;
              switch (seed % 4) {
                case 0: return Path::Circle(64, 64, 56 - inset);
                case 1:
                  return Path()
                      .Move(a + 4, a)
                      .Line(b - 4, a)
                      .Line(b - 4, 66)
                      .Curve(b - 8, 104 - inset, 64, b + 2)
                      .Curve(a + 8, 104 - inset, a + 4, 66);
                case 2:
                  return Path::Polygon({{64, a - 4 + inset * .2f}, {b - 2, 36 + inset * .5f}, {b - 2, 92 - inset * .5f},
                      {64, b + 4 - inset * .2f}, {a + 2, 92 - inset * .5f}, {a + 2, 36 + inset * .5f}});
                default: return Path::Rectangle(2 + inset, 30 + inset, 124 - inset * 2, 68 - inset * 2, 34 - inset);
              }
            };
            d.Fill(rim(0), Paint::Down(steel.Lighter(.4f), steel.Darker(.45f), 8, 120));
            d.Fill(rim(5), Paint::Down(steel.Darker(.5f), steel.Lighter(.2f), 8, 120));
            d.Fill(rim(8), Paint::Down(enamel.Lighter(.22f), enamel.Darker(.35f), 20, 110));
            Lettering lettering{2.6f, 3, seed % 3 == 0 ? .15f : 0, 5};
            lettering.size = std::min(2.8f, (seed % 4 == 3 ? 88 : 72) / lettering.Width(initials) * lettering.size);
            const float height = (14 + lettering.thickness) * lettering.size, x = 64 - lettering.Width(initials) / 2,
                        y = 64 - height / 2;
            lettering.Write(d, initials, {x, y + 2.5f}, Color{0, 0, 0, .5f});
            lettering.Write(d, initials, {x, y}, Paint::Down(steel.Lighter(.6f), steel.Darker(.12f), y, y + height));
            d.Clip(rim(8));
            d.Fill(Path().Move(0, 0).Line(128, 0).Line(128, 40).Curve(64, 62, 0, 40), Color{1, 1, 1, .1f});
            d.Clip({});
          }};
}

// The title of a film: "film/ombrel6" is the sixth of its series.
Sprite Film(std::string_view name, float number, Color) {
  const std::string title(name), sequel = std::to_string(int(number));
  if (title.empty()) return {};
  return {.size = {360, 120}, .paint = [=](Drawing& d) {
            const Color yellow = Color::Hex(0xFFDA00), white;
            Lettering lettering{3.4f, 3, .22f, 5};
            lettering.size = std::min(lettering.size, lettering.size * 230 / lettering.Width(title));
            const float height = (14 + lettering.thickness) * lettering.size, end = 10 + lettering.Width(title);
            lettering.Write(d, title, {10, 90 - height}, Paint::Down(white, white.Darker(.25f), 90 - height, 90));
            Lettering{4.6f, 3.4f, .22f}.Write(d, sequel, {end + 8, 8}, Paint::Down(yellow, yellow.Darker(.2f), 8, 90));
            d.Fill(Path::Polygon({{6, 104}, {end + 62, 104}, {end + 60, 111}, {4, 111}}), yellow);
          }};
}

const SpriteFamily brandFamily("brand", &Brand);
const SpriteFamily makerFamily("maker", &Maker);
const SpriteFamily filmFamily("film", &Film);

}  // namespace
}  // namespace content::brands

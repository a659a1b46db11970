// Flags of countries, simple as a small picture needs them: "flag/de". Where none is drawn, two stripes and the country's letters.
#include <array>
#include "content/pictures/Lettering.h"
#include "core/TextHash.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::flags {
namespace {

// How the field is divided, in which colours, and what lies on it.
enum Field : char { Rows = 'r', Columns = 'c', Cross = '+' };  // a cross that stands left of the middle
enum Sign : char {
  None = ' ',
  Disc = 'o',
  Star = '*',
  Moon = ')',
  Wedge = '>',
  Stripes = '=',
  Saltire = 'x',
  Leaf = 'l',
  Canton = 'c'
};
struct Flag {
  std::string_view code;
  Field field;
  std::array<uint32_t, 3> colours;
  Sign sign = None;
  uint32_t signColour = 0;
};

constexpr uint32_t white = 0xFFFFFF;
constexpr uint32_t red = 0xD52B1E;
constexpr uint32_t blue = 0x1F4FA0;
constexpr uint32_t green = 0x11814A;
constexpr uint32_t yellow = 0xFFCD00;
constexpr uint32_t black = 0x151515;
constexpr uint32_t sky = 0x6CACE4;
constexpr uint32_t navy = 0x10296B;
constexpr uint32_t orange = 0xF47A2A;

constexpr Flag flags[] = {
    {"ar", Rows, {sky, white, sky}, Disc, yellow},
    {"at", Rows, {red, white, red}},
    {"au", Rows, {navy, navy, navy}, Star, white},
    {"be", Columns, {black, yellow, red}},
    {"br", Rows, {green, green, green}, Disc, yellow},
    {"bg", Rows, {white, green, red}},
    {"ca", Columns, {red, white, red}, Leaf, red},
    {"ch", Rows, {red, red, red}, Stripes, white},
    {"cl", Rows, {white, white, red}, Canton, blue},
    {"cn", Rows, {red, red, red}, Star, yellow},
    {"co", Rows, {yellow, blue, red}},
    {"cz", Rows, {white, white, red}, Wedge, blue},
    {"de", Rows, {black, red, yellow}},
    {"dk", Cross, {red, white, white}},
    {"ee", Rows, {blue, black, white}},
    {"es", Rows, {red, yellow, red}},
    {"fi", Cross, {white, blue, blue}},
    {"fr", Columns, {blue, white, red}},
    {"gb", Rows, {navy, navy, navy}, Saltire, red},
    {"gr", Rows, {blue, white, blue}},
    {"hu", Rows, {red, white, green}},
    {"id", Rows, {red, red, white}},
    {"ie", Columns, {green, white, orange}},
    {"in", Rows, {orange, white, green}, Disc, blue},
    {"is", Cross, {blue, white, red}},
    {"it", Columns, {green, white, red}},
    {"jp", Rows, {white, white, white}, Disc, red},
    {"kr", Rows, {white, white, white}, Disc, blue},
    {"lt", Rows, {yellow, green, red}},
    {"lu", Rows, {red, white, sky}},
    {"lv", Rows, {0x9E3039, white, 0x9E3039}},
    {"mx", Columns, {green, white, red}, Disc, 0x8A6A34},
    {"nl", Rows, {red, white, blue}},
    {"no", Cross, {red, white, navy}},
    {"nz", Rows, {navy, navy, navy}, Star, red},
    {"pe", Columns, {red, white, red}},
    {"ph", Rows, {blue, blue, red}, Wedge, white},
    {"pl", Rows, {white, white, red}},
    {"pt", Columns, {green, red, red}, Disc, yellow},
    {"ro", Columns, {blue, yellow, red}},
    {"ru", Rows, {white, blue, red}},
    {"se", Cross, {blue, yellow, yellow}},
    {"sg", Rows, {red, red, white}, Moon, white},
    {"si", Rows, {white, blue, red}},
    {"th", Rows, {red, blue, red}},
    {"tr", Rows, {red, red, red}, Moon, white},
    {"tw", Rows, {red, red, red}, Star, white},
    {"ua", Rows, {blue, blue, yellow}},
    {"us", Rows, {red, white, red}, Stripes, blue},
    {"vn", Rows, {red, red, red}, Star, yellow},
    {"za", Rows, {red, white, blue}, Wedge, green},
};

constexpr float width = 60, height = 40;

void PaintField(Drawing& d, const Flag& flag) {
  const Colour first = Colour::Hex(flag.colours[0]);
  if (flag.field == Cross) {
    d.Fill(Path::Rectangle(0, 0, width, height), first);
    for (int i : {1, 2}) {
      const Colour colour = Colour::Hex(flag.colours[size_t(i)]);
      const float thick = i == 1 ? 10.f : 5.f;
      d.Fill(Path::Rectangle(21 - thick / 2, 0, thick, height), colour);
      d.Fill(Path::Rectangle(0, 20 - thick / 2, width, thick), colour);
    }
    return;
  }
  // Two equal colours in a row are halves of the field, not thirds.
  const auto& c = flag.colours;
  const bool isHalves = (c[0] == c[1]) != (c[1] == c[2]);
  for (int i = 0; i < 3; ++i) {
    const float from = isHalves && i == 2 && c[0] == c[1] ? .5f : float(i) / 3;
    const Colour colour = Colour::Hex(c[size_t(i)]);
    if (flag.field == Rows) d.Fill(Path::Rectangle(0, from * height, width, height * (1 - from)), colour);
    else d.Fill(Path::Rectangle(from * width, 0, width * (1 - from), height), colour);
  }
}

void PaintSign(Drawing& d, const Flag& flag) {
  const Colour colour = Colour::Hex(flag.signColour), ground = Colour::Hex(flag.colours[0]), plain = Colour::Hex(white);
  const bool isUsa = flag.code == "us";
  switch (flag.sign) {
    case None: break;
    case Disc:
      d.Fill(Path::Circle(
                 width / 2, height / 2, flag.colours[0] == flag.colours[2] && flag.colours[0] == flag.colours[1] ? 11.f : 5.5f),
          colour);
      break;
    case Star: d.Fill(Path::Star(flag.signColour == white ? 30.f : 18.f, 20, 11, 4.4f), colour); break;
    case Moon:
      d.Fill(Path::Circle(20, 20, 10), colour);
      d.Fill(Path::Circle(24, 20, 8), ground);
      d.Fill(Path::Star(34, 20, 5, 2), colour);
      break;
    case Wedge: d.Fill(Path::Of({{0, 0}, {26, 20}, {0, 40}}), colour); break;
    case Canton:
      d.Fill(Path::Rectangle(0, 0, 20, 20), colour);
      d.Fill(Path::Star(10, 10, 6, 2.4f), plain);
      break;
    case Leaf: d.Fill(Path::Star(30, 20, 10, 5), colour); break;
    case Saltire:
      for (auto [thick, tint] : {std::pair(9.f, plain), std::pair(3.5f, colour)}) {
        d.Stroke(Path::Of({{0, 0}, {60, 40}}), thick, tint, 0, false);
        d.Stroke(Path::Of({{60, 0}, {0, 40}}), thick, tint, 0, false);
      }
      for (auto [thick, tint] : {std::pair(13.f, plain), std::pair(7.f, colour)}) {
        d.Fill(Path::Rectangle(30 - thick / 2, 0, thick, height), tint);
        d.Fill(Path::Rectangle(0, 20 - thick / 2, width, thick), tint);
      }
      break;
    case Stripes:
      if (!isUsa) {
        d.Fill(Path::Rectangle(26, 9, 8, 22), colour);
        return d.Fill(Path::Rectangle(19, 16, 22, 8), colour);
      }
      for (int i = 0; i < 13; ++i)
        d.Fill(Path::Rectangle(0, float(i) * height / 13, width, height / 13 + .1f), i % 2 ? plain : ground);
      d.Fill(Path::Rectangle(0, 0, 26, height * 7 / 13), colour);
      for (int i = 0; i < 15; ++i) d.Fill(Path::Circle(4 + float(i % 5) * 4.5f, 4 + float(i / 5) * 6.5f, 1), plain);
  }
}

void PaintLetters(Drawing& d, const std::string& code) {
  static constexpr uint32_t fields[] = {red, blue, green, navy, 0x7A2F8A, 0x0F7C80};
  const uint32_t seed = TextHash(code);
  d.Fill(Path::Rectangle(0, 0, width, height), Colour::Hex(fields[seed % 6]));
  for (float y : {0.f, height - 5}) d.Fill(Path::Rectangle(0, y, width, 5), Colour::Hex(seed / 6 % 2 ? yellow : white));
  const Lettering hand{1.3f, 3.4f};
  hand.Write(d, code, {(width - hand.Width(code)) / 2, 9}, Colour::Hex(white));
}

Sprite FlagOf(std::string_view code, float, Colour) {
  const auto flag = std::ranges::find(flags, code, &Flag::code);
  if (flag == std::end(flags)) {
    if (code.size() != 2 || !std::ranges::all_of(code, [](char c) { return c >= 'a' && c <= 'z'; })) return {};
    return {Sprite::Icon, {width, height}, 0, 1,
        [letters = std::string{char(code[0] - 32), char(code[1] - 32)}](Drawing& d) { PaintLetters(d, letters); }};
  }
  return {Sprite::Icon, {width, height}, 0, 1, [flag](Drawing& d) {
            PaintField(d, *flag);
            PaintSign(d, *flag);
          }};
}

const SpriteFamily flagFamily("flag", &FlagOf);

}  // namespace
}  // namespace content::flags

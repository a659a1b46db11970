// Flags of countries, as simple as a small picture needs them: "flag/de". FlagWords.cpp describes each one in words; FlagWords.h
// explains all letters.
#include <map>
#include "content/pictures/FlagWords.h"
#include "engine/core/Split.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::flags {
namespace {

constexpr float width = 60, height = 40;

Color ColorOf(char letter) {
  static const std::map<char, uint32_t> colors{
      {'w', 0xFFFFFF},  // white
      {'r', 0xD52B1E},  // red
      {'b', 0x1F4FA0},  // blue
      {'g', 0x11814A},  // green
      {'y', 0xFFCD00},  // yellow
      {'k', 0x151515},  // black
      {'s', 0x6CACE4},  // sky blue
      {'n', 0x10296B},  // navy
      {'o', 0xF47A2A},  // orange
      {'m', 0x8E2438},  // maroon
      {'t', 0x1FA3B5},  // turquoise
      {'a', 0x8A6A34},  // amber
  };
  return Color::Hex(colors.at(letter));
}

void PaintCross(Drawing& d, float x, float thickness, Color color) {
  d.Fill(Path::Rectangle(x - thickness / 2, 0, thickness, height), color);
  d.Fill(Path::Rectangle(0, (height - thickness) / 2, width, thickness), color);
}

enum class Diagonal { Rising, Falling };
void PaintDiagonal(Drawing& d, Diagonal diagonal, float thickness, Color color) {
  const bool rises = diagonal == Diagonal::Rising;
  d.Stroke(Path::Polygon({{0, rises ? height : 0}, {width, rises ? 0 : height}}), thickness, color);
}

void PaintUnion(Drawing& d) {
  d.Fill(Path::Rectangle(0, 0, width, height), ColorOf('n'));
  for (auto [thickness, color] : {std::pair(9.f, 'w'), std::pair(3.5f, 'r')})
    for (Diagonal diagonal : {Diagonal::Falling, Diagonal::Rising}) PaintDiagonal(d, diagonal, thickness, ColorOf(color));
  PaintCross(d, width / 2, 13, ColorOf('w'));
  PaintCross(d, width / 2, 7, ColorOf('r'));
}

// ---- fields. Later colours are painted over earlier ones.

void PaintRows(Drawing& d, std::span<const Color> colors) {
  for (size_t i = 0; i < colors.size(); ++i)
    d.Fill(Path::Rectangle(0, float(i) / float(colors.size()) * height, width, height), colors[i]);
}

void PaintColumns(Drawing& d, std::span<const Color> colors) {
  for (size_t i = 0; i < colors.size(); ++i)
    d.Fill(Path::Rectangle(float(i) / float(colors.size()) * width, 0, width, height), colors[i]);
}

void PaintQuarters(Drawing& d, std::span<const Color> colors) {
  for (size_t i = 0; i < colors.size(); ++i)
    d.Fill(Path::Rectangle(i % 2 ? width / 2 : 0, i / 2 ? height / 2 : 0, width / 2, height / 2), colors[i]);
}

// Paints the upper half in the first colour and the lower one in the second. diagonal: the border between them
void PaintHalves(Drawing& d, std::span<const Color> colors, Diagonal diagonal) {
  const float topX = diagonal == Diagonal::Rising ? width : 0;
  d.Fill(Path::Rectangle(0, 0, width, height), colors[0]);
  d.Fill(Path::Polygon({{topX, 0}, {width, height}, {0, height}}), colors[1]);
}

void PaintCrossField(Drawing& d, std::span<const Color> colors, float x) {
  d.Fill(Path::Rectangle(0, 0, width, height), colors[0]);
  for (size_t i = 1; i < colors.size(); ++i) {
    const float thickness = 15 - 5 * float(i);  // the second cross is thinner, and lies on the first one
    PaintCross(d, x, thickness, colors[i]);
  }
}

void PaintField(Drawing& d, char kind, std::string_view letters) {
  constexpr float northernCrossX = 21;
  std::vector<Color> colors;
  for (char letter : letters) colors.push_back(ColorOf(letter));
  switch (kind) {
    case '-': PaintRows(d, colors); break;
    case '|': PaintColumns(d, colors); break;
    case '%': PaintQuarters(d, colors); break;
    case '/': PaintHalves(d, colors, Diagonal::Rising); break;
    case '~': PaintHalves(d, colors, Diagonal::Falling); break;
    case '+': PaintCrossField(d, colors, northernCrossX); break;
    case '#': PaintCrossField(d, colors, width / 2); break;
    default: throw std::invalid_argument(std::string("unknown field of a flag: ") + kind);
  }
}

// ---- symbols

// Places of symbols that aren't in the middle.
const std::map<char, Vector2> symbolPositions{
    {'h', {9, 20}},
    {'l', {20, 20}},
    {'f', {45, 20}},
    {'u', {30, 7}},
    {'c', {14, 10}},
    {'d', {14, 30}},
    {'g', {46, 10}},
    {'p', {45, 30}},
};

// PaintShape, PaintGroup and PaintPartOfField know different kinds of symbols. They return false for a kind that they don't know.
// earlierOnes: number of symbols of the same kind that the flag already has; each is smaller than the one before

bool PaintShape(Drawing& d, char kind, Vector2 center, Color color, float earlierOnes) {
  const float x = center.x, y = center.y;
  const auto fill = [&](const Path& path) {
    d.Fill(path, color);
    return true;
  };
  switch (kind) {
    // discs
    case 'o': return fill(Path::Circle(x, y, 5.5f));
    case 'O': return fill(Path::Circle(x, y, 11));
    case 'y': return fill(Path::Arc(x, y, 11, 90, 270));

    // stars
    case 's': return fill(Path::Star(x, y, 6.5f, 2.6f));
    case 'S': return fill(Path::Star(x, y, 12, 4.8f));
    case '3': return fill(Path::Star(x, y, 13, 3, 3));
    case '6': return fill(Path::Star(x, y, 8, 4.6f, 6));
    case 'j': return fill(Path::Star(x, y, 7.5f, 5, 14));
    case 'l': return fill(Path::Star(x, y, 9, 4.5f));

    // diamonds
    case 'k': return fill(Path::Polygon({{x, y - 7}, {x + 5, y}, {x, y + 7}, {x - 5, y}}));
    case 'K': return fill(Path::Polygon({{x, y - 16}, {x + 25, y}, {x, y + 16}, {x - 25, y}}));

    case '^': {  // a mountain, a tree
      const float halfWidth = 10 - 2 * earlierOnes;
      return fill(Path::Polygon({{x, y - 12 + 4 * earlierOnes}, {x + halfWidth, y + 9}, {x - halfWidth, y + 9}}));
    }
    case 'v':  // a coat of arms
      return fill(
          Path().Move(x - 5, y - 6).Line(x + 5, y - 6).Line(x + 5, y).Curve(x + 5, y + 5, x, y + 7).Curve(x - 5, y + 5, x - 5, y));
    case 'e':  // a bird with open wings
      return fill(Path::Polygon({{x, y - 8}, {x + 2, y - 4}, {x + 10, y - 7}, {x + 7, y + 2}, {x + 2, y + 3}, {x + 4, y + 8},
          {x - 4, y + 8}, {x - 2, y + 3}, {x - 7, y + 2}, {x - 10, y - 7}, {x - 2, y - 4}}));
    case 'm':  // a moon that holds a star
      d.Stroke(Path::Arc(x - 3, y, 7, 130, 410), 3, color);
      return fill(Path::Star(x + 4, y, 4, 1.6f));
    case '+':  // a cross that doesn't reach the flag's edge
      fill(Path::Rectangle(x - 3, y - 9, 6, 18));
      return fill(Path::Rectangle(x - 9, y - 3, 18, 6));
    case '=':  // writing, and a sword below it
      fill(Path::Rectangle(x - 14, y - 8, 28, 8, 2));
      return fill(Path::Rectangle(x - 12, y + 5, 24, 2));
    default: return false;
  }
}

// Paints several stars or dots.
bool PaintGroup(Drawing& d, char kind, Vector2 center, Color color) {
  const auto stars = [&](std::initializer_list<Vector2> offsets, float size) {
    for (Vector2 offset : offsets) d.Fill(Path::Star(center.x + offset.x, center.y + offset.y, size, size * .5f), color);
    return true;
  };
  switch (kind) {
    case '.': return stars({{-12, 0}, {0, 0}, {12, 0}}, 4);                   // a row
    case 'n': return stars({{0, -8}, {-6, -1}, {6, -3}, {0, 8}}, 3.2f);       // the Southern Cross
    case ':': return stars({{-20, -12}, {20, -12}, {-20, 12}, {20, 12}}, 4);  // one in each corner
    case 'c':                                                                 // a ring of dots
      for (int i = 0; i < 8; ++i) {
        const float angle = float(i) * .785f;  // an eighth of a turn
        d.Fill(Path::Circle(center.x + 7 * std::sin(angle), center.y + 7 * std::cos(angle), 1.5f), color);
      }
      return true;
    case '&':  // rows in the canton
      for (int i = 0; i < 15; ++i) d.Fill(Path::Circle(4 + float(i % 5) * 4.5f, 4 + float(i / 5) * 6.5f, 1), color);
      return true;
    default: return false;
  }
}

// Paints areas and lines that reach the flag's edge.
bool PaintPartOfField(Drawing& d, char kind, float x, Color color, float earlierOnes) {
  const auto fill = [&](const Path& path) {
    d.Fill(path, color);
    return true;
  };
  // A triangle whose base is the left or the right edge.
  const auto triangle = [&](float baseX, float tipX) {
    return fill(Path::Polygon({{baseX, 2 * earlierOnes}, {tipX, height / 2}, {baseX, height - 2 * earlierOnes}}));
  };
  switch (kind) {
    case 't': return triangle(0, 27 - 5 * earlierOnes);        // at the left edge
    case 'T': return triangle(width, 33 + 5 * earlierOnes);    // at the right edge
    case '>': return triangle(0, width - 5 * earlierOnes);     // from the left edge to the right one
    case 'b': return fill(Path::Rectangle(0, 0, 16, height));  // a bar at the left edge
    case 'z':                                                  // a bar with a serrated edge
      return fill(Path::Polygon({{0, 0}, {16, 0}, {22, 4}, {16, 8}, {22, 12}, {16, 16}, {22, 20}, {16, 24}, {22, 28}, {16, 32},
          {22, 36}, {16, 40}, {0, 40}}));
    case 'q': return fill(Path::Rectangle(0, 0, 27, height * 7 / 13));  // the canton, over seven of 13 stripes, as in the USA
    case 'i': return fill(Path::Rectangle(x - 4, 0, 8, height));        // an upright bar
    case 'B':                                                           // a border
      return fill(Path::Rectangle(0, 0, width, height).Append(Path::Rectangle(5, 5, width - 10, height - 10)));
    case 'I': PaintCross(d, x, 6, color); return true;
    case 'd': PaintDiagonal(d, Diagonal::Rising, 13 - 5 * earlierOnes, color); return true;
    case 'D': PaintDiagonal(d, Diagonal::Falling, 13 - 5 * earlierOnes, color); return true;
    case 'x':  // both diagonals
      for (Diagonal diagonal : {Diagonal::Falling, Diagonal::Rising}) PaintDiagonal(d, diagonal, 7, color);
      return true;
    default: return false;
  }
}

// Paints a symbol from its kind, colour and place: "swd" is a star (s) in white (w), below the canton (d).
void PaintSymbol(Drawing& d, std::string_view word, float earlierOnes) {
  const char kind = word[0];
  if (kind == 'U') return PaintUnion(d);
  if (kind == 'u') {  // a small Union Jack in the canton, the upper left quarter
    const Affine previousTransform = std::exchange(d.transform, d.transform * Affine({.5f, 0}, {0, .5f}, {0, 0}));
    PaintUnion(d);
    d.transform = previousTransform;
    return;
  }
  const Color color = word.size() > 1 ? ColorOf(word[1]) : Color();
  const Vector2 center = word.size() > 2 ? symbolPositions.at(word[2]) : Vector2(width, height) / 2.f;
  const bool isKnown = PaintShape(d, kind, center, color, earlierOnes) || PaintGroup(d, kind, center, color) ||
      PaintPartOfField(d, kind, center.x, color, earlierOnes);
  if (!isKnown) throw std::invalid_argument("unknown symbol of a flag: " + std::string(word));
}

void PaintFlag(Drawing& d, std::string_view words) {
  std::string painted;  // the kinds of the words so far
  for (const std::string& word : engine::Split(words, ' ')) {
    if (painted.empty()) PaintField(d, word[0], std::string_view(word).substr(1));
    else PaintSymbol(d, word, float(std::ranges::count(painted, word[0])));
    painted += word[0];
  }
}

Sprite FlagOf(std::string_view code, float, Color) {
  if (code.size() != 2) return {};
  const std::span<const Flag> flags = AllFlags();
  const auto flag = std::ranges::find_if(flags, [&](const Flag& one) { return one.codes.find(code) != one.codes.npos; });
  if (flag == flags.end()) return {};
  return {.size = {width, height}, .paint = [words = flag->words](Drawing& d) { PaintFlag(d, words); }};
}

const SpriteFamily flagFamily("flag", &FlagOf);

}  // namespace
}  // namespace content::flags

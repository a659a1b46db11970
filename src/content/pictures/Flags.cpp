// Paints the flags of countries, as simple as a small picture needs them: "flag/de". FlagWords.h explains the letters that describe
// a flag.
#include <map>
#include <ranges>
#include "content/pictures/FlagWords.h"
#include "engine/core/Split.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::flags {
namespace {

constexpr float width = 60;   // x is 0 at the left edge
constexpr float height = 40;  // y is 0 at the top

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

void PaintBothDiagonals(Drawing& d, float thickness, Color color) {
  PaintDiagonal(d, Diagonal::Falling, thickness, color);
  PaintDiagonal(d, Diagonal::Rising, thickness, color);
}

void PaintUnionJack(Drawing& d) {
  const Color navy = ColorOf('n'), white = ColorOf('w'), red = ColorOf('r');
  d.Fill(Path::Rectangle(0, 0, width, height), navy);
  PaintBothDiagonals(d, 9, white);
  PaintBothDiagonals(d, 3.5f, red);
  PaintCross(d, width / 2, 13, white);
  PaintCross(d, width / 2, 7, red);
}

// ---- fields. Rows, columns and halves also fill the area of the later colours, which are painted over them; so no gaps show.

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
    const float thickness = 15 - 5 * float(i);  // 10 for the first cross, 5 for the second one, which lies on it
    PaintCross(d, x, thickness, colors[i]);
  }
}

// Paints a field from its word: "-wr" is a white row over a red one.
void PaintField(Drawing& d, std::string_view word) {
  constexpr float nordicCrossX = 21;  // left of the middle, as on the flags of northern Europe
  const char kind = word[0];
  std::vector<Color> colors;
  for (char letter : word.substr(1)) colors.push_back(ColorOf(letter));

  switch (kind) {
    case '-': PaintRows(d, colors); break;
    case '|': PaintColumns(d, colors); break;
    case '%': PaintQuarters(d, colors); break;
    case '/': PaintHalves(d, colors, Diagonal::Rising); break;
    case '~': PaintHalves(d, colors, Diagonal::Falling); break;
    case '+': PaintCrossField(d, colors, nordicCrossX); break;
    case '#': PaintCrossField(d, colors, width / 2); break;
    default: throw std::invalid_argument(std::string("unknown field of a flag: ") + kind);
  }
}

// ---- symbols

// Places of symbols that aren't in the middle.
const std::map<char, Vector2> symbolPositions{
    {'h', {9, 20}},   // at the left edge
    {'l', {20, 20}},  // left of the middle
    {'f', {45, 20}},  // on the right
    {'u', {30, 7}},   // above the middle
    {'c', {14, 10}},  // in the canton, the upper left quarter
    {'d', {14, 30}},  // below the canton
    {'g', {46, 10}},  // upper right
    {'p', {45, 30}},  // lower right
};

// The next functions each know some kinds of symbols, and return false for all others.
// repetition: 0 for the first symbol of its kind on a flag, 1 for the second one, and so on. Some kinds shrink with each
// repetition, so that the earlier symbols stay visible around the later ones.

// Paints a single shape round a point.
bool PaintShape(Drawing& d, char kind, Vector2 center, Color color, float repetition) {
  const float x = center.x, y = center.y;
  const auto fill = [&](const Path& path) { d.Fill(path, color); };
  switch (kind) {
    // discs
    case 'o': fill(Path::Circle(x, y, 5.5f)); break;
    case 'O': fill(Path::Circle(x, y, 11)); break;
    case 'y': fill(Path::Arc(x, y, 11, 90, 270)); break;

    // stars
    case 's': fill(Path::Star(x, y, 6.5f, 2.6f)); break;
    case 'S': fill(Path::Star(x, y, 12, 4.8f)); break;
    case '3': fill(Path::Star(x, y, 13, 3, 3)); break;
    case '6': fill(Path::Star(x, y, 8, 4.6f, 6)); break;
    case 'j': fill(Path::Star(x, y, 7.5f, 5, 14)); break;
    case 'l': fill(Path::Star(x, y, 9, 4.5f)); break;

    // diamonds
    case 'k': fill(Path::Polygon({{x, y - 7}, {x + 5, y}, {x, y + 7}, {x - 5, y}})); break;
    case 'K': fill(Path::Polygon({{x, y - 16}, {x + 25, y}, {x, y + 16}, {x - 25, y}})); break;

    case '^': {  // a mountain, a tree
      const float top = y - 12 + 4 * repetition, foot = y + 9, halfWidth = 10 - 2 * repetition;
      fill(Path::Polygon({{x, top}, {x + halfWidth, foot}, {x - halfWidth, foot}}));
      break;
    }
    case 'v':  // a coat of arms
      fill(Path().Move(x - 5, y - 6).Line(x + 5, y - 6).Line(x + 5, y).Curve(x + 5, y + 5, x, y + 7).Curve(x - 5, y + 5, x - 5, y));
      break;
    case 'e':  // a bird with open wings
      fill(Path::Polygon({{x, y - 8}, {x + 2, y - 4}, {x + 10, y - 7}, {x + 7, y + 2}, {x + 2, y + 3}, {x + 4, y + 8},
          {x - 4, y + 8}, {x - 2, y + 3}, {x - 7, y + 2}, {x - 10, y - 7}, {x - 2, y - 4}}));
      break;
    case 'm':  // a moon that holds a star
      d.Stroke(Path::Arc(x - 3, y, 7, 130, 410), 3, color);
      fill(Path::Star(x + 4, y, 4, 1.6f));
      break;
    case '+':  // a cross that doesn't reach the flag's edge
      fill(Path::Rectangle(x - 3, y - 9, 6, 18));
      fill(Path::Rectangle(x - 9, y - 3, 18, 6));
      break;
    case '=':  // writing, and a sword below it
      fill(Path::Rectangle(x - 14, y - 8, 28, 8, 2));
      fill(Path::Rectangle(x - 12, y + 5, 24, 2));
      break;
    default: return false;
  }
  return true;
}

// Paints several stars or dots.
bool PaintGroup(Drawing& d, char kind, Vector2 center, Color color) {
  const auto stars = [&](std::initializer_list<Vector2> offsets, float size) {
    for (Vector2 offset : offsets) d.Fill(Path::Star(center.x + offset.x, center.y + offset.y, size, size * .5f), color);
  };
  switch (kind) {
    case '.': stars({{-12, 0}, {0, 0}, {12, 0}}, 4); break;                   // a row
    case 'n': stars({{0, -8}, {-6, -1}, {6, -3}, {0, 8}}, 3.2f); break;       // the Southern Cross
    case ':': stars({{-20, -12}, {20, -12}, {-20, 12}, {20, 12}}, 4); break;  // one in each corner
    case 'c':                                                                 // a ring of dots
      for (int i = 0; i < 8; ++i) {
        const float angle = float(i) * .785f;  // an eighth of a turn
        d.Fill(Path::Circle(center.x + 7 * std::sin(angle), center.y + 7 * std::cos(angle), 1.5f), color);
      }
      break;
    case '&':  // three rows of five dots in the canton
      for (int i = 0; i < 15; ++i) d.Fill(Path::Circle(4 + float(i % 5) * 4.5f, 4 + float(i / 5) * 6.5f, 1), color);
      break;
    default: return false;
  }
  return true;
}

// Paints areas and lines that reach the flag's edge.
bool PaintSymbolAtEdge(Drawing& d, char kind, float x, Color color, float repetition) {
  const auto fill = [&](const Path& path) { d.Fill(path, color); };
  // Fills a triangle whose base is the left or the right edge.
  const auto fillTriangle = [&](float baseX, float tipX) {
    fill(Path::Polygon({{baseX, 2 * repetition}, {tipX, height / 2}, {baseX, height - 2 * repetition}}));
  };
  const float diagonalThickness = 13 - 5 * repetition;
  switch (kind) {
    case 't': fillTriangle(0, 27 - 5 * repetition); break;      // at the left edge
    case 'T': fillTriangle(width, 33 + 5 * repetition); break;  // at the right edge
    case '>': fillTriangle(0, width - 5 * repetition); break;   // from the left edge to the right one
    case 'b': fill(Path::Rectangle(0, 0, 16, height)); break;   // a bar at the left edge
    case 'z':                                                   // a bar with a serrated edge
      fill(Path::Polygon({{0, 0}, {16, 0}, {22, 4}, {16, 8}, {22, 12}, {16, 16}, {22, 20}, {16, 24}, {22, 28}, {16, 32}, {22, 36},
          {16, 40}, {0, 40}}));
      break;
    case 'q': fill(Path::Rectangle(0, 0, 27, height * 7 / 13)); break;  // the canton, over seven of 13 stripes, as in the USA
    case 'i': fill(Path::Rectangle(x - 4, 0, 8, height)); break;        // an upright bar
    case 'B': fill(Path::Rectangle(0, 0, width, height).Append(Path::Rectangle(5, 5, width - 10, height - 10))); break;  // a border
    case 'I': PaintCross(d, x, 6, color); break;
    case 'd': PaintDiagonal(d, Diagonal::Rising, diagonalThickness, color); break;
    case 'D': PaintDiagonal(d, Diagonal::Falling, diagonalThickness, color); break;
    case 'x': PaintBothDiagonals(d, 7, color); break;
    default: return false;
  }
  return true;
}

// Paints a symbol from its kind, colour and place: "swd" is a star (s) in white (w), below the canton (d).
void PaintSymbol(Drawing& d, std::string_view word, float repetition) {
  const char kind = word[0];
  if (kind == 'U') return PaintUnionJack(d);
  if (kind == 'u') {  // a small Union Jack in the canton
    const Affine previousTransform = std::exchange(d.transform, d.transform * Affine({.5f, 0}, {0, .5f}, {0, 0}));
    PaintUnionJack(d);
    d.transform = previousTransform;
    return;
  }

  const Color color = word.size() > 1 ? ColorOf(word[1]) : Color();
  const Vector2 center = word.size() > 2 ? symbolPositions.at(word[2]) : Vector2(width, height) / 2.f;
  const bool isKnown = PaintShape(d, kind, center, color, repetition) || PaintGroup(d, kind, center, color) ||
      PaintSymbolAtEdge(d, kind, center.x, color, repetition);
  if (!isKnown) throw std::invalid_argument("unknown symbol of a flag: " + std::string(word));
}

void PaintFlag(Drawing& d, std::string_view words) {
  const std::vector<std::string> parts = Split(words, ' ');
  PaintField(d, parts[0]);
  std::map<char, int> repetitions;  // by the kind of symbol
  for (const std::string& symbol : parts | std::views::drop(1)) PaintSymbol(d, symbol, float(repetitions[symbol[0]]++));
}

Sprite FlagOf(std::string_view code, float /*number*/, Color /*color*/) {
  if (code.size() != 2) return {};
  const std::span<const Flag> flags = AllFlags();
  const auto flag =
      std::ranges::find_if(flags, [&](const Flag& candidate) { return candidate.codes.find(code) != candidate.codes.npos; });
  if (flag == flags.end()) return {};
  return {.size = {width, height}, .paint = [words = flag->words](Drawing& d) { PaintFlag(d, words); }};
}

const SpriteFamily flagFamily("flag", &FlagOf);

}  // namespace
}  // namespace content::flags

#include "content/pictures/Lettering.h"
#include <algorithm>
#include "engine/core/Split.h"

using namespace engine;

namespace content {

// The strokes of each letter, from A to Z. A blank separates strokes. Each point has two hexadecimal digits: x from 0 to a (b for
// the tail of the Q), and y from 0 at the top to e. "0e50ae" leads from the lower left to the middle of the top and to the lower
// right.
static constexpr const char* letters[] = {
    "0e50ae 1a9a",                // A
    "000e8eaca98707 87a5a28000",  // B
    "a28020020c2e8eac",           // C
    "000e7eaba37000",             // D
    "a0000eae 0787",              // E
    "a0000e 0787",                // F
    "a28020020c2e8eaca757",       // G
    "000e a0ae 07a7",             // H
    "000e",                       // I
    "a0ac8e2e0c",                 // J
    "000e a007ae",                // K
    "000e7e",                     // L
    "0e0057a0ae",                 // M
    "0e00aea0",                   // N
    "2080a2ac8e2e0c0220",         // O
    "0e0080a2a68808",             // P
    "2080a2ac8e2e0c0220 69be",    // Q
    "0e0080a2a68808 58ae",        // R
    "a2802002052787a9ac8e2e0c",   // S
    "00a0 505e",                  // T
    "000c2e8eaca0",               // U
    "005ea0",                     // V
    "002e548ea0",                 // W
    "00ae a00e",                  // X
    "0057a0 575e",                // Y
    "00a00eae",                   // Z
};

static constexpr const char* digits[] = {
    "2080a2ac8e2e0c0220",                   // 0
    "02404e",                               // 1
    "022080a2a50eae",                       // 2
    "022080a2a58747 87a9ac8e2e0c",          // 3
    "7e700aaa",                             // 4
    "a0000787a9ac8e2e0c",                   // 5
    "a28020020c2e8eaca98707",               // 6
    "00a04e",                               // 7
    "2080a2a58727050220 27090c2e8eaca987",  // 8
    "0c2e8eaca28020020527a7",               // 9
};

static int HexValue(char c) { return c <= '9' ? c - '0' : c - 'a' + 10; }

static std::string_view StrokeCodes(char c) {
  if (c == '.') return "0c0e";
  if (c >= '0' && c <= '9') return digits[c - '0'];
  if (c >= 'a' && c <= 'z') return letters[c - 'a'];
  return c >= 'A' && c <= 'Z' ? letters[c - 'A'] : "";
}

static float WidthOf(char letter) {
  constexpr float blank = 3;
  constexpr float widest = 10;  // only the tail of a Q sticks out further
  if (StrokeCodes(letter).empty()) return blank;
  float width = 0;
  for (const std::vector<Vector2>& stroke : Lettering::Strokes(letter))
    for (const Vector2& point : stroke) width = std::max(width, point.x);
  return std::min(width, widest);
}

// Returns the distance from a letter to the next one. Pairs of capitals with much room between them, such as A and V, stand closer
// together.
static float Advance(std::string_view word, size_t i, float space) {
  static constexpr std::string_view closePairs[] = {"LT", "LV", "LY", "AT", "AV", "TA", "VA", "AY", "YA"};
  const bool isClosePair = std::ranges::count(closePairs, word.substr(i, 2)) > 0;
  const float kerning = isClosePair ? 3 : 0;
  return WidthOf(word[i]) + space - kerning;
}

float Lettering::Width(std::string_view word) const {
  float width = -space;  // no space after the last letter
  for (size_t i = 0; i < word.size(); ++i) width += Advance(word, i, space);
  return (width + thickness + lean * letterHeight) * size;
}

std::vector<std::vector<Vector2>> Lettering::Strokes(char letter) {
  const std::string_view codes = StrokeCodes(letter);
  if (codes.empty()) return {};

  std::vector<std::vector<Vector2>> strokes;
  for (const std::string& code : Split(codes, ' ')) {
    std::vector<Vector2>& points = strokes.emplace_back();
    for (size_t i = 0; i < code.size(); i += 2) points.emplace_back(HexValue(code[i]), HexValue(code[i + 1]));
  }
  return strokes;
}

std::vector<Path> Lettering::Paths(std::string_view word, Vector2 topLeft) const {
  std::vector<Path> lines;
  float x = thickness / 2;
  for (size_t i = 0; i < word.size(); ++i) {
    for (const std::vector<Vector2>& stroke : Strokes(word[i])) {
      Path line;
      for (const Vector2& point : stroke) {
        const float slant = lean * (letterHeight - point.y);
        const Vector2 position = topLeft + Vector2(x + point.x + slant, point.y + thickness / 2) * size;
        if (line.points.empty()) line.Move(position.x, position.y);
        else line.Line(position.x, position.y);
      }
      lines.push_back(line);
    }
    x += Advance(word, i, space);
  }
  return lines;
}

void Lettering::Write(Drawing& d, std::string_view word, Vector2 topLeft, const Paint& paint) const {
  for (const Path& line : Paths(word, topLeft)) d.Stroke(line, thickness * size, paint, blur);
}

}  // namespace content

#include "content/tracks/props/RiverBank.h"
#include <algorithm>
#include <cmath>
#include <string_view>
#include "content/tracks/props/Letters.h"

namespace content {

// Measures of the murals: from the bottom of the bank up its slope, and above its surface, in m
static constexpr float muralBottom = 2.6f, muralTop = 13.2f, muralOffset = 0.12f;

// Paints a quad onto the river's bank. corners: clockwise as seen from the road, in metres to the right of `z` and up the slope
// from its bottom. offset: m above the bank.
void RiverBank::PaintBank(int side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset) {
  constexpr float slopeLength = 14.7f, width = 12, height = 8.5f;  // m
  const float base = course.style.WallDistance(side);
  const Vector3 normal = Normalized(Vector3(float(-side) * height, width, 0));
  const uint32_t first = uint32_t(piece.scenery->vertices.size());
  for (const Vector2& corner : corners) {
    const float cornerZ = z - float(side) * corner.x, slopePosition = corner.y;
    const Vector3 position = course.At(cornerZ, float(side) * course.Widened(cornerZ, base + slopePosition * width / slopeLength),
        slopePosition * height / slopeLength + offset);
    const Vector4 detail =
        brush.surface == Surface::Bank ? Vector4(slopePosition, cornerZ, 0, 0) : Vector4(1, 1, 9, 9);  // without edges
    props.Add(position, normal, Color::Hex(brush.color).Packed(), detail, brush.surface);
  }
  for (uint32_t i : {0, 1, 2, 0, 2, 3}) piece.scenery->triangles.push_back(first + i);
}

// A mural on the bank. Large and plain, since cars pass it at 70 m/s.
void RiverBank::AddMural(int side, float z) {
  static constexpr MuralColors colors[] = {{0x1F6F78, 0xE9D8AE, 0xE07A34, 0xC2402C}, {0x27496B, 0x3E8FA0, 0xE9D8AE, 0xF0B440},
      {0x6B3358, 0xD9607A, 0xF0A04A, 0xF3DFA8}, {0x2B5A4A, 0x7FAE6A, 0xEBDDB2, 0xD9622F}};
  const MuralColors& paints = dice.OneOf(colors);
  const Motif motif = Motif(dice.Pick(5));
  const float phase = dice.Between(0, 9);  // m
  if (motif == Motif::Word) AddWordMural(side, z, paints);
  else AddPatternMural(side, z, paints, motif, phase);
}

// A word in letters as high as the bank, with their shadows.
void RiverBank::AddWordMural(int side, float z, const MuralColors& paints) {
  static constexpr std::string_view words[] = {"VEXA", "RIVER", "LOUD", "NITRO", "EAST", "FLOW"};
  constexpr float unitWidth = 0.66f, unitHeight = 0.52f;     // m for each unit of a letter
  constexpr float letterSpacing = 9.6f, halfStroke = 0.85f;  // m
  constexpr float layer = 0.05f;                             // m between letters, shadows and wall
  const std::string_view word = dice.OneOf(words);
  const float width = letterSpacing * float(word.size()) + 2;
  if (side > 0) z += width;
  for (const bool isShadow : {false, true})  // front to back: letters cover their shadows
    for (size_t i = 0; i < word.size(); ++i) {
      const Vector2 shift = isShadow ? Vector2(0.5f, -0.5f) : Vector2(0);
      const Vector2 origin = Vector2(2.4f + float(i) * letterSpacing, 4.2f) + shift;
      const Brush brush{isShadow ? paints[3] : paints[1], Surface::Bank};
      const float offset = muralOffset + (isShadow ? layer : 2 * layer);
      const auto toWall = [&](Vector2 p) { return origin + Vector2(p.x * unitWidth, (14 - p.y) * unitHeight); };
      DrawLetter(
          word[i], toWall, halfStroke, [&](const std::array<Vector2, 4>& corners) { PaintBank(side, z, corners, brush, offset); });
    }
  constexpr float step = 2 * Course::rowSpacing;
  for (float x = 0; x < width; x += step) {
    const float to = std::min(x + step, width);
    PaintBank(
        side, z, {{{x, muralBottom}, {x, muralTop}, {to, muralTop}, {to, muralBottom}}}, {paints[0], Surface::Bank}, muralOffset);
  }
}

// Stripes of colour, whose borders form rays, waves, peaks or slanting lines. phase: shifts the pattern, m
void RiverBank::AddPatternMural(int side, float z, const MuralColors& paints, Motif motif, float phase) {
  const bool isSlanting = motif == Motif::SlantingLines;  // its stripes begin below the mural and end above it
  const bool isDetailed = motif == Motif::Waves || motif == Motif::Peaks;
  const float step = isDetailed ? Course::rowSpacing : 2 * Course::rowSpacing;
  const float width = 2 * Course::rowSpacing * float(4 + dice.Pick(3)), middle = width / 2;
  const int stripes = isSlanting ? 12 : 6;
  if (side > 0) z += width;
  const auto borderHeight = [&](float border, float x) {  // border: number of the border, from below
    switch (motif) {
      case Motif::Rays: return muralBottom + std::abs(x - middle) * std::tan(border * 0.26f);
      case Motif::Waves: return muralBottom + border * 2.6f + 1.3f * std::sin(x * 0.3f + border * 1.9f + phase);
      case Motif::Peaks: return muralBottom + border * 3 - 2 + 0.6f * std::abs(std::fmod(x + phase + border * 5, 16.f) - 8);
      default: return muralBottom - 12 + border * 3.4f + x * 0.5f;
    }
  };
  const auto edge = [&](int border, float x) {
    if (border == 0 && !isSlanting) return muralBottom;
    if (border == stripes && !isSlanting) return muralTop;
    return std::clamp(borderHeight(float(border), x), muralBottom, muralTop);
  };
  for (float x = 0; x < width; x += step)
    for (int i = 0; i < stripes; ++i) {
      const float to = x + step;
      const float bottomLeft = edge(i, x), topLeft = edge(i + 1, x), topRight = edge(i + 1, to), bottomRight = edge(i, to);
      if (topLeft - bottomLeft > 0.01f || topRight - bottomRight > 0.01f)
        PaintBank(side, z, {{{x, bottomLeft}, {x, topLeft}, {to, topRight}, {to, bottomRight}}},
            {paints[size_t(i) % 4], Surface::Bank}, muralOffset);
    }
}

void RiverBank::AddBendMurals() {
  constexpr float bottom = 1.7f, top = 13.4f;  // m up the bank
  constexpr int waves = 6;
  static constexpr uint32_t paints[][waves] = {{0x14344E, 0x1F6F78, 0x3E9FA0, 0xE9D8AE, 0xF0A040, 0xC2402C},
      {0x3A2350, 0x7A2E6E, 0xD9607A, 0xF08A4A, 0xF6C860, 0xF3E6C0}, {0x173F38, 0x2B7A5A, 0x7FAE6A, 0xEBDDB2, 0xE8A03C, 0xD9622F}};
  int number = int(dice.Pick(3));
  for (const Course::Bend& bend : course.Bends()) {
    const uint32_t* paint = paints[number % 3];
    ++number;
    const int side = int(bend.outerSide);
    const float shift = dice.Between(0, 6);
    const auto borderHeight = [&](int i, float z) {  // the lower edge of a wave, from the mural's bottom
      if (i == 0) return 0.f;
      if (i == waves) return top - bottom;
      const float height =
          float(i) * 2.1f + 1.5f * std::sin(z * 0.055f + float(i) * 0.9f + shift) + 0.5f * std::sin(z * 0.17f + float(i));
      return std::clamp(height, 0.3f * float(i), top - bottom);
    };
    const auto edge = [&](int i, float z) {  // the waves grow out of the ground, and back into it
      constexpr float easing = 14;           // m
      const float growth = std::clamp(std::min(z - bend.from, bend.to - z) / easing, 0.f, 1.f);
      return bottom + borderHeight(i, z) * growth;
    };
    for (float z = bend.from; z + Course::rowSpacing <= bend.to; z += Course::rowSpacing)
      for (int i = 0; i < waves; ++i) {
        const float left = side > 0 ? z + Course::rowSpacing : z;  // as seen from the road
        const float right = side > 0 ? z : z + Course::rowSpacing;
        const float bottomLeft = edge(i, left), topLeft = std::max(edge(i + 1, left), bottomLeft);
        const float bottomRight = edge(i, right), topRight = std::max(edge(i + 1, right), bottomRight);
        const bool isVisible = topLeft - bottomLeft > 0.01f || topRight - bottomRight > 0.01f;
        if (!isVisible) continue;
        PaintBank(side, left, {{{0, bottomLeft}, {0, topLeft}, {Course::rowSpacing, topRight}, {Course::rowSpacing, bottomRight}}},
            {paint[i], Surface::Bank}, muralOffset);
      }
  }
}

// The outlet of a storm drain. It lies flat, since spectators may stand over it.
void RiverBank::AddOutlet(int side, float z) {
  constexpr float radius = 2, bottom = 0.4f, rim = 0.55f;  // m
  constexpr int steps = 6;
  const auto arch = [&](float size, const Brush& brush, float offset) {
    const auto top = [&](int i) {
      return Vector2(-std::cos(Pi * float(i) / steps), 1.1f + std::sin(Pi * float(i) / steps)) * size + Vector2(0, bottom);
    };
    for (int i = 0; i < steps; ++i)
      PaintBank(side, z, {{{top(i).x, bottom}, top(i), top(i + 1), {top(i + 1).x, bottom}}}, brush, offset);
  };
  arch(radius, {0x1A1C20}, 0.34f);
  for (float x : {-1.5f, -0.9f, -0.3f, 0.3f, 0.9f, 1.5f}) {  // grating
    const float top = bottom + 2.1f + 0.93f * std::sqrt(radius * radius - x * x);
    PaintBank(side, z, {{{x - 0.09f, bottom}, {x - 0.09f, top}, {x + 0.09f, top}, {x + 0.09f, bottom}}}, {0x6E6656}, 0.4f);
  }
  PaintBank(side, z, {{{-radius, 1.5f}, {-radius, 1.7f}, {radius, 1.7f}, {radius, 1.5f}}}, {0x6E6656}, 0.41f);
  arch(radius + rim, {0xE2D8C4}, 0.28f);
  for (float stain : {-1.6f, 0.1f, 0.9f})  // stains of water on the slope above
    PaintBank(
        side, z, {{{stain, 4}, {stain + 0.2f, 14.2f}, {stain + 0.6f, 14.2f}, {stain + 0.8f, 4}}}, {0x7C7460, Surface::Bank}, 0.17f);
}

}  // namespace content

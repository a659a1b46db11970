// The murals on the river's banks. They are large and plain, since cars pass them at 70 m/s.
#include <algorithm>
#include <cmath>
#include <string_view>
#include <tuple>
#include "content/pictures/Lettering.h"
#include "content/tracks/props/Letters.h"
#include "content/tracks/props/RiverBank.h"

namespace content {

static constexpr float muralBottom = 2.6f, muralTop = 13.2f;  // y
static constexpr float muralLayer = .12f;                     // height above the bank

// Return the z of a picture's left and right end, as seen from the road. On the right bank, z grows to the left.
static float LeftEnd(float side, float from, float to) { return side > 0 ? to : from; }
static float RightEnd(float side, float from, float to) { return side > 0 ? from : to; }

void RiverBank::AddMural(float side, float z) {
  static constexpr MuralColors palettes[] = {
      {0x1F6F78, 0xE9D8AE, 0xE07A34, 0xC2402C},
      {0x27496B, 0x3E8FA0, 0xE9D8AE, 0xF0B440},
      {0x6B3358, 0xD9607A, 0xF0A04A, 0xF3DFA8},
      {0x2B5A4A, 0x7FAE6A, 0xEBDDB2, 0xD9622F},
  };
  const MuralColors& colors = dice.OneOf(palettes);
  const Motif motif = Motif(dice.Pick(int(Motif::Count)));
  const float phase = dice.Between(0, 9);  // drawn for words, too: existing banks depend on the order of the random numbers
  if (motif == Motif::Word) AddWordMural(side, z, colors);
  else AddPatternMural(side, z, colors, {.motif = motif, .phase = phase});
}

// ---- words

// Adds a word in letters as high as the bank, with their shadows.
void RiverBank::AddWordMural(float side, float z, const MuralColors& colors) {
  static constexpr std::string_view words[] = {"VEXA", "RIVER", "LOUD", "NITRO", "EAST", "FLOW"};
  constexpr float letterSpacing = 9.6f, margin = 2.4f, baseline = 4.2f;  // margin: on the left; baseline: y
  const uint32_t background = colors[0], letters = colors[1], shadows = colors[3];
  const std::string_view word = dice.OneOf(words);
  const float width = letterSpacing * float(word.size()) + 2;
  const float leftEnd = LeftEnd(side, z, z + width);

  const auto paintWord = [&](uint32_t color, Vector2 shift, float layer) {
    constexpr float unitWidth = .66f, unitHeight = .52f;  // size of the units in which letters are drawn
    constexpr float halfStroke = .85f;
    for (size_t i = 0; i < word.size(); ++i) {
      const Vector2 lowerLeft = Vector2(margin + float(i) * letterSpacing, baseline) + shift;
      const auto toBank = [&](Vector2 p) {
        return lowerLeft + Vector2(p.x * unitWidth, (Lettering::letterHeight - p.y) * unitHeight);
      };
      for (const StrokePart& part : PaintedStrokes(word[i], toBank, halfStroke))
        Paint(side, leftEnd, part, {color, Surface::Bank}, layer);
    }
  };
  // The foremost layer comes first, which saves the graphics card from drawing what it hides.
  constexpr float layerDistance = .05f;
  paintWord(letters, Vector2(0), muralLayer + 2 * layerDistance);
  paintWord(shadows, {.5f, -.5f}, muralLayer + layerDistance);

  constexpr float step = 2 * Course::rowSpacing;  // the background follows the road's bends in steps
  for (float left = 0; left < width; left += step) {
    const float right = std::min(left + step, width);
    const Corners corners{{{left, muralBottom}, {left, muralTop}, {right, muralTop}, {right, muralBottom}}};
    Paint(side, leftEnd, corners, {background, Surface::Bank}, muralLayer);
  }
}

// ---- stripes

// Paints a part of a stripe, unless it is too thin to be seen.
void RiverBank::PaintStripe(float side, float z, const Stripe& stripe, uint32_t color) {
  constexpr float minHeight = .01f;
  const auto& [left, right, bottomLeft, topLeft, topRight, bottomRight] = stripe;
  const bool isVisible = topLeft - bottomLeft > minHeight || topRight - bottomRight > minHeight;
  if (!isVisible) return;
  const Corners corners{{{left, bottomLeft}, {left, topLeft}, {right, topRight}, {right, bottomRight}}};
  Paint(side, z, corners, {color, Surface::Bank}, muralLayer);
}

// Returns the y of a border between two stripes, which may be outside of the mural. border: its number, from below; middle: x of
// the mural's middle
float RiverBank::BorderHeight(const Pattern& pattern, int border, float x, float middle) {
  const float number = float(border), phase = pattern.phase;
  switch (pattern.motif) {
    case Motif::Rays: {              // from the middle of the mural's lower edge to both sides
      constexpr float angle = .26f;  // radians between two rays
      return muralBottom + std::abs(x - middle) * std::tan(number * angle);
    }
    case Motif::Waves: {
      constexpr float spacing = 2.6f, waveHeight = 1.3f;
      return muralBottom + number * spacing + waveHeight * std::sin(x * .3f + number * 1.9f + phase);
    }
    case Motif::Peaks: {
      constexpr float spacing = 3, peakWidth = 16, slope = .6f;
      const float fromValley = std::abs(std::fmod(x + phase + number * 5, peakWidth) - peakWidth / 2);
      return muralBottom + number * spacing - 2 + slope * fromValley;
    }
    case Motif::SlantingLines: {
      constexpr float spacing = 3.4f, slope = .5f;
      return muralBottom - 12 + number * spacing + x * slope;
    }
    case Motif::Word:
    case Motif::Count: break;
  }
  return muralBottom;
}

// Adds stripes of colour. Their borders form rays, waves, peaks or slanting lines.
void RiverBank::AddPatternMural(float side, float z, const MuralColors& colors, const Pattern& pattern) {
  const bool isDetailed = pattern.motif == Motif::Waves || pattern.motif == Motif::Peaks;
  const float step = isDetailed ? Course::rowSpacing : 2 * Course::rowSpacing;
  const float width = 2 * Course::rowSpacing * float(4 + dice.Pick(3));
  const float leftEnd = LeftEnd(side, z, z + width);

  // Slanting lines begin below the mural and end above it. Other patterns fill it from the bottom to the top.
  const bool fillsMural = pattern.motif != Motif::SlantingLines;
  const int stripes = fillsMural ? 6 : 12;
  const auto borderAt = [&](int border, float x) {
    if (fillsMural && border == 0) return muralBottom;
    if (fillsMural && border == stripes) return muralTop;
    return std::clamp(BorderHeight(pattern, border, x, /*middle=*/width / 2), muralBottom, muralTop);
  };
  for (float left = 0; left < width; left += step)
    for (int i = 0; i < stripes; ++i) {
      const float right = left + step;
      const Stripe stripe{
          .left = left,
          .right = right,
          .bottomLeft = borderAt(i, left),
          .topLeft = borderAt(i + 1, left),
          .topRight = borderAt(i + 1, right),
          .bottomRight = borderAt(i, right),
      };
      PaintStripe(side, leftEnd, stripe, colors[size_t(i) % colors.size()]);
    }
}

// ---- bends

void RiverBank::AddBendMurals() {
  static constexpr WaveColors palettes[] = {
      {0x14344E, 0x1F6F78, 0x3E9FA0, 0xE9D8AE, 0xF0A040, 0xC2402C},
      {0x3A2350, 0x7A2E6E, 0xD9607A, 0xF08A4A, 0xF6C860, 0xF3E6C0},
      {0x173F38, 0x2B7A5A, 0x7FAE6A, 0xEBDDB2, 0xE8A03C, 0xD9622F},
  };
  size_t palette = size_t(dice.Pick(int(std::size(palettes))));
  for (const Bend& bend : BendsOf(course)) {
    AddBendMural(bend, palettes[palette % std::size(palettes)]);
    ++palette;
  }
}

// Adds waves one above the other along the outside of a bend.
void RiverBank::AddBendMural(const Bend& bend, const WaveColors& colors) {
  constexpr float bottom = 1.7f, top = 13.4f;  // y
  constexpr int waves = int(std::tuple_size_v<WaveColors>);
  const float phase = dice.Between(0, 6);

  // Returns the height of the border below a wave, above the mural's bottom. i: number of the wave, from below
  const auto heightInMural = [&](int i, float z) {
    if (i == 0) return 0.f;
    if (i == waves) return top - bottom;
    const float number = float(i);
    const float height = number * 2.1f + 1.5f * std::sin(z * .055f + number * .9f + phase) + .5f * std::sin(z * .17f + number);
    return std::clamp(height, .3f * number, top - bottom);
  };
  // Returns the y of this border. The waves rise at the bend's beginning, and sink at its end.
  const auto borderAt = [&](int i, float z) {
    constexpr float easing = 14;
    const float growth = std::clamp(std::min(z - bend.from, bend.to - z) / easing, 0.f, 1.f);
    return bottom + heightInMural(i, z) * growth;
  };

  const float side = bend.outerSide;
  for (float z = bend.from; z + Course::rowSpacing <= bend.to; z += Course::rowSpacing)
    for (int i = 0; i < waves; ++i) {
      const float leftZ = LeftEnd(side, z, z + Course::rowSpacing), rightZ = RightEnd(side, z, z + Course::rowSpacing);
      const float bottomLeft = borderAt(i, leftZ), bottomRight = borderAt(i, rightZ);
      const Stripe stripe{
          .left = 0,
          .right = Course::rowSpacing,
          .bottomLeft = bottomLeft,
          .topLeft = std::max(borderAt(i + 1, leftZ), bottomLeft),
          .topRight = std::max(borderAt(i + 1, rightZ), bottomRight),
          .bottomRight = bottomRight,
      };
      PaintStripe(side, leftZ, stripe, colors[size_t(i)]);
    }
}

}  // namespace content

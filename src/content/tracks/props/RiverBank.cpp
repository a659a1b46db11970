#include "content/tracks/props/RiverBank.h"
#include <algorithm>
#include <cmath>
#include <string_view>
#include <tuple>
#include "content/pictures/Lettering.h"
#include "content/tracks/props/Letters.h"

namespace content {

static constexpr float muralBottom = 2.6f, muralTop = 13.2f;  // m up the slope, from the bank's bottom
static constexpr float muralOffset = .12f;                    // m above the bank's surface

// Return the z of a picture's left and right end, as seen from the road. On the right bank, z grows to the left.
static float LeftEnd(float side, float from, float to) { return side > 0 ? to : from; }
static float RightEnd(float side, float from, float to) { return side > 0 ? from : to; }

// Paints a quad onto the river's bank. corners: clockwise as seen from the road, in metres to the right of `z` and up the slope
// from its bottom. offset: m above the bank.
void RiverBank::PaintBank(float side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset) {
  // The bank is the part of the area's cross-section behind the wall.
  const std::vector<SectionPoint>& section = course.style.Section(side);
  const size_t wallIndex = size_t(course.style.WallIndex(side));
  const SectionPoint &foot = section.at(wallIndex), &top = section.at(wallIndex + 1);
  const float width = top.d - foot.d, height = top.h - foot.h;
  constexpr float slopeLength = 14.7f;  // m from foot to top
  const Vector3 normal = Normalized(Vector3(-side * height, width, 0));
  // Surface::Plain brightens the edges of faces, but a mural mustn't show any. So all vertices count as 1 m from the corner of a
  // face of 9 x 9 m.
  const Vector4 withoutEdges(1, 1, 9, 9);
  const uint32_t first = uint32_t(piece.scenery->vertices.size());
  for (const Vector2& corner : corners) {
    const float cornerZ = z - side * corner.x, upSlope = corner.y;
    const float distance = foot.d + upSlope * width / slopeLength;
    const Vector3 position = course.At(cornerZ, side * course.Widened(cornerZ, distance), upSlope * height / slopeLength + offset);
    const Vector4 detail = brush.surface == Surface::Bank ? Vector4(upSlope, cornerZ, 0, 0) : withoutEdges;
    props.AddVertex(position, normal, Color::Hex(brush.color).Packed(), detail, brush.surface);
  }
  for (uint32_t i : {0, 1, 2, 0, 2, 3}) piece.scenery->triangles.push_back(first + i);
}

// Paints a part of a coloured stripe on the bank. The stripe may be higher at one end than at the other. Paints nothing if it is
// too thin to be seen.
void RiverBank::PaintStripe(float side, float z, float left, float right, const StripeEnds& ends, const Brush& brush) {
  constexpr float minHeight = .01f;  // m
  const bool isVisible = ends.topLeft - ends.bottomLeft > minHeight || ends.topRight - ends.bottomRight > minHeight;
  if (!isVisible) return;
  PaintBank(side, z, {{{left, ends.bottomLeft}, {left, ends.topLeft}, {right, ends.topRight}, {right, ends.bottomRight}}}, brush,
      muralOffset);
}

// Adds a mural to the bank. It is large and plain, since cars pass it at 70 m/s.
void RiverBank::AddMural(float side, float z) {
  static constexpr MuralColors colors[] = {{0x1F6F78, 0xE9D8AE, 0xE07A34, 0xC2402C}, {0x27496B, 0x3E8FA0, 0xE9D8AE, 0xF0B440},
      {0x6B3358, 0xD9607A, 0xF0A04A, 0xF3DFA8}, {0x2B5A4A, 0x7FAE6A, 0xEBDDB2, 0xD9622F}};
  const MuralColors& paints = dice.OneOf(colors);
  const Motif motif = Motif(dice.Pick(int(Motif::Count)));
  const float phase = dice.Between(0, 9);  // m
  if (motif == Motif::Word) AddWordMural(side, z, paints);
  else AddPatternMural(side, z, paints, motif, phase);
}

// Adds a word in letters as high as the bank, with their shadows.
void RiverBank::AddWordMural(float side, float z, const MuralColors& paints) {
  static constexpr std::string_view words[] = {"VEXA", "RIVER", "LOUD", "NITRO", "EAST", "FLOW"};
  constexpr float unitWidth = .66f, unitHeight = .52f;      // size of the units in which letters are drawn, in m
  constexpr float letterSpacing = 9.6f, halfStroke = .85f;  // m
  constexpr float layer = .05f;                             // m between letters, shadows and wall
  const std::string_view word = dice.OneOf(words);
  const float width = letterSpacing * float(word.size()) + 2;
  const float start = LeftEnd(side, z, z + width);
  const uint32_t ground = paints[0], letterColor = paints[1], shadowColor = paints[3];

  // Letters, shadows and ground lie at different heights above the bank, so their order doesn't matter. The foremost ones come
  // first, which saves the graphics card from drawing what they hide.
  for (const bool isShadow : {false, true})
    for (size_t i = 0; i < word.size(); ++i) {
      const Vector2 shift = isShadow ? Vector2(.5f, -.5f) : Vector2(0);
      const Vector2 origin = Vector2(2.4f + float(i) * letterSpacing, 4.2f) + shift;
      const Brush brush{isShadow ? shadowColor : letterColor, Surface::Bank};
      const float offset = muralOffset + (isShadow ? layer : 2 * layer);
      const auto toWall = [&](Vector2 p) {
        return origin + Vector2(p.x * unitWidth, (Lettering::letterHeight - p.y) * unitHeight);
      };
      DrawLetter(word[i], toWall, halfStroke,
          [&](const std::array<Vector2, 4>& corners) { PaintBank(side, start, corners, brush, offset); });
    }

  constexpr float step = 2 * Course::rowSpacing;
  for (float x = 0; x < width; x += step) {
    const float to = std::min(x + step, width);
    PaintBank(
        side, start, {{{x, muralBottom}, {x, muralTop}, {to, muralTop}, {to, muralBottom}}}, {ground, Surface::Bank}, muralOffset);
  }
}

float RiverBank::BorderHeight(Motif motif, int border, float x, float middle, float phase) {
  const float number = float(border);
  switch (motif) {
    case Motif::Rays: {              // from the middle of the mural's lower edge to both sides
      constexpr float angle = .26f;  // radians between two rays
      return muralBottom + std::abs(x - middle) * std::tan(number * angle);
    }
    case Motif::Waves: {
      constexpr float spacing = 2.6f, waveHeight = 1.3f;  // m
      return muralBottom + number * spacing + waveHeight * std::sin(x * .3f + number * 1.9f + phase);
    }
    case Motif::Peaks: {
      constexpr float spacing = 3, peakWidth = 16, slope = .6f;  // m, m, and m upwards for each m to the side
      const float fromValley = std::abs(std::fmod(x + phase + number * 5, peakWidth) - peakWidth / 2);  // m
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

// Paints stripes of colour, whose borders form rays, waves, peaks or slanting lines. phase: shifts the pattern, m
void RiverBank::AddPatternMural(float side, float z, const MuralColors& paints, Motif motif, float phase) {
  const bool isDetailed = motif == Motif::Waves || motif == Motif::Peaks;
  const float step = isDetailed ? Course::rowSpacing : 2 * Course::rowSpacing;
  const float width = 2 * Course::rowSpacing * float(4 + dice.Pick(3)), middle = width / 2;
  const float start = LeftEnd(side, z, z + width);

  // Slanting lines begin below the mural and end above it. Other patterns fill it from the bottom to the top.
  const bool isSlanting = motif == Motif::SlantingLines;
  const int stripes = isSlanting ? 12 : 6;
  const auto heightInMural = [&](int border, float x) {
    if (border == 0 && !isSlanting) return muralBottom;
    if (border == stripes && !isSlanting) return muralTop;
    return std::clamp(BorderHeight(motif, border, x, middle, phase), muralBottom, muralTop);
  };
  for (float x = 0; x < width; x += step)
    for (int i = 0; i < stripes; ++i) {
      const float to = x + step;
      const StripeEnds ends{.bottomLeft = heightInMural(i, x),
          .topLeft = heightInMural(i + 1, x),
          .topRight = heightInMural(i + 1, to),
          .bottomRight = heightInMural(i, to)};
      PaintStripe(side, start, x, to, ends, {paints[size_t(i) % paints.size()], Surface::Bank});
    }
}

void RiverBank::AddBendMurals() {
  static constexpr WaveColors colors[] = {{0x14344E, 0x1F6F78, 0x3E9FA0, 0xE9D8AE, 0xF0A040, 0xC2402C},
      {0x3A2350, 0x7A2E6E, 0xD9607A, 0xF08A4A, 0xF6C860, 0xF3E6C0}, {0x173F38, 0x2B7A5A, 0x7FAE6A, 0xEBDDB2, 0xE8A03C, 0xD9622F}};
  size_t number = size_t(dice.Pick(int(std::size(colors))));
  for (const Bend& bend : BendsOf(course)) {
    AddBendMural(bend, colors[number % std::size(colors)]);
    ++number;
  }
}

// Paints waves one above the other along the outside of a bend.
void RiverBank::AddBendMural(const Bend& bend, const WaveColors& paints) {
  constexpr float bottom = 1.7f, top = 13.4f;  // m up the bank
  constexpr int waves = int(std::tuple_size_v<WaveColors>);
  const float shift = dice.Between(0, 6);

  // Return the height of a wave's lower edge above the mural's bottom, and above the bank's bottom. i: number of the wave, from
  // below
  const auto heightInMural = [&](int i, float z) {
    if (i == 0) return 0.f;
    if (i == waves) return top - bottom;
    const float number = float(i);
    const float height = number * 2.1f + 1.5f * std::sin(z * .055f + number * .9f + shift) + .5f * std::sin(z * .17f + number);
    return std::clamp(height, .3f * number, top - bottom);
  };
  const auto heightOnBank = [&](int i, float z) {
    constexpr float easing = 14;  // m over which the waves rise at the bend's beginning, and sink at its end
    const float growth = std::clamp(std::min(z - bend.from, bend.to - z) / easing, 0.f, 1.f);
    return bottom + heightInMural(i, z) * growth;
  };

  const float side = bend.outerSide;
  for (float z = bend.from; z + Course::rowSpacing <= bend.to; z += Course::rowSpacing)
    for (int i = 0; i < waves; ++i) {
      const float left = LeftEnd(side, z, z + Course::rowSpacing), right = RightEnd(side, z, z + Course::rowSpacing);
      const float bottomLeft = heightOnBank(i, left), bottomRight = heightOnBank(i, right);
      const StripeEnds ends{.bottomLeft = bottomLeft,
          .topLeft = std::max(heightOnBank(i + 1, left), bottomLeft),
          .topRight = std::max(heightOnBank(i + 1, right), bottomRight),
          .bottomRight = bottomRight};
      PaintStripe(side, left, 0, Course::rowSpacing, ends, {paints[size_t(i)], Surface::Bank});
    }
}

// Adds the outlet of a storm drain. It is painted onto the bank without any depth, since spectators may stand there.
void RiverBank::AddOutlet(float side, float z) {
  constexpr float radius = 2, bottom = .4f, rimWidth = .55f;  // m
  constexpr float wallHeight = 1.1f;                          // of the straight part below the arch, relative to its radius
  // Heights of the layers over the bank, in m
  constexpr float stainLayer = .17f, rimLayer = .28f, holeLayer = .34f, barLayer = .4f, crossbarLayer = .41f;
  const Brush hole{0x1A1C20}, steel{0x6E6656}, rim{0xE2D8C4}, stain{0x7C7460, Surface::Bank};
  const auto paintRectangle = [&](float left, float right, float low, float high, const Brush& brush, float layer) {
    PaintBank(side, z, {{{left, low}, {left, high}, {right, high}, {right, low}}}, brush, layer);
  };
  const auto paintArch = [&](float size, const Brush& brush, float layer) {
    constexpr int steps = 6;
    const auto top = [&](int i) {
      return Vector2(-std::cos(Pi * float(i) / steps), wallHeight + std::sin(Pi * float(i) / steps)) * size + Vector2(0, bottom);
    };
    for (int i = 0; i < steps; ++i)
      PaintBank(side, z, {{{top(i).x, bottom}, top(i), top(i + 1), {top(i + 1).x, bottom}}}, brush, layer);
  };

  paintArch(radius, hole, holeLayer);
  for (float x : {-1.5f, -.9f, -.3f, .3f, .9f, 1.5f}) {                           // the grating
    const float top = bottom + 2.1f + .93f * std::sqrt(radius * radius - x * x);  // slightly below the arch
    paintRectangle(x - .09f, x + .09f, bottom, top, steel, barLayer);
  }
  paintRectangle(-radius, radius, 1.5f, 1.7f, steel, crossbarLayer);
  paintArch(radius + rimWidth, rim, rimLayer);
  for (float x : {-1.6f, .1f, .9f})  // stains of water on the slope above, which get wider downwards
    PaintBank(side, z, {{{x, 4}, {x + .2f, 14.2f}, {x + .6f, 14.2f}, {x + .8f, 4}}}, stain, stainLayer);
}

}  // namespace content

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>
#include "content/tracks/props/CommonProps.h"
#include "content/tracks/props/Letters.h"

namespace content {
namespace {

// Measures of the murals: from the bottom of the bank up its slope, and above its surface, in m
constexpr float muralBottom = 2.6f, muralTop = 13.2f, muralOffset = 0.12f;

// A concrete river bed with murals on its banks, and the houses above them.
class RiverProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddArchBridge(float z);
  void AddCableBridge(float z);
  void AddTruss(float z);
  void PaintBank(int side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset);
  using MuralColors = std::array<uint32_t, 4>;
  enum class Motif { Word, Rays, Waves, Peaks, SlantingLines };
  void AddMural(int side, float z);
  void AddWordMural(int side, float z, const MuralColors& paints);
  void AddPatternMural(int side, float z, const MuralColors& paints, Motif motif, float phase);
  void AddBendMurals();
  void AddOutlet(int side, float z);
  void AddRiverHouse(float z, float d);
};

}  // namespace

// A bridge on round arches, with lamps along the top.
void RiverProps::AddArchBridge(float z) {
  const Brush concrete{0xD6C4A6, Surface::Concrete}, rail{0x4F6A70};
  const float extraWidth = course.ExtraWidth(z);
  piece.bridges.push_back({z, 18});
  SetOriginAtRoadLevel(z, 0);
  props.Box(Vector3(2, 11.6f, 0), Vector3(104, 1.5f, 11), concrete);
  for (float end : {-36.f, 42.f}) props.Box(Vector3(end, 7.5f, 0), Vector3(9, 4.2f, 10), concrete);
  for (float w : {-5.2f, 5.2f}) {
    props.Box(Vector3(2, 13.1f, w), Vector3(104, 1, 0.4f), concrete);
    for (float x = -30; x <= 34; x += 8) {
      props.Beam(Vector3(x, 14, w), Vector3(x, 17.5f, w), 0.14f, rail);
      props.Box(Vector3(x, 17.4f, w), Vector3(0.5f, 0.6f, 0.5f), {0xFFE0A8, Surface::Glow});
    }
  }
  for (float pier : {-16 - extraWidth, 21 + extraWidth})
    props.Box(Vector3(pier, -0.5f, 0), Vector3(2, 12.2f, 9), concrete);  // behind the walls
  for (int i = 0; i < 8; ++i) {                                          // the arch between the piers
    float a = 3.14159f * float(i) / 8, b = 3.14159f * float(i + 1) / 8;
    auto archPoint = [=](float angle, float w) {
      return Vector3(2.6f - std::cos(angle) * (17.6f + extraWidth), 6.6f + std::sin(angle) * 4.6f, w);
    };
    props.Quad(archPoint(a, -4.5f), archPoint(b, -4.5f), archPoint(b, 4.5f), archPoint(a, 4.5f), concrete);
    Vector3 left = archPoint(a, -4.5f), right = archPoint(b, -4.5f);
    props.Quad(left, Vector3(left.x, 11.7f, -4.5f), Vector3(right.x, 11.7f, -4.5f), right, concrete);
  }
}

// A footbridge that hangs from a single mast.
void RiverProps::AddCableBridge(float z) {
  constexpr float height = 10.8f, top = 40;  // m
  const Brush white{0xECE8DE}, deck{0xB8AC94};
  const float s = dice.Chance(0.5f) ? 1.f : -1.f, mastX = s < 0 ? -33 : 38;
  piece.bridges.push_back({z, 20});
  SetOriginAtRoadLevel(z, 0);
  props.Box(Vector3(2, height, 0), Vector3(92, 0.6f, 4.4f), deck);
  props.Box(Vector3(2, height - 0.1f, 0), Vector3(70, 0.1f, 4.2f), ceiling);
  for (float w : {-2.1f, 2.1f}) props.Box(Vector3(2, height + 1.6f, w), Vector3(92, 0.14f, 0.14f), white);
  for (float w : {-2.6f, 2.6f}) {
    props.Beam(Vector3(mastX, 7.5f, w), Vector3(mastX + s * 7, top, w * 0.2f), 1.3f, white);
    for (int i = 1; i < 9; ++i)
      props.Beam(Vector3(mastX - s * 7.4f * float(i), height + 0.5f, w * 0.8f),
          Vector3(mastX + s * (3 + 0.5f * float(i)), 22 + 2.2f * float(i), w * 0.4f), 0.16f, white);
  }
  for (float x : {-36.f, 42.f}) props.Box(Vector3(x, 7.5f, 0), Vector3(7, 3.4f, 5), {0xD6C4A6, Surface::Concrete});
}

// A steel footbridge from bank to bank.
void RiverProps::AddTruss(float z) {
  const Brush steel{0x2F7F86}, deck{0xB8AC94};
  piece.bridges.push_back({z, 15.5f});
  SetOriginAtRoadLevel(z, 0);
  props.Box(Vector3(2, 10.6f, 0), Vector3(92, 0.4f, 4.4f), deck);
  props.Box(Vector3(2, 10.5f, 0), Vector3(70, 0.1f, 4.2f), {0x524E50, Surface::Glow});
  for (float w : {-2.2f, 2.2f}) {
    props.Beam(Vector3(-44, 10.8f, w), Vector3(48, 10.8f, w), 0.7f, steel);
    props.Beam(Vector3(-32, 15, w), Vector3(36, 15, w), 0.6f, steel);
    for (float x = -32; x < 36; x += 8.5f) {
      props.Beam(Vector3(x, 15, w), Vector3(x + 4.25f, 10.8f, w), 0.35f, steel);
      props.Beam(Vector3(x + 4.25f, 10.8f, w), Vector3(x + 8.5f, 15, w), 0.35f, steel);
    }
  }
  for (float x : {-32.f, -15.f, 2.f, 19.f, 36.f}) props.Beam(Vector3(x, 15, -2.2f), Vector3(x, 15, 2.2f), 0.4f, steel);
  for (float end : {-36.f, 42.f}) props.Box(Vector3(end, 7.5f, 0), Vector3(7, 3.2f, 5), {0xD6C4A6, Surface::Concrete});
}

// Paints a quad onto the river's bank. corners: clockwise as seen from the road, in metres to the right of `z` and up the slope
// from its bottom. offset: m above the bank.
void RiverProps::PaintBank(int side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset) {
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
void RiverProps::AddMural(int side, float z) {
  static constexpr MuralColors colors[] = {{0x1F6F78, 0xE9D8AE, 0xE07A34, 0xC2402C}, {0x27496B, 0x3E8FA0, 0xE9D8AE, 0xF0B440},
      {0x6B3358, 0xD9607A, 0xF0A04A, 0xF3DFA8}, {0x2B5A4A, 0x7FAE6A, 0xEBDDB2, 0xD9622F}};
  const MuralColors& paints = colors[dice.Pick(4)];
  const Motif motif = Motif(dice.Pick(5));
  const float phase = dice.Between(0, 9);  // m
  if (motif == Motif::Word) AddWordMural(side, z, paints);
  else AddPatternMural(side, z, paints, motif, phase);
}

// A word in letters as high as the bank, with their shadows.
void RiverProps::AddWordMural(int side, float z, const MuralColors& paints) {
  static constexpr std::string_view words[] = {"VEXA", "RIVER", "LOUD", "NITRO", "EAST", "FLOW"};
  constexpr float unitWidth = 0.66f, unitHeight = 0.52f;     // m for each unit of a letter
  constexpr float letterSpacing = 9.6f, halfStroke = 0.85f;  // m
  constexpr float layer = 0.05f;                             // m between letters, shadows and wall
  const std::string_view word = words[dice.Pick(int(std::size(words)))];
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
void RiverProps::AddPatternMural(int side, float z, const MuralColors& paints, Motif motif, float phase) {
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

// One mural, as long as the bend.
void RiverProps::AddBendMurals() {
  constexpr float bottom = 1.7f, top = 13.4f, offset = 0.12f;  // m up the bank, and above its surface
  static constexpr uint32_t paints[][6] = {{0x14344E, 0x1F6F78, 0x3E9FA0, 0xE9D8AE, 0xF0A040, 0xC2402C},
      {0x3A2350, 0x7A2E6E, 0xD9607A, 0xF08A4A, 0xF6C860, 0xF3E6C0}, {0x173F38, 0x2B7A5A, 0x7FAE6A, 0xEBDDB2, 0xE8A03C, 0xD9622F}};
  int number = int(dice.Pick(3));
  for (const Course::Bend& bend : course.Bends()) {
    const uint32_t* paint = paints[number % 3];
    ++number;
    const int side = int(bend.outerSide);
    const float shift = dice.Between(0, 6);
    const auto edge = [&](int i, float z) {  // border between two waves, which grow out of the ground and back into it
      const float ends = std::clamp(std::min(z - bend.from, bend.to - z) / 14, 0.f, 1.f);
      const float wave =
          float(i) * 2.1f + 1.5f * std::sin(z * 0.055f + float(i) * 0.9f + shift) + 0.5f * std::sin(z * 0.17f + float(i));
      if (i == 0) return bottom;
      const float height = i == 6 ? top - bottom : std::clamp(wave, 0.3f * float(i), top - bottom);
      return bottom + height * ends;
    };
    for (float z = bend.from; z + Course::rowSpacing <= bend.to; z += Course::rowSpacing)
      for (int i = 0; i < 6; ++i) {
        const float left = side > 0 ? z + Course::rowSpacing : z,
                    right = side > 0 ? z : z + Course::rowSpacing;  // as seen from the road
        const float a = edge(i, left), b = std::max(edge(i + 1, left), a), d = edge(i, right), c = std::max(edge(i + 1, right), d);
        if (b - a > 0.01f || c - d > 0.01f)
          PaintBank(
              side, left, {{{0, a}, {0, b}, {Course::rowSpacing, c}, {Course::rowSpacing, d}}}, {paint[i], Surface::Bank}, offset);
      }
  }
}

// The outlet of a storm drain. It lies flat, since spectators may stand over it.
void RiverProps::AddOutlet(int side, float z) {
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

// A house behind the bank: little more than its upper floor and its roof is visible from the river.
void RiverProps::AddRiverHouse(float z, float d) {
  static constexpr uint32_t walls[] = {0xCFA67A, 0xAC7660, 0x8FB0A6, 0xE0D2B6, 0x94786C, 0x98A8B8};
  static constexpr uint32_t roofs[] = {0x96523E, 0x6B4A44, 0x4E6470};
  const uint32_t color = walls[dice.Pick(6)];
  const Brush roof{roofs[dice.Pick(3)]}, plain{Shade(color, 0.8f)}, trim{0xEFE3C8};
  const Brush wall{color, Surface::Facade, dice.Between(0.55f, 1), 0.3f};
  SetOrigin(z, d);
  enum class House { Gabled, Factory, Flats };
  switch (House(dice.Pick(3))) {
    case House::Gabled: {
      const float depth = dice.Between(13, 19), height = dice.Between(7.5f, 10.5f), width = dice.Between(11, 15);
      const Vector3 size(width, height, depth);
      props.Box(Vector3(0, -0.5f, 0), size, wall, roof);
      AddGable(Vector3(0, size.y - 0.5f, 0), Vector3(size.x, dice.Between(3, 4.5f), size.z), roof, plain);
      break;
    }
    case House::Factory: {  // with a saw-tooth roof
      constexpr float toothLength = 7;
      const int teeth = 3 + dice.Pick(2);
      const Vector3 size(16, dice.Between(7, 9), toothLength * float(teeth));
      props.Box(Vector3(0, -0.5f, 0), size, wall, plain);
      for (int i = 0; i < teeth; ++i) {
        const float from = -size.z / 2 + toothLength * float(i), bottom = size.y - 0.5f, top = bottom + 3.6f, x = size.x / 2;
        props.Quad(Vector3(-x, bottom, from), Vector3(-x, top, from), Vector3(x, top, from), Vector3(x, bottom, from), {0x5C7480});
        props.Quad(Vector3(-x, top, from), Vector3(-x, bottom, from + toothLength), Vector3(x, bottom, from + toothLength),
            Vector3(x, top, from), roof);
        props.Triangle(Vector3(-x, bottom, from + toothLength), Vector3(-x, top, from), Vector3(-x, bottom, from), plain);
        props.Triangle(Vector3(x, bottom, from), Vector3(x, top, from), Vector3(x, bottom, from + toothLength), plain);
      }
      break;
    }
    case House::Flats: {  // with a cornice and a water tank on the roof
      const float depth = dice.Between(14, 22), height = dice.Between(11, 19), width = dice.Between(13, 18);
      const Vector3 size(width, height, depth);
      props.Box(Vector3(0, -0.5f, 0), size, wall, plain);
      props.Box(Vector3(0, size.y - 0.5f, 0), size * Vector3(1, 0, 1) + Vector3(1, 0.7f, 1), trim, plain);
      const Vector3 tank(0, size.y, size.z * dice.Between(-0.25f, 0.25f));
      props.Column(tank, 1.9f, 1.9f, 4, 6, {0x8A5F48}, Ends::Open);
      props.Column(tank + Vector3(0, 4, 0), 2.2f, 0.1f, 1.3f, 6, {0x5A4A44}, Ends::Open);
    }
  }
}

void RiverProps::Add() {
  if (course.sweep) AddBendMurals();
  const float bridge = course.LandmarkZ(0.62f);
  enum class Bridge { Cable, Arch, Railway, Truss };
  const Bridge kind = Bridge(course.PickKind(course.sweep ? 2 : 4));  // a bend leaves no room for trains
  switch (kind) {
    case Bridge::Cable: AddCableBridge(bridge); break;
    case Bridge::Arch: AddArchBridge(bridge); break;
    case Bridge::Railway: AddRailway(bridge, {.height = 10.4f, .ground = 0}); break;
    case Bridge::Truss: AddTruss(bridge); break;
  }
  PlaceEvery(10, 20, [&](float z) { AddLampPost(z, -1, 27.6f, {.height = 7, .color = 0xFFE0A8}); });
  AddMarkers(9.8f);
  for (int side : {-1, 1}) {
    for (float z = dice.Between(4, 30); z < course.length - 52; z += dice.Between(62, 86))
      if (!course.IsOutside(side, z, z + 62)) AddMural(side, z);  // room for a whole mural
    for (float z = dice.Between(30, 60); z < course.length - 10; z += dice.Between(70, 120)) AddOutlet(side, z);
    for (float z = dice.Between(4, 14); z < course.length - 12; z += dice.Between(38, 54))
      if (kind != Bridge::Railway || std::abs(z - bridge) > 16)
        AddRiverHouse(z, float(side) * dice.Between(50, 58));  // trains need room
    for (float z = dice.Between(40, 90); z < course.length - 10; z += dice.Between(100, 150)) {
      SetOrigin(z, float(side) * 35.5f);
      AddBillboard(5.5f, {12, 5}, dice.Next());
    }
  }
  for (int i = 0; i < 7; ++i) {
    const int side = dice.Chance(0.5f) ? 1 : -1;
    const float height = dice.Between(9, 15), d = float(side) * dice.Between(35, 40), z = dice.Between(8, course.length - 8);
    AddPalm(z, d, height);
  }
}

void AddRiverProps(const Site& site) { RiverProps(site).Add(); }

}  // namespace content

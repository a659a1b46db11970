// What makes a long bend a place that one remembers: along its outside, and in its heart.
#include "content/tracks/PieceMaker.h"

namespace content {

std::vector<PieceMaker::Bend> PieceMaker::Bends() const {
  std::vector<Bend> bends;
  for (float z : rows) {
    const float bank = Banking(z);
    if (std::abs(bank) < 0.04f) continue;
    const float outer = bank > 0 ? 1.f : -1.f;  // the raised side
    if (bends.empty() || bends.back().outer != outer) bends.push_back({z, z, outer});
    bends.back().to = z;
  }
  return bends;
}

bool PieceMaker::IsOutside(int side, float from, float to) const {
  return sweep &&
      std::ranges::any_of(Bends(), [&](const Bend& bend) { return int(bend.outer) == side && from < bend.to && to > bend.from; });
}

PieceMaker::Heart PieceMaker::HeartOfSweep() const {
  if (!sweep) return {};
  const std::vector<Bend> bends = Bends();
  const Bend& longest = *std::ranges::max_element(bends, {}, [](const Bend& bend) { return bend.to - bend.from; });
  return {(longest.from + longest.to) / 2, -longest.outer};
}

// A line of light along the outside of each bend. d, h: m from the road's middle, and above it
void PieceMaker::BendLights(float d, float h, uint32_t colour, float high) {
  for (const Bend& bend : Bends()) {
    const auto line = [&](float up) {
      return Line([=, this](float z) { return At(z, bend.outer * Widened(d, HalfWidth(z)), h + up); });
    };
    const bool isRight = bend.outer > 0;
    Band(*piece.scenery, line(isRight ? 0 : high), line(isRight ? high : 0), {colour, Surface::Glow}, bend.from, bend.to);
  }
}

// One painting, as long as the bend.
void PieceMaker::BendMurals() {
  constexpr float low = 1.7f, high = 13.4f, proud = 0.12f;  // m up the bank, and off it
  static constexpr uint32_t paints[][6] = {{0x14344E, 0x1F6F78, 0x3E9FA0, 0xE9D8AE, 0xF0A040, 0xC2402C},
      {0x3A2350, 0x7A2E6E, 0xD9607A, 0xF08A4A, 0xF6C860, 0xF3E6C0}, {0x173F38, 0x2B7A5A, 0x7FAE6A, 0xEBDDB2, 0xE8A03C, 0xD9622F}};
  int number = int(dice.Pick(3));
  for (const Bend& bend : Bends()) {
    const uint32_t* paint = paints[number++ % 3];
    const int side = int(bend.outer);
    const float shift = dice.Between(0, 6);
    const auto edge = [&](int i, float z) {  // between one wave and the next; they grow out of the ground and back into it
      const float ends = std::clamp(std::min(z - bend.from, bend.to - z) / 14, 0.f, 1.f);
      const float wave =
          float(i) * 2.1f + 1.5f * std::sin(z * 0.055f + float(i) * 0.9f + shift) + 0.5f * std::sin(z * 0.17f + float(i));
      return i == 0 ? low : low + (i == 6 ? high - low : std::clamp(wave, 0.3f * float(i), high - low)) * ends;
    };
    for (float z = bend.from; z + rowStep <= bend.to; z += rowStep)
      for (int i = 0; i < 6; ++i) {
        const float left = side > 0 ? z + rowStep : z, right = side > 0 ? z : z + rowStep;  // as who stands before it sees it
        const float a = edge(i, left), b = std::max(edge(i + 1, left), a), d = edge(i, right), c = std::max(edge(i + 1, right), d);
        if (b - a > 0.01f || c - d > 0.01f)
          PaintBank(side, left, {{{0, a}, {0, b}, {rowStep, c}, {rowStep, d}}}, {paint[i], Surface::Bank}, proud);
      }
  }
}

// Of light, on the houses at the outside.
void PieceMaker::NeonArrows() {
  for (const Bend& bend : Bends())
    for (float z = bend.from; z < bend.to; z += 8) {
      const float share = (z - bend.from) / (bend.to - bend.from);
      const Brush light{Mix(0xFF3C9C, 0x28C8FF, share), Surface::Glow};
      Stand(z, bend.outer * 14.8f, false);
      for (const float up : {-1.5f, 1.5f}) props.Beam(Vector3(0, 6.7f + up, -1), Vector3(0, 6.7f, 0.9f), 0.34f, light);
    }
}

// The road winds round it.
void PieceMaker::GlassTower(float z, float d) {
  constexpr float foot = -25, wide = 13;  // m
  const float high = dice.Between(72, 95);
  props.Stand(At(z, d, foot));
  props.Column(Vector3(0), wide, wide, high, 18, {0x4C6C90, Surface::Facade, 0.2f, 0.6f});
  for (float h = 18; h < high; h += 16)
    props.Column(Vector3(0, h, 0), wide + 0.4f, wide + 0.4f, 0.7f, 18, {0xFFC890, Surface::Glow}, false);
  props.Column(Vector3(0, high, 0), wide * 0.7f, wide * 0.5f, 7, 12, {0x8A7C80});
  props.Beam(Vector3(0, high + 7, 0), Vector3(0, high + 22, 0), 0.5f, {0x4C4044});
}

// It eats away the terrace.
void PieceMaker::BucketWheel(float z, float d) {
  const Brush yellow{0xF0B429}, steel{0x4D5560}, dark{0x2A2C30};
  const float s = d < 0 ? 1.f : -1.f;  // towards the road
  constexpr float wheel = 7;           // m
  Stand(z, d);
  props.Box(Vector3(0, 0, 0), Vector3(13, 2.6f, 15), dark);
  props.Column(Vector3(0, 2.6f, 0), 5, 4.4f, 3.4f, 10, steel);
  props.Box(Vector3(0, 6, 0), Vector3(9, 6, 9), yellow);
  const Vector3 hub(s * 3, 15, -27), top(0, 31, 2);
  props.Beam(Vector3(0, 9, 0), hub, 1.7f, yellow);
  props.Beam(Vector3(0, 9, 0), top, 1.1f, yellow);
  props.Beam(top, hub, 0.4f, steel);
  props.Beam(top, Vector3(0, 13, 24), 0.4f, steel);
  props.Beam(Vector3(0, 9, 0), Vector3(0, 13, 24), 1.6f, yellow);
  props.Box(Vector3(0, 11, 24), Vector3(7, 5, 6), steel);
  props.Pipe(hub - Vector3(0.9f, 0, 0), hub + Vector3(0.9f, 0, 0), wheel, 16, yellow, true);
  props.Pipe(hub - Vector3(1, 0, 0), hub + Vector3(1, 0, 0), wheel * 0.55f, 12, dark, true);
  for (int i = 0; i < 10; ++i) {
    const float a = 0.628f * float(i);
    props.Beam(hub + Vector3(-1.2f, std::sin(a) * wheel, std::cos(a) * wheel),
        hub + Vector3(1.2f, std::sin(a) * wheel, std::cos(a) * wheel), 2, steel);
  }
}

// Needles of rock that the road leads round.
void PieceMaker::Needles(float z, float d) {
  for (int i = 0; i < 4; ++i) {
    const float high = dice.Between(16, 34), wide = dice.Between(4, 6.5f);
    Stand(z + 13 * float(i) - 20, d + dice.Between(-5, 5));
    props.Rock(Vector3(0, -1, 0), Vector3(wide * 2.6f, 5, wide * 2.4f), dice.Next(), {0xA87850, Surface::Ground});
    props.Column(Vector3(0, 1, 0), wide, wide * 0.6f, high, 8, {0xB0643C, Surface::Strata}, false);
    props.Column(Vector3(0, 1 + high, 0), wide * 1.1f, wide * 0.8f, wide, 8, {0xA05434, Surface::Strata});
  }
}

PieceMaker::Bend PieceMaker::TightBend() const {
  constexpr float tight = 1.f / 60;  // radians a metre
  Bend bend{0, 0, swing > 0 ? -1.f : 1.f};
  for (float z : rows) {
    if (std::abs(sweep->At(z).curve) < tight) continue;
    if (bend.to == 0) bend.from = z;
    bend.to = z;
  }
  return bend;
}

// Red and white, with lamps on it, along its outside: one sees from far away how tight it is.
void PieceMaker::BarHairpin() {
  if (shape != Shape::Hairpin) return;
  const auto [from, to, outer] = hairpin;
  const float wall = outer < 0 ? style.left[size_t(style.leftWall)].d : style.right[size_t(style.rightWall)].d;
  constexpr float block = 3;  // m
  int number = 0;
  for (float z = from - 15; z < to + 15; z += block, ++number) {
    const float d = outer * (wall - 0.15f);
    props.Stand(At(z, d, GroundHeight(style, z, d)), Heading(z));
    const float size = block * (1 + std::abs(sweep->At(z).curve) * wall) - 0.2f;  // the outside is longer
    props.Box(Vector3(0, 0, 0), Vector3(0.3f, 1.2f, size), {number % 2 ? 0xEDEAE2u : 0xD8402Cu});
    if (number % 2 == 0) props.Box(Vector3(0, 1.2f, 0), Vector3(0.3f, 0.3f, 0.5f), {0xFF5A2C, Surface::Glow});
  }
}

// A sign on both sides where its piece begins: one reads it on the road before, in time to brake.
void PieceMaker::WarnOfHairpin() {
  if (shape != Shape::Hairpin) return;
  constexpr float z = 12, thick = .1f;  // m; the second: share of the sign's size
  const bool isHung = style.closed && area != Area::Cave;
  const float size = isHung ? 1.7f : area == Area::Downtown ? 1.8f : 3.2f, low = isHung ? 3.5f : 2.6f, inner = -hairpin.outer;
  const Brush red{0xA82420, Surface::Glow}, white{0xD8D4CC, Surface::Glow};
  for (const int side : {-1, 1}) {
    const float wall = side < 0 ? style.left[size_t(style.leftWall)].d : style.right[size_t(style.rightWall)].d;
    const float d = float(side) * Widened(wall + (isHung ? -1.1f : size / 2), HalfWidth(z));
    props.Stand(At(z, d, isHung ? 0 : std::max(GroundHeight(style, z, d), 0.f)), Heading(z));
    if (!isHung) props.Beam(Vector3(0, -.5f, .1f), Vector3(0, low, .1f), .2f, {0x3A3F48});
    props.Box(Vector3(0, low, 0), Vector3(size, size, .1f), red, {0x3A3F48});
    const auto at = [&](float x, float y) { return Vector3(inner * x * size, low + y * size, -.12f); };
    const Vector3 way[] = {at(-.24f, .14f), at(-.24f, .66f), at(-.1f, .84f), at(.1f, .84f), at(.22f, .66f), at(.22f, .2f)};
    for (size_t i = 0; i + 1 < std::size(way); ++i) props.Beam(way[i], way[i + 1], thick * size, white);
    for (const float tip : {.04f, .4f}) props.Beam(at(tip, .38f), at(.22f, .16f), thick * size, white);
  }
}

void PieceMaker::DressSweep() {
  if (!sweep) return;
  BarHairpin();
  WarnOfHairpin();
  const auto [apex, inner] = HeartOfSweep();
  switch (area) {
    case Area::River: BendMurals(); break;
    case Area::Docks: BendLights(12.45f, 0.85f, 0xFFC040, 0.16f); break;
    case Area::Downtown: NeonArrows(); break;
    case Area::Freeway:
      BendLights(9.6f, 1, 0xFF8A3C, 0.16f);
      Needles(apex, inner > 0 ? 32 : -46);
      break;
    case Area::Industry:
      BendLights(11.7f, 0.95f, 0xFFB050, 0.16f);
      CoolingTower(apex, inner * 68);
      break;
    case Area::Quarry: BucketWheel(apex, inner * 44); break;
    case Area::RaisedFreeway:
      BendLights(9.5f, 0.8f, 0xFF70A0, 0.16f);
      GlassTower(apex, inner * 50);
      break;
    case Area::Tunnel: BendLights(10.25f, 1.45f, 0x40B0FF, 0.2f); break;
    case Area::Bunker: BendLights(10.9f, 2.3f, 0xFF4030, 0.16f); break;
    case Area::Mountain: BendLights(10.2f, 1.05f, 0xFF7A40, 0.12f); break;
    default: break;
  }
}

}  // namespace content

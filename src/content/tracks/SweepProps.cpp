// Props that make a long bend memorable: along its outside, and in its centre.
#include "content/tracks/PieceMaker.h"

namespace content {

std::vector<PieceMaker::Bend> PieceMaker::Bends() const {
  std::vector<Bend> bends;
  for (float z : rows) {
    const float curvature = Curvature(z);
    if (std::abs(curvature) < 0.0057f) continue;  // where the bend is eased in and out
    const float outerSide = curvature < 0 ? 1.f : -1.f;
    if (bends.empty() || bends.back().outerSide != outerSide) bends.push_back({z, z, outerSide});
    bends.back().to = z;
  }
  return bends;
}

bool PieceMaker::IsOutside(int side, float from, float to) const {
  return sweep && std::ranges::any_of(Bends(), [&](const Bend& bend) {
    return int(bend.outerSide) == side && from < bend.to && to > bend.from;
  });
}

PieceMaker::SweepCentre PieceMaker::FindSweepCentre() const {
  if (!sweep) return {};
  const std::vector<Bend> bends = Bends();
  const Bend& longest = *std::ranges::max_element(bends, {}, [](const Bend& bend) { return bend.to - bend.from; });
  return {(longest.from + longest.to) / 2, -longest.outerSide};
}

// A line of light along the outside of each bend. d, h: where its lower edge is; height: of the line, m
void PieceMaker::AddBendLights(float d, float h, uint32_t color, float height) {
  for (const Bend& bend : Bends()) {
    const auto line = [&](float up) {
      return Line([=, this](float z) { return At(z, bend.outerSide * Widened(d, HalfWidth(z)), h + up); });
    };
    AddBandOnSide(*piece.scenery, bend.outerSide, line(0), line(height), {color, Surface::Glow}, bend.from, bend.to);
  }
}

// One mural, as long as the bend.
void PieceMaker::AddBendMurals() {
  constexpr float bottom = 1.7f, top = 13.4f, offset = 0.12f;  // m up the bank, and above its surface
  static constexpr uint32_t paints[][6] = {{0x14344E, 0x1F6F78, 0x3E9FA0, 0xE9D8AE, 0xF0A040, 0xC2402C},
      {0x3A2350, 0x7A2E6E, 0xD9607A, 0xF08A4A, 0xF6C860, 0xF3E6C0}, {0x173F38, 0x2B7A5A, 0x7FAE6A, 0xEBDDB2, 0xE8A03C, 0xD9622F}};
  int number = int(dice.Pick(3));
  for (const Bend& bend : Bends()) {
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
    for (float z = bend.from; z + rowSpacing <= bend.to; z += rowSpacing)
      for (int i = 0; i < 6; ++i) {
        const float left = side > 0 ? z + rowSpacing : z, right = side > 0 ? z : z + rowSpacing;  // as seen from the road
        const float a = edge(i, left), b = std::max(edge(i + 1, left), a), d = edge(i, right), c = std::max(edge(i + 1, right), d);
        if (b - a > 0.01f || c - d > 0.01f)
          PaintBank(side, left, {{{0, a}, {0, b}, {rowSpacing, c}, {rowSpacing, d}}}, {paint[i], Surface::Bank}, offset);
      }
  }
}

// Arrows of light on the houses at the outside.
void PieceMaker::AddNeonArrows() {
  for (const Bend& bend : Bends())
    for (float z = bend.from; z < bend.to; z += 8) {
      const float fraction = (z - bend.from) / (bend.to - bend.from);
      const Brush light{Mix(0xFF3C9C, 0x28C8FF, fraction), Surface::Glow};
      SetOrigin(z, bend.outerSide * 14.8f, /*onGround=*/false);
      for (const float up : {-1.5f, 1.5f}) props.Beam(Vector3(0, 6.7f + up, -1), Vector3(0, 6.7f, 0.9f), 0.34f, light);
    }
}

// A glass tower, round which the road winds.
void PieceMaker::AddGlassTower(float z, float d) {
  constexpr float base = -25, radius = 13;  // m
  const float height = dice.Between(72, 95);
  props.SetOrigin(At(z, d, base));
  props.Column(Vector3(0), radius, radius, height, 18, {0x4C6C90, Surface::Facade, 0.2f, 0.6f});
  for (float h = 18; h < height; h += 16)
    props.Column(Vector3(0, h, 0), radius + 0.4f, radius + 0.4f, 0.7f, 18, {0xFFC890, Surface::Glow}, /*capped=*/false);
  props.Column(Vector3(0, height, 0), radius * 0.7f, radius * 0.5f, 7, 12, {0x8A7C80});
  props.Beam(Vector3(0, height + 7, 0), Vector3(0, height + 22, 0), 0.5f, {0x4C4044});
}

// An excavator that digs away the terrace.
void PieceMaker::AddBucketWheel(float z, float d) {
  const Brush yellow{0xF0B429}, steel{0x4D5560}, dark{0x2A2C30};
  const float s = d < 0 ? 1.f : -1.f;  // towards the road
  constexpr float wheelRadius = 7;     // m
  SetOrigin(z, d);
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
  props.Pipe(hub - Vector3(0.9f, 0, 0), hub + Vector3(0.9f, 0, 0), wheelRadius, 16, yellow, /*capped=*/true);
  props.Pipe(hub - Vector3(1, 0, 0), hub + Vector3(1, 0, 0), wheelRadius * 0.55f, 12, dark, /*capped=*/true);
  for (int i = 0; i < 10; ++i) {
    const float a = 0.628f * float(i);
    props.Beam(hub + Vector3(-1.2f, std::sin(a) * wheelRadius, std::cos(a) * wheelRadius),
        hub + Vector3(1.2f, std::sin(a) * wheelRadius, std::cos(a) * wheelRadius), 2, steel);
  }
}

// Needles of rock that the road leads round.
void PieceMaker::AddNeedles(float z, float d) {
  for (int i = 0; i < 4; ++i) {
    const float height = dice.Between(16, 34), radius = dice.Between(4, 6.5f);
    SetOrigin(z + 13 * float(i) - 20, d + dice.Between(-5, 5));
    props.Rock(Vector3(0, -1, 0), Vector3(radius * 2.6f, 5, radius * 2.4f), dice.Next(), {0xA87850, Surface::Ground});
    props.Column(Vector3(0, 1, 0), radius, radius * 0.6f, height, 8, {0xB0643C, Surface::Strata}, /*capped=*/false);
    props.Column(Vector3(0, 1 + height, 0), radius * 1.1f, radius * 0.8f, radius, 8, {0xA05434, Surface::Strata});
  }
}

void PieceMaker::DressSweep() {
  if (!sweep) return;
  const auto [apex, inner] = FindSweepCentre();
  switch (area) {
    case Area::River: AddBendMurals(); break;
    case Area::Docks: AddBendLights(12.45f, 0.85f, 0xFFC040, 0.16f); break;
    case Area::Downtown: AddNeonArrows(); break;
    case Area::Freeway:
      AddBendLights(9.6f, 1, 0xFF8A3C, 0.16f);
      AddNeedles(apex, inner > 0 ? 32 : -46);
      break;
    case Area::Industry:
      AddBendLights(11.7f, 0.95f, 0xFFB050, 0.16f);
      AddCoolingTower(apex, inner * 68);
      break;
    case Area::Quarry: AddBucketWheel(apex, inner * 44); break;
    case Area::RaisedFreeway:
      AddBendLights(9.5f, 0.8f, 0xFF70A0, 0.16f);
      AddGlassTower(apex, inner * 50);
      break;
    case Area::Tunnel: AddBendLights(10.25f, 1.45f, 0x40B0FF, 0.2f); break;
    case Area::Bunker: AddBendLights(10.9f, 2.3f, 0xFF4030, 0.16f); break;
    case Area::Mountain: AddBendLights(10.2f, 1.05f, 0xFF7A40, 0.12f); break;
    default: break;
  }
}

}  // namespace content

// Props that a shape of road needs in every area: the island of a fork, the barriers of a chicane, the roof of a gallery.
#include "content/tracks/PieceMaker.h"

namespace content {

void PieceMaker::MakeShape() {
  AddChevrons();
  if (coverTo > 0) MakeGallery();
  if (shape == Shape::Fork) MakeIsland();
  if (shape == Shape::Leap) MakeGreatRamp();
  if (shape == Shape::Jump) {
    if (hasNarrowRamp) PaintRamp(rampEnd - 44, 6);
    // Marks the edge that players should aim for, a little above the road, so that the surfaces don't intersect.
    auto edge = [this](float d) { return Line([this, d](float z) { return At(z, d, RampHeight(z, d) + 0.06f); }); };
    const float halfWidth = hasNarrowRamp ? piece.rampBaseHalfWidth : halfRoadWidth, middle = piece.rampCentre,
                step = halfWidth / 2;
    for (float d = middle - halfWidth; d < middle + halfWidth; d += step)
      AddBand(*piece.scenery, edge(d), edge(d + step), {0xFFC81E, Surface::Hazard}, rampEnd - 4, rampEnd,
          [=](float z, bool isRight) { return Vector4(isRight ? d + step : d, z, 0, 0); });
    // Posts at both ends of the edge. A ramp beside the road's middle has only the one towards the wall.
    for (float s : {-1.f, 1.f}) {
      if (s * middle < 0) continue;
      // On a narrow ramp they stand inside its edges, since cars fit between the ramp and the wall.
      SetOrigin(rampEnd - 2, middle + s * (halfWidth + (hasNarrowRamp ? -0.3f : 0.4f)), /*onGround=*/false);
      props.Box(Vector3(0, 0, 0), Vector3(0.5f, 5, 0.5f), {0xFFD21E, Surface::Hazard});
      props.Column(Vector3(0, 5, 0), 0.26f, 0.5f, 0.45f, 8, {0x4A4E56});  // a bowl for the fire, with embers
      props.Column(Vector3(0, 5.4f, 0), 0.44f, 0.36f, 0.16f, 8, {0xFF8A2C, Surface::Glow});
    }
  }
  if (shape == Shape::Chicane)
    for (int i = 0; i < 2; ++i) MakeDeflector(80 + 65 * float(i), i % 2 ? 1.f : -1.f);
}

// A barrier that leads from the wall into the road. Cars that hit it slide along.
void PieceMaker::MakeDeflector(float z, float s) {
  constexpr float behindWall = 0.6f;  // m behind the wall, since the barrier's blunt end would stop cars that slide along the wall
  const float wall = style.WallDistance(s) + behindWall, inner = halfRoadWidth - 3;
  // It runs 2.75 m along the road for each metre across, which is flat enough for cars to slide.
  const Vector3 from = At(z + 17 - 2.75f * (wall - inner), s * wall), to = At(z + 17, s * inner);
  const float barrierLength = Distance(from, to), yaw = std::atan2(to.x - from.x, to.z - from.z);
  props.SetOrigin(from, yaw);
  AddSolidBox(Vector3(0, 0, barrierLength / 2), Vector3(0.7f, 1.1f, barrierLength));
  // The part beside the road is so high that no car flies behind it.
  const float besideRoad = barrierLength * (wall - halfRoadWidth) / (wall - inner);
  AddSolidBox(Vector3(0, 0, besideRoad / 2), Vector3(0.7f, 8, besideRoad));
  constexpr int blocks = 7;
  for (int block = 0; block < blocks; ++block)
    props.Box(Vector3(0, 0, (float(block) + 0.5f) * barrierLength / blocks), Vector3(0.7f, 1.1f, barrierLength / blocks - 0.12f),
        {block % 2 ? 0xEDEAE2u : 0xD8402Cu}, {0xEDEAE2});
  SetOrigin(z + 16, s * (halfRoadWidth - 1.2f), /*onGround=*/false);  // behind the barrier, so that the board hides no passing car
  props.Box(Vector3(0, 1.3f, 0), Vector3(3.6f, 1.4f, 0.1f), {0xFFD21E, Surface::Chevron, 0, -s}, {0x3A3F48});
  for (float x : {-1.3f, 1.3f}) props.Beam(Vector3(x, 0, 0.1f), Vector3(x, 1.4f, 0.1f), 0.12f, {0x3A3F48});
}

// A low rail along which cars slide. Its collider is as high as the obstacle past which it leads them, and so thick that no car is
// fast enough to get through it and hit the obstacle all the same.
void PieceMaker::MakeRail(const Vector3& position, float yaw, float side, float size, float height, const Brush& brush) {
  constexpr float width = 0.3f, colliderWidth = 2;  // m
  props.SetOrigin(position, yaw);
  props.Box(Vector3(0, -0.5f, 0), Vector3(width, 1.4f, size), brush);
  AddSolidBox(Vector3(side * (colliderWidth - width) / 2, 0, 0), Vector3(colliderWidth, height, size));
}

void PieceMaker::MakeIsland() {
  auto halfWidth = [this](float z) { return std::max(0.f, HalfWidth(z) - halfRoadWidth - 3) * 1.1f; };
  float from = 0, to = 0;
  for (float z : rows)
    if (halfWidth(z) > 0.3f) {
      if (from <= 0) from = z;
      to = z;
    }
  const bool isSnowy = area == Area::Mountain || area == Area::Ice;
  const Brush kerb{0xE8E2D4, Surface::Kerb, 1},
      paving = isSnowy ? Brush{0xD6E0EA, Surface::Snow} : Brush{0x9A927E, Surface::Concrete};
  auto line = [&](float s, float shrink, float h) {
    return Line([=, this](float z) { return At(z, s * std::max(0.05f, halfWidth(z) - shrink), h); });
  };
  AddBand(*piece.scenery, line(-1, 0, 0), line(-1, 0.25f, 0.8f), kerb, from, to);
  AddBand(*piece.scenery, line(-1, 0.25f, 0.8f), line(1, 0.25f, 0.8f), paving, from, to);
  AddBand(*piece.scenery, line(1, 0.25f, 0.8f), line(1, 0, 0), kerb, from, to);
  for (float side : {-1.f, 1.f}) {
    const Line base = line(side, 0.4f, -1), top = line(side, 0.4f, 1.5f);
    AddBandOnSide(*piece.walls, side, top, base, {0}, from, to);  // faces away from the island's middle
  }
  piece.sightBlockers.push_back({At(from - 2, 0, 3), Vector3(7, 8, 1), Heading(from)});
  piece.noses.push_back({At(from, 0, 3), Vector3(9, 6, 44), Heading(from)});
  SetOrigin(from + 1, 0, /*onGround=*/false);
  props.Column(Vector3(0), 0.9f, 0.9f, 1.1f, 8, {0xFFD21E, Surface::Hazard});
  props.Beam(Vector3(0, 0, 0.5f), Vector3(0, 2.4f, 0.5f), 0.16f, {0x3A3F48});
  props.Box(Vector3(-1, 2.2f, 0.4f), Vector3(2, 1.5f, 0.1f), {0xFFD21E, Surface::Chevron, 0, -1}, {0x3A3F48});
  props.Box(Vector3(1, 2.2f, 0.4f), Vector3(2, 1.5f, 0.1f), {0xFFD21E, Surface::Chevron, 0, 1}, {0x3A3F48});
  for (float z = from + 24; z < to - 16; z += 20) {
    SetOrigin(z, 0, /*onGround=*/false);
    if (style.closed) {
      props.Box(Vector3(0, 0.7f, 0), Vector3(1.2f, area == Area::Cave ? 13 : 7, 1.8f), {0x8E9294, Surface::Concrete});
      continue;
    }
    props.Column(Vector3(0, 0.7f, 0), 0.16f, 0.1f, 9, 5, {0x4C525C}, /*capped=*/false);
    props.Box(Vector3(0, 9.6f, 0), Vector3(3.6f, 0.16f, 0.5f), {0xFFE3B0, Surface::Glow}, {0x4C525C});
  }
}

namespace {
struct GalleryColors {
  uint32_t wall, band, lamp;
};
}  // namespace
static GalleryColors ColorsOfGallery(Area area) {
  switch (area) {
    case Area::River: return {0xC8B697, 0x2F7F86, 0xFFDDA8};
    case Area::Docks: return {0x9EA2A4, 0xE2B22C, 0xE4EEF8};
    case Area::Downtown: return {0x8C8A9A, 0xC2416E, 0xDCE4FF};
    case Area::Freeway: return {0xB3A68F, 0xD8602C, 0xFFC27A};
    case Area::Industry: return {0x94958A, 0xD9702A, 0xEEF2D6};
    case Area::RaisedFreeway: return {0xA89C98, 0x4C6C9C, 0xFFD9A0};
    case Area::Mountain:
    case Area::Ice: return {0x8C98A8, 0xC8402C, 0xFFC27A};
    default: return {0xB3A68F, 0xE0B030, 0xFFC27A};
  }
}

// A roof on a closed wall and a row of pillars, which makes light and shade alternate.
void PieceMaker::MakeGallery() {
  const bool isSnowy = area == Area::Mountain || area == Area::Ice;
  const GalleryColors colors = ColorsOfGallery(area);
  const Brush wall{colors.wall, Surface::Concrete}, beam{Shade(colors.wall, 0.8f)};
  const Brush roof{isSnowy ? 0xE4EDF4u : 0x9C917Cu, isSnowy ? Surface::Snow : Surface::Concrete};
  constexpr float inner = 9.9f, outer = 10.9f, bottom = 6.3f, top = 7.5f;
  AddStrip({-inner, top - 0.8f}, {-inner, 2.2f}, wall, coverFrom, coverTo);
  AddStrip({-inner, 2.2f}, {-inner, 1.3f}, {colors.band}, coverFrom, coverTo);
  AddStrip({-inner, 1.3f}, {-inner, -0.5f}, wall, coverFrom, coverTo);
  AddStrip({-outer, -0.5f}, {-outer, top}, wall, coverFrom, coverTo);
  constexpr float lamps[]{5, -6};
  for (const auto& [right, left] : {std::pair(inner, lamps[0]), {lamps[0], -0.5f}, {-0.5f, lamps[1]}, {lamps[1], -inner}})
    AddStrip(
        {right, bottom}, {left, bottom}, wall, coverFrom, coverTo);  // with vertices below the lamps, so that their light shows
  AddStrip({-outer, top}, {outer, top}, roof, coverFrom, coverTo);
  AddStrip({outer, top}, {outer, bottom}, wall, coverFrom, coverTo);
  AddStrip({inner, bottom}, {inner, bottom - 0.01f}, wall, coverFrom, coverTo);
  AddStrip({outer, bottom}, {inner, bottom}, wall, coverFrom, coverTo);
  for (float z = coverFrom; z <= coverTo; z += 10) {
    SetOrigin(z, 0, /*onGround=*/false);
    props.Box(Vector3(10.4f, -0.5f, 0), Vector3(0.9f, bottom + 0.6f, 1.2f), wall);
    AddSolidBox(Vector3(10.4f, 0, 0), Vector3(0.9f, bottom, 1.2f));
    props.Box(Vector3(0, bottom - 0.4f, 0), Vector3(2 * inner, 0.5f, 0.8f), beam);
    props.Box(Vector3(-inner, -0.5f, 0), Vector3(0.3f, bottom + 0.2f, 0.8f), beam);
  }
  for (float z = coverFrom + 5; z < coverTo; z += 10) {
    MakeRail(At(z, 9.85f, 0), Heading(z), /*side=*/1, /*size=*/10.3f, bottom, wall);  // leads cars past the pillars
    props.SetOrigin(At(z, -inner, 0), Heading(z));
    AddSolidBox(Vector3(-0.15f, 0, 0), Vector3(0.3f, bottom, 10.3f));
  }
  for (float side : {-1.f, 1.f})  // leads in cars that drive beside the road, where there is room
    if (style.WallDistance(side) > inner - 0.2f)
      MakeRail(At(coverFrom - 11, side * 14.8f, 0), Heading(coverFrom - 11) - side * 0.45f, side, /*size=*/24, bottom, wall);
  for (float z : {coverFrom, coverTo}) {
    SetOrigin(z, 0, /*onGround=*/false);
    props.Box(Vector3(0, bottom - 0.1f, 0), Vector3(23, 1.9f, 1), {0xE0B030, Surface::Hazard}, wall);
    props.Box(Vector3(-10.8f, -0.5f, 0), Vector3(1.6f, bottom + 0.4f, 1), wall);
  }
  for (float z = coverFrom + 15; z < coverTo; z += 20) {
    SetOrigin(z, 0, /*onGround=*/false);
    for (float d : lamps) {
      props.Box(Vector3(d, bottom - 0.2f, 0), Vector3(0.5f, 0.18f, 3), {colors.lamp, Surface::Glow});
      piece.lamps.push_back({At(z, d, bottom - 0.6f), LinearLight(colors.lamp) * 1.7f, /*range=*/17});
    }
  }
  MakeRoof(bottom, coverFrom, coverTo);
  MakeShadowCaster({{-outer, 0}, {-outer, top}, {outer, top}}, coverFrom, coverTo);
  piece.tunnels.push_back({At((coverFrom + coverTo) / 2, 0, 3), {24, 8, coverTo - coverFrom}, 0});
}

}  // namespace content

#include "content/tracks/PieceMaker.h"
#include "content/tracks/Signs.h"

namespace content {

// The wall round the tunnel's mouth, wide enough to hide the end of an area's ground.
void PieceMaker::MakePortal(float z, int facing) {
  const std::vector<SectionPoint>& arch = StyleOf(Area::Tunnel).right;
  const Brush wall{0x9C968A, Surface::Ground}, rim{0xF0B429, Surface::Hazard}, coping{0xE2DCCE, Surface::Ground};
  const Vector2 centre(0, 2);
  constexpr float outerScale = 2.7f;
  props.SetOrigin(Vector3(0));
  // Returns a point in the plane of the tunnel's first row of vertices. A wall perpendicular to the road would leave a gap.
  auto archPoint = [&](float side, size_t point, float scale, float offset) {
    Vector2 p = centre + (Vector2(arch[point].d, arch[point].h) - centre) * scale;
    return At(z, side * p.x, p.y) - Vector3(0, 0, float(facing) * offset);
  };
  auto quad = [&](float side, const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush) {
    if (side * float(facing) > 0) props.Quad(a, d, c, b, brush);
    else props.Quad(a, b, c, d, brush);
  };
  auto ring = [&](float inner, float outer, float offset, const Brush& brush) {
    for (size_t i = 0; i + 1 < arch.size(); ++i)
      for (float side : {-1.f, 1.f})
        quad(side, archPoint(side, i, inner, offset), archPoint(side, i, outer, offset), archPoint(side, i + 1, outer, offset),
            archPoint(side, i + 1, inner, offset), brush);
  };
  ring(1, outerScale, 0, wall);
  ring(1, 1.09f, 0.35f, rim);
  ring(outerScale * 0.93f, outerScale, 0.5f, coping);
  // Beside a raised road the ground lies far below.
  const Vector3 down(0, -30, 0);
  for (float side : {-1.f, 1.f}) {
    Vector3 last = archPoint(side, 0, 1, 0);
    for (size_t i = 0; arch[i].h < centre.y; ++i) {
      const Vector3 next = archPoint(side, i, outerScale, 0);
      quad(side, last + down, next + down, next, last, wall);
      last = next;
    }
  }
  if (facing < 0) return;
  SetOrigin(z, 0, /*onGround=*/false);
  const Brush name{0x1E4F96, Surface::Sign, SignNumber(Board::Tunnel, uint32_t(nextArea))};
  props.Box(Vector3(0, 9.6f, -0.5f), Vector3(13, 2.4f, 0.3f), name, {0x39424C});
}

// A low wall that leads cars from beside the road into the tunnel's mouth.
void PieceMaker::MakeFunnel(float from, float to) {
  const AreaStyle& tube = StyleOf(Area::Tunnel);
  for (int side : {-1, 1}) {
    const float outerDistance = style.WallDistance(side), tubeDistance = tube.WallDistance(side);
    if (outerDistance <= tubeDistance) continue;
    auto line = [&](float h) {
      return Line(
          [=, this](float z) { return At(z, float(side) * Lerp(outerDistance, tubeDistance, (z - from) / (to - from)), h); });
    };
    AddBandOnSide(*piece.walls, side, line(-1), line(8), {0}, from, to);
    AddBandOnSide(*piece.scenery, side, line(-1), line(1.2f), {0xC9C2B4, Surface::Ground}, from, to);
  }
}

// The hill over the tunnel: the land of one area turns into that of the other, and rises between.
// Towards a closed area it ends at its top, since its back is never visible.
void PieceMaker::MakeHill() {
  constexpr int columns = 22, sections = 12;
  constexpr float edges[columns / 2] = {5, 13, 20, 27, 34, 48, 70, 110, 170, 240, 330};
  constexpr float behindWall = .6f;  // m
  const float from = style.closed ? length / 2 : coverFrom + behindWall, to = next.closed ? length / 2 : coverTo - behindWall;
  const Brush before = LandBrush(style.closed ? nextArea : area), after = LandBrush(next.closed ? area : nextArea);
  const AreaStyle& openStyle = style.closed ? next : style;
  auto land = [&](const AreaStyle& areaStyle, float z, float x) {
    const AreaStyle& open = areaStyle.closed ? openStyle : areaStyle;
    return open.right.back().d < 100 ? -25 : GroundHeight(open, z, x) - 0.6f;
  };
  const auto riseAt = [&](float t) {  // t: from 0 where the hill begins to 1 where it ends
    if (next.closed) return std::sin(t * 1.57f);
    return style.closed ? std::cos(t * 1.57f) : std::sin(t * 3.14f);
  };
  const auto minHeight = [](float x) {  // what the portal's wall holds back
    const float height = 15 - x * x / 70;
    if (std::abs(x) < 14) return std::max(height, 9.f);
    return std::abs(x) < 30 ? height : -Infinity;
  };
  auto point = [&](int i, int j) {
    const float x = i < columns / 2 ? -edges[columns / 2 - 1 - i] : edges[i - columns / 2];
    const float t = float(j) / sections, z = from + (to - from) * t;
    const float bump = 34 * std::exp(-x * x / 22000) * (1.15f + 0.4f * Noise(x / 36, z / 26, seed));
    const float height = land(style, from, x) * (1 - t) + land(next, to, x) * t + bump * riseAt(t);
    return At(z, x, std::max(height, minHeight(x)));
  };
  props.SetOrigin(Vector3(0));
  for (int i = 0; i + 1 < columns; ++i) {
    for (int j = 0; j < sections; ++j) {
      const Brush& ground = j < sections * 2 / 3 ? before : after;
      props.Triangle(point(i, j), point(i, j + 1), point(i + 1, j + 1), ground);
      props.Triangle(point(i, j), point(i + 1, j + 1), point(i + 1, j), ground);
    }
    if (std::abs(i - columns / 2 + 1) < 2) continue;  // the tunnel's mouth
    const Vector3 down(0, -40, 0);
    Vector3 a = point(i, 0), b = point(i + 1, 0), c = point(i, sections), d = point(i + 1, sections);
    if (!style.closed) props.Quad(a + down, a, b, b + down, before);
    if (!next.closed) props.Quad(d + down, d, c, c + down, after);
  }
}

// Houses of a city, which stand right in front of its tunnels.
void PieceMaker::MakeStreet(float from, float to) {
  constexpr float depth = 24, width = 26;  // m
  for (float z = from + depth / 2; z < to; z += depth)
    for (int side : {-1, 1}) {
      const uint32_t choice = uint32_t(z) * 7 + uint32_t(side + 1) * 5;
      props.SetOrigin(At(z, float(side) * (houseDistance + width / 2), 0), Heading(z));
      AddTownHouse(
          {width, 26 + float(choice % 5) * 9, depth - 1.5f}, choice % 2 ? 0x3C5878 : 0x50607E, /*isStone=*/false, /*setback=*/0);
      props.SetOrigin(At(z, float(side) * 9.4f, 0.2f), Heading(z));
      AddLampPostHere(side, 8, 0xFFCF8A, /*lit=*/true);
    }
}

// Adds the lamps of the tunnel, and before and behind it those of roofed areas, so that no stretch is dark.
void PieceMaker::MakeLampsUnderRoofs(const AreaStyle& tube) {
  const auto styleAt = [&](float z) -> const AreaStyle& {
    if (z < coverFrom) return style;
    return z > coverTo ? next : tube;
  };
  for (float z = -lampSpacing / 2; z < length + lampSpacing; z += lampSpacing) {
    const AreaStyle& areaStyle = styleAt(z);
    if (!areaStyle.closed) continue;
    if (&areaStyle == &StyleOf(Area::Cave)) {
      AddCaveLight(z, z < coverFrom ? 0 : length);
      continue;
    }
    const float height = areaStyle.lampHeight;
    SetOrigin(z, 0, /*onGround=*/false);
    for (float d : {-5.f, 5.f}) {
      piece.lamps.push_back({At(z, d, height - 0.7f), LinearLight(areaStyle.lampColor) * 4.6f, /*range=*/15});
      if (z > 0 && z < length)
        props.Box(Vector3(d, height - 0.2f, 0), Vector3(0.6f, 0.2f, 3.6f), {areaStyle.lampColor, Surface::Glow});
    }
  }
}

Piece PieceMaker::MakeTransition() {
  const AreaStyle& tube = StyleOf(Area::Tunnel);
  piece.area = area;
  piece.shape = shape;
  LayOut();
  length = 240;
  rows.clear();
  for (float z = 0; z <= length; z += rowSpacing) rows.push_back(z);
  piece.exit = At(length, 0);
  piece.length = length;
  coverFrom = style.closed ? 20 : 60;
  coverTo = next.closed ? length - 20 : length - 60;

  MakeRoad(style.road, 0, length / 2);
  MakeRoad(next.road, length / 2, length);
  for (int side : {-1, 1}) {
    MakeSide(style, side, 0, coverFrom + rowSpacing);
    MakeSide(tube, side, coverFrom, coverTo);
    MakeSide(next, side, coverTo - rowSpacing, length);
  }
  MakeWalls(style, 0, coverFrom);
  MakeFunnel(coverFrom - 40, coverFrom);
  MakeWalls(tube, coverFrom, coverTo);
  MakeWalls(next, coverTo, length);
  MakeNodes();
  piece.tunnels = {{At((coverFrom + coverTo) / 2, 0, 4), {24, 9, coverTo - coverFrom}, 0}};

  const size_t hill = piece.scenery->triangles.size();
  MakePortal(coverFrom, /*facing=*/1);
  MakePortal(coverTo, /*facing=*/-1);
  if (!style.closed || !next.closed) MakeHill();
  CopyToShadowCaster(*piece.scenery, hill);
  MakeLampsUnderRoofs(tube);
  if (area == Area::Downtown) MakeStreet(0, coverFrom - 12);
  if (nextArea == Area::Downtown) MakeStreet(coverTo + 12, length);
  return Finish();
}

}  // namespace content

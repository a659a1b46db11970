#include "content/tracks/PieceMaker.h"
#include "content/tracks/Signs.h"

namespace content {

// The wall round the tunnel's mouth, wide enough to hide the end of an area's ground.
void PieceMaker::MakePortal(float z, int facing) {
  const std::vector<SectionPoint>& arch = StyleOf(Area::Tunnel).right;
  const Brush wall{0x9C968A, Surface::Ground}, rim{0xF0B429, Surface::Hazard}, coping{0xE2DCCE, Surface::Ground};
  const Vector2 middle(0, 2);
  constexpr float wide = 2.7f;
  props.Stand(Vector3(0));
  // In the plane of the tunnel's first row: turned, it would leave a gap.
  auto on = [&](float side, size_t point, float scale, float out) {
    Vector2 p = middle + (Vector2(arch[point].d, arch[point].h) - middle) * scale;
    return At(z, side * p.x, p.y) - Vector3(0, 0, float(facing) * out);
  };
  auto quad = [&](float side, const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush) {
    if (side * float(facing) > 0) props.Quad(a, d, c, b, brush);
    else props.Quad(a, b, c, d, brush);
  };
  auto ring = [&](float inner, float outer, float out, const Brush& brush) {
    for (size_t i = 0; i + 1 < arch.size(); ++i)
      for (float side : {-1.f, 1.f})
        quad(side, on(side, i, inner, out), on(side, i, outer, out), on(side, i + 1, outer, out), on(side, i + 1, inner, out),
            brush);
  };
  ring(1, wide, 0, wall);
  ring(1, 1.09f, 0.35f, rim);
  ring(wide * 0.93f, wide, 0.5f, coping);
  // Beside a raised road the ground lies far below.
  const Vector3 deep(0, -30, 0);
  for (float side : {-1.f, 1.f}) {
    Vector3 last = on(side, 0, 1, 0);
    for (size_t i = 0; arch[i].h < middle.y; ++i) {
      const Vector3 next = on(side, i, wide, 0);
      quad(side, last + deep, next + deep, next, last, wall);
      last = next;
    }
  }
  if (facing < 0) return;
  Stand(z, 0, false);
  const Brush name{0x1E4F96, Surface::Sign, SignOn(Board::Tunnel, uint32_t(nextArea))};
  props.Box(Vector3(0, 9.6f, -0.5f), Vector3(13, 2.4f, 0.3f), name, {0x39424C});
}

// A low wall that leads cars from beside the road into the tunnel's mouth.
void PieceMaker::MakeFunnel(float from, float to) {
  const AreaStyle& tube = StyleOf(Area::Tunnel);
  for (int side : {-1, 1}) {
    const float wide = side < 0 ? style.left[style.leftWall].d : style.right[style.rightWall].d;
    const float narrow = side < 0 ? tube.left[tube.leftWall].d : tube.right[tube.rightWall].d;
    if (wide <= narrow) continue;
    auto line = [&](float h) {
      return Line([=, this](float z) { return At(z, float(side) * Lerp(wide, narrow, (z - from) / (to - from)), h); });
    };
    Band(*piece.walls, line(side > 0 ? -1.f : 8.f), line(side > 0 ? 8.f : -1.f), {0}, from, to);
    Band(*piece.scenery, line(side > 0 ? -1.f : 1.2f), line(side > 0 ? 1.2f : -1.f), {0xC9C2B4, Surface::Ground}, from, to);
  }
}

// The hill over the tunnel: the land of one area turns into that of the other, and rises between.
// Towards a closed area it ends at its top, since its back is never visible.
void PieceMaker::MakeHill() {
  constexpr int across = 22, along = 12;
  constexpr float edges[across / 2] = {5, 13, 20, 27, 34, 48, 70, 110, 170, 240, 330};
  constexpr float behindWall = .6f;  // m
  const float from = style.closed ? length / 2 : coverFrom + behindWall, to = next.closed ? length / 2 : coverTo - behindWall;
  const Brush before = LandOf(style.closed ? nextArea : area), after = LandOf(next.closed ? area : nextArea);
  auto land = [&](const AreaStyle& look, float z, float x) {
    const AreaStyle& open = look.closed ? (style.closed ? next : style) : look;
    return open.right.back().d < 100 ? -25 : GroundHeight(open, z, x) - 0.6f;
  };
  auto at = [&](int i, int j) {
    float x = i < across / 2 ? -edges[across / 2 - 1 - i] : edges[i - across / 2], t = float(j) / along, z = from + (to - from) * t;
    float rise = next.closed ? std::sin(t * 1.57f) : style.closed ? std::cos(t * 1.57f) : std::sin(t * 3.14f);
    float bump = 34 * std::exp(-x * x / 22000) * (1.15f + 0.4f * Noise(x / 36, z / 26, seed));
    float h = land(style, from, x) * (1 - t) + land(next, to, x) * t + bump * rise;
    float cut = 15 - x * x / 70;  // height that the portal's wall holds back
    return At(z, x, std::max(h, std::abs(x) < 14 ? std::max(cut, 9.f) : std::abs(x) < 30 ? cut : h));
  };
  props.Stand(Vector3(0));
  for (int i = 0; i + 1 < across; ++i) {
    for (int j = 0; j < along; ++j) {
      const Brush& ground = j < along * 2 / 3 ? before : after;
      props.Triangle(at(i, j), at(i, j + 1), at(i + 1, j + 1), ground);
      props.Triangle(at(i, j), at(i + 1, j + 1), at(i + 1, j), ground);
    }
    if (std::abs(i - across / 2 + 1) < 2) continue;
    const Vector3 deep(0, -40, 0);
    Vector3 a = at(i, 0), b = at(i + 1, 0), c = at(i, along), d = at(i + 1, along);
    if (!style.closed) props.Quad(a + deep, a, b, b + deep, before);
    if (!next.closed) props.Quad(d + deep, d, c, c + deep, after);
  }
}

// Houses of a city, which stand right in front of its tunnels.
void PieceMaker::MakeStreet(float from, float to) {
  constexpr float depth = 24, width = 26;  // m
  for (float z = from + depth / 2; z < to; z += depth)
    for (int side : {-1, 1}) {
      const uint32_t choice = uint32_t(z) * 7 + uint32_t(side + 1) * 5;
      props.Stand(At(z, float(side) * (housesAt + width / 2), 0), Heading(z));
      TownHouse({width, 26 + float(choice % 5) * 9, depth - 1.5f}, choice % 2 ? 0x3C5878 : 0x50607E, false, 0);
      props.Stand(At(z, float(side) * 9.4f, 0.2f), Heading(z));
      LampPostHere(side, 8, 0xFFCF8A, true);
    }
}

// Adds the lamps of the tunnel, and before and behind it those of roofed areas, so that no stretch is dark.
void PieceMaker::MakeLampsUnderRoofs(const AreaStyle& tube) {
  for (float z = -lampSpacing / 2; z < length + lampSpacing; z += lampSpacing) {
    const AreaStyle& look = z < coverFrom ? style : z > coverTo ? next : tube;
    if (!look.closed) continue;
    if (&look == &StyleOf(Area::Cave)) {
      AddCaveLight(z, z < coverFrom ? 0 : length);
      continue;
    }
    const float height = look.lampHeight;
    Stand(z, 0, false);
    for (float d : {-5.f, 5.f}) {
      piece.lamps.push_back({At(z, d, height - 0.7f), LinearLight(look.lampColour) * 4.6f, 15});
      if (z > 0 && z < length) props.Box(Vector3(d, height - 0.2f, 0), Vector3(0.6f, 0.2f, 3.6f), {look.lampColour, Surface::Glow});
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
  for (float z = 0; z <= length; z += rowStep) rows.push_back(z);
  piece.exit = At(length, 0);
  piece.length = length;
  coverFrom = style.closed ? 20 : 60;
  coverTo = next.closed ? length - 20 : length - 60;

  MakeRoad(style.road, 0, length / 2);
  MakeRoad(next.road, length / 2, length);
  for (int side : {-1, 1}) {
    MakeSide(style, side, 0, coverFrom + rowStep);
    MakeSide(tube, side, coverFrom, coverTo);
    MakeSide(next, side, coverTo - rowStep, length);
  }
  MakeWalls(style, 0, coverFrom);
  MakeFunnel(coverFrom - 40, coverFrom);
  MakeWalls(tube, coverFrom, coverTo);
  MakeWalls(next, coverTo, length);
  MakeNodes();
  piece.tunnels = {{At((coverFrom + coverTo) / 2, 0, 4), {24, 9, coverTo - coverFrom}, 0}};

  const size_t hill = piece.scenery->triangles.size();
  MakePortal(coverFrom, 1);
  MakePortal(coverTo, -1);
  if (!style.closed || !next.closed) MakeHill();
  CopyToShade(*piece.scenery, hill);
  MakeLampsUnderRoofs(tube);
  if (area == Area::Downtown) MakeStreet(0, coverFrom - 12);
  if (nextArea == Area::Downtown) MakeStreet(coverTo + 12, length);
  return Finish();
}

}  // namespace content

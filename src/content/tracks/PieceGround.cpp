// The ground of a piece of track: the road, its sides, and the colliders around them.
// The road and its sides are divided into strips, which run along the road side by side. Each strip is built as a band (Bands.h).
#include <algorithm>
#include <array>
#include <cmath>
#include "content/tracks/Bands.h"
#include "content/tracks/PieceParts.h"

namespace content {

// ---- the road

static constexpr int roadStrips = 6;  // as many as narrow ramps need, which have borders at their feet, edges and middle

// Returns the borders of the road's strips, in m to the right of its middle.
static std::array<float, roadStrips + 1> StripBorders(const Course& course, float z) {
  const float halfWidth = course.HalfWidth(z);
  if (course.hasNarrowRamp) {
    const auto& [center, topHalfWidth, baseHalfWidth] = course.rampProfile;
    return {-halfWidth, center - baseHalfWidth, center - topHalfWidth, center, center + topHalfWidth, center + baseHalfWidth,
        halfWidth};
  }
  std::array<float, roadStrips + 1> borders;
  for (size_t i = 0; i < borders.size(); ++i) borders[i] = (float(i) / roadStrips * 2 - 1) * halfWidth;
  return borders;
}

void AddRoadSurface(Piece& piece, const Course& course, const Stretch& stretch) {
  const auto borderLine = [&](size_t border) {
    return RoadLine([&course, border](float z) {
      const float d = StripBorders(course, z)[border];
      return course.At(z, d, course.RampHeight(z, d));
    });
  };
  for (size_t strip = 0; strip < roadStrips; ++strip) {
    const BandDetail detail = [&](float z, bool isRight) {  // see Surface::Road
      const float d = StripBorders(course, z)[strip + size_t(isRight)];
      return Vector4(d, z, course.PaintedHalfWidth(z), course.ArrowDirection(z));
    };
    AddBand(*piece.road, course, borderLine(strip), borderLine(strip + 1), stretch.style.road, stretch.from, stretch.to, detail);
  }
}

// ---- the land or the vault beside the road

namespace {
// Builds one side of the road in strips. Each strip ends at a point of the area's cross-section.
class Roadside {
 public:
  Roadside(Piece& piece, const Course& course, const Stretch& stretch, float side)
      : piece(piece), course(course), stretch(stretch), side(side) {}
  void AddStrips() const;
  void AddOutside() const;  // adds the collider of the land beyond the wall

 private:
  void Add(Mesh& mesh, const RoadLine& inner, const RoadLine& outer, const Brush& brush, const BandDetail& detail = nullptr) const {
    AddBandOnSide(mesh, course, side, inner, outer, brush, stretch.from, stretch.to, detail);
  }
  RoadLine RoadEdge() const;
  RoadLine OuterLine(int strip) const;        // end of a strip
  RoadLine GroundLine(float distance) const;  // distance: m from the road's middle
  // These functions return Vertex::detail. The meaning of its values depends on the surface: see `Surface` in Mesh.h.
  Vector4 DetailOfStrip(int strip, float z, bool isOuter) const;
  Vector4 DetailOfSecondRoad(int strip, float z, bool isRight) const;

  Piece& piece;
  const Course& course;
  const Stretch& stretch;
  const float side;
  const std::vector<SectionPoint>& section = stretch.style.Section(side);
  const int wall = stretch.style.WallIndex(side);  // the last strip before the wall, up to which cars can drive
};
}  // namespace

// Returns the height of a ramp at the road's edge. Narrow ramps don't reach the edge.
static float RampHeightAtEdge(const Course& course, float z) { return course.RampHeight(z, Course::halfRoadWidth); }

RoadLine Roadside::RoadEdge() const {
  return [this](float z) { return course.At(z, side * course.HalfWidth(z), RampHeightAtEdge(course, z)); };
}

RoadLine Roadside::OuterLine(int strip) const {
  const bool risesWithRamp = strip < Course::CornersOnRamp(stretch.style, side);
  return [this, strip, risesWithRamp](float z) {
    const float lift = risesWithRamp ? RampHeightAtEdge(course, z) : 0;
    return course.Corner(stretch.style, side, strip, z, lift);
  };
}

// Returns the strength of a kerb's two colours, which only bends have.
static float KerbColor(const Course& course, float z) {
  constexpr float minCurvature = .003f;  // radians a metre; a radius of 333 m
  constexpr float colorPerCurvature = 300;
  return std::clamp((std::abs(course.Curvature(z)) - minCurvature) * colorPerCurvature, 0.f, 1.f);
}

Vector4 Roadside::DetailOfStrip(int strip, float z, bool isOuter) const {
  const SectionPoint& point = section[strip];
  const bool isFirst = strip == 0;
  constexpr float firstWidth = 1;  // m; approximate, since the position of the road's edge varies
  const float width = isFirst ? firstWidth : point.d - section[strip - 1].d;
  const float height = isFirst ? point.h : point.h - section[strip - 1].h;
  const float across = isOuter ? std::hypot(width, height) : 0;
  if (point.brush.surface == Surface::Kerb) return {across, z, KerbColor(course, z), 0};
  // Without a size, the shader brightens plain strips, such as parapets, as a whole instead of only their edges.
  return {across, z, point.brush.detailZ, 0};
}

// A second road beside the main one has a middle line of its own. It is never the first strip.
Vector4 Roadside::DetailOfSecondRoad(int strip, float z, bool isRight) const {
  const float halfWidth = (section[strip].d - section[strip - 1].d) / 2;
  return {isRight ? halfWidth : -halfWidth, z, halfWidth, 0};
}

// Returns a line of the roof, lowered by what hangs from it: lamps, pipes and ribs. The camera stays below them.
static RoadLine BelowLamps(RoadLine roof) {
  constexpr float hanging = 1;  // m
  return [roof = std::move(roof)](float z) { return roof(z) - Vector3(0, hanging, 0); };
}

void Roadside::AddStrips() const {
  for (int strip = 0; strip < int(section.size()); ++strip) {
    const Brush& brush = section[strip].brush;
    const BandDetail detail = [&](float z, bool isRight) {
      if (brush.surface == Surface::Road) return DetailOfSecondRoad(strip, z, isRight);
      const bool isOuter = isRight == (side > 0);
      return DetailOfStrip(strip, z, isOuter);
    };
    const RoadLine inner = strip > 0 ? OuterLine(strip - 1) : RoadEdge(), outer = OuterLine(strip);
    const bool isBeyondWall = strip > wall;
    Add(isBeyondWall ? *piece.land : *piece.road, inner, outer, brush, detail);
    if (stretch.style.closed && isBeyondWall) Add(*piece.roof, BelowLamps(inner), BelowLamps(outer), invisible);
  }
}

RoadLine Roadside::GroundLine(float distance) const {
  return [this, d = side * distance](float z) {
    const float widened = course.Widened(z, d);
    return course.At(z, widened, course.GroundHeight(stretch.style, z, widened));
  };
}

void Roadside::AddOutside() const {
  constexpr float gap = 2;            // m from the wall, so that cars on the road never touch the collider
  constexpr float maxDistance = 150;  // m
  float inner = section[wall].d + gap;
  for (int strip = wall + 1; strip < int(section.size()) && inner < maxDistance; ++strip) {
    const float outer = std::min(section[strip].d, maxDistance);
    if (outer <= inner) continue;
    const bool canBeDrivenOn = section[strip].brush.surface != Surface::Water;
    if (canBeDrivenOn) Add(*piece.outside, GroundLine(inner), GroundLine(outer), invisible);
    inner = outer;
  }
}

void AddRoadside(Piece& piece, const Course& course, const Stretch& stretch, float side) {
  const Roadside roadside(piece, course, stretch, side);
  roadside.AddStrips();
  if (!stretch.style.closed) roadside.AddOutside();
}

// ---- walls, which are colliders

static constexpr float wallBottom = -1;  // m above the road

void AddWallColliders(Piece& piece, const Course& course, const Stretch& stretch) {
  constexpr float highestFlight = 16;  // m
  const float wallTop = stretch.style.wallHeight;
  for (float side : {-1.f, 1.f}) {
    const float distance = stretch.style.WallDistance(side);
    const auto line = [&](float h) {
      return RoadLine([&course, side, distance, h](float z) { return course.At(z, side * course.Widened(z, distance), h); });
    };
    const auto addWall = [&](Mesh& mesh, float bottom, float top) {
      AddBandOnSide(mesh, course, side, line(bottom), line(top), invisible, stretch.from, stretch.to);
    };
    addWall(*piece.walls, wallBottom, wallTop);
    if (!stretch.style.closed && wallTop < highestFlight) addWall(*piece.aboveWalls, wallTop, highestFlight);
  }
}

void AddFunnel(Piece& piece, const Course& course, float from, float to) {
  constexpr float visibleHeight = 1.2f, solidHeight = 8;  // m
  const AreaStyle& tunnel = StyleOf(Area::Tunnel);
  for (float side : {-1.f, 1.f}) {
    const float startDistance = course.style.WallDistance(side), endDistance = tunnel.WallDistance(side);
    if (startDistance <= endDistance) continue;  // no funnel needed: the road is no wider than the tunnel
    const auto line = [&](float h) {
      return RoadLine(
          [=, &course](float z) { return course.At(z, side * Lerp(startDistance, endDistance, (z - from) / (to - from)), h); });
    };
    AddBandOnSide(*piece.walls, course, side, line(wallBottom), line(solidHeight), invisible, from, to);
    AddBandOnSide(*piece.scenery, course, side, line(wallBottom), line(visibleHeight), {0xC9C2B4, Surface::Ground}, from, to);
  }
}

}  // namespace content

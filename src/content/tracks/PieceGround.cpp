// The ground of a piece of track: the road, its sides, and the colliders around them.
#include <algorithm>
#include <array>
#include <cmath>
#include "content/tracks/Bands.h"
#include "content/tracks/PieceParts.h"

namespace content {

// ---- the road

static constexpr int roadStrips = 6;

// Returns the borders of the strips that the road consists of, in m to the right of its middle. Six strips are needed for narrow
// ramps, which have borders at their feet, edges and middle.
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

void AddRoadSurface(Piece& piece, const Course& course, const Brush& surface, float from, float to) {
  for (size_t strip = 0; strip < roadStrips; ++strip) {
    const auto borderLine = [&](size_t border) {
      return RoadLine([&course, border](float z) {
        const float d = StripBorders(course, z)[border];
        return course.At(z, d, course.RampHeight(z, d));
      });
    };
    AddBand(*piece.road, course, borderLine(strip), borderLine(strip + 1), surface, from, to, [&](float z, bool isRight) {
      // What surface.frag needs: m from the middle, m along the road, half width between the edge lines, and arrows.
      const float d = StripBorders(course, z)[strip + size_t(isRight)];
      return Vector4(d, z, course.PaintedHalfWidth(z), course.ArrowDirection(z));
    });
  }
}

// ---- its sides

// Adds the collider of the land beyond the walls. It begins a step away from the wall, so that cars on the road never touch it.
// Water has no collider, since cars can't drive on it.
static void AddOutside(Piece& piece, const Course& course, const AreaStyle& areaStyle, float side, float from, float to) {
  if (areaStyle.closed) return;
  constexpr float gap = 2, maxDistance = 150;  // m
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const auto groundLine = [&](float distance) {
    return RoadLine([&course, &areaStyle, d = side * distance](float z) {
      const float widened = course.Widened(z, d);
      return course.At(z, widened, course.GroundHeight(areaStyle, z, widened));
    });
  };
  const int wall = areaStyle.WallIndex(side);
  float inner = section[wall].d + gap;
  for (int i = wall + 1; i < int(section.size()) && inner < maxDistance; ++i) {
    const float outer = std::min(section[i].d, maxDistance);
    if (outer <= inner) continue;
    if (section[i].brush.surface != Surface::Water)
      AddBandOnSide(*piece.outside, course, side, groundLine(inner), groundLine(outer), invisible, from, to);
    inner = outer;
  }
}

// Returns Vertex::detail of a corner on the strip that ends at a point of the cross-section.
static Vector4 DetailOfStrip(const Course& course, const std::vector<SectionPoint>& section, int index, float z, bool isOuter) {
  const SectionPoint& point = section[index];
  const bool isFirst = index == 0;  // the first strip begins at the road's edge; a width of 1 m is close enough for its pattern
  const float width = isFirst ? 1 : point.d - section[index - 1].d;
  const float height = isFirst ? point.h : point.h - section[index - 1].h;
  const float across = isOuter ? std::hypot(width, height) : 0;
  const float surfaceValue = point.brush.c;  // its meaning depends on the surface, see Surface
  if (point.brush.surface != Surface::Kerb) return {across, z, surfaceValue, point.h};
  // Kerbs are only coloured in bends.
  constexpr float minCurvature = .003f, colorPerCurvature = 300;
  const float color = std::clamp((std::abs(course.Curvature(z)) - minCurvature) * colorPerCurvature, 0.f, 1.f);
  return {across, z, color, point.h};
}

// Returns Vertex::detail of a corner on a second road beside the main road. Its x is measured from the middle of the second road.
static Vector4 DetailOfSecondRoad(const std::vector<SectionPoint>& section, int index, float z, bool isRight) {
  const float halfWidth = (section[index].d - section[index - 1].d) / 2;
  return {isRight ? halfWidth : -halfWidth, z, halfWidth, 0};
}

// Returns the roof, lowered by what hangs from it: lamps, pipes and ribs. The camera stays below that.
static RoadLine BelowLamps(RoadLine roof) {
  constexpr float hanging = 1;  // m
  return [roof = std::move(roof)](float z) { return roof(z) - Vector3(0, hanging, 0); };
}

void AddRoadside(Piece& piece, const Course& course, const AreaStyle& areaStyle, float side, float from, float to) {
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const int wall = areaStyle.WallIndex(side), cornersOnRamp = Course::CornersOnRamp(areaStyle, side);
  // Height of a ramp at the road's edge; 0 for narrow ramps, which don't reach the edge.
  const auto rampAtEdge = [&](float z) { return course.RampHeight(z, Course::halfRoadWidth); };
  const RoadLine roadEdge = [&](float z) { return course.At(z, side * course.HalfWidth(z), rampAtEdge(z)); };
  const auto cornerLine = [&](int index) {
    return RoadLine([&, index](float z) {
      return course.Corner(areaStyle, side, index, z, /*lift=*/index < cornersOnRamp ? rampAtEdge(z) : 0);
    });
  };

  // Each point of the section ends one strip.
  for (int i = 0; i < int(section.size()); ++i) {
    const Brush& brush = section[i].brush;
    const RoadLine inner = i > 0 ? cornerLine(i - 1) : roadEdge, outer = cornerLine(i);
    const BandDetail detail = [&](float z, bool isRight) {
      if (brush.surface == Surface::Road) return DetailOfSecondRoad(section, i, z, isRight);
      const bool isOuter = isRight == (side > 0);
      return DetailOfStrip(course, section, i, z, isOuter);
    };
    Mesh& mesh = i <= wall ? *piece.road : *piece.land;
    AddBandOnSide(mesh, course, side, inner, outer, brush, from, to, detail);

    const bool isRoof = areaStyle.closed && i > wall;
    if (isRoof) AddBandOnSide(*piece.roof, course, side, BelowLamps(inner), BelowLamps(outer), invisible, from, to);
  }
  AddOutside(piece, course, areaStyle, side, from, to);
}

// ---- walls, which are colliders

static constexpr float belowRoad = -1;  // m; where walls begin

void AddWallColliders(Piece& piece, const Course& course, const AreaStyle& areaStyle, float from, float to) {
  constexpr float highestFlight = 16;  // m
  const float height = areaStyle.wallHeight;
  for (float side : {-1.f, 1.f}) {
    const auto line = [&](float h) {
      return RoadLine(
          [&course, side, d = areaStyle.WallDistance(side), h](float z) { return course.At(z, side * course.Widened(z, d), h); });
    };
    AddBandOnSide(*piece.walls, course, side, line(belowRoad), line(height), invisible, from, to);
    if (areaStyle.closed || height >= highestFlight) continue;
    AddBandOnSide(*piece.aboveWalls, course, side, line(height), line(highestFlight), invisible, from, to);
  }
}

// Adds two walls that converge towards the mouth of a tunnel, where the road before it has a wider verge.
void AddFunnel(Piece& piece, const Course& course, float from, float to) {
  constexpr float visibleHeight = 1.2f, solidHeight = 8;  // m
  const AreaStyle& tube = StyleOf(Area::Tunnel);
  for (float side : {-1.f, 1.f}) {
    const float outerDistance = course.style.WallDistance(side), tubeDistance = tube.WallDistance(side);
    if (outerDistance <= tubeDistance) continue;
    const auto line = [&](float h) {
      return RoadLine(
          [=, &course](float z) { return course.At(z, side * Lerp(outerDistance, tubeDistance, (z - from) / (to - from)), h); });
    };
    AddBandOnSide(*piece.walls, course, side, line(belowRoad), line(solidHeight), invisible, from, to);
    AddBandOnSide(*piece.scenery, course, side, line(belowRoad), line(visibleHeight), {0xC9C2B4, Surface::Ground}, from, to);
  }
}

}  // namespace content

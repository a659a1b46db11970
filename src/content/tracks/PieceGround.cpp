// The ground of a piece of track: the road, its sides, and the colliders around them.
#include <algorithm>
#include <array>
#include <cmath>
#include "content/tracks/PieceParts.h"

namespace content {

void AddRoadSurface(Piece& piece, const Course& course, const Brush& surface, float from, float to) {
  constexpr int strips = 6;
  const auto offsetAt = [&](int line, float z) {  // m from the middle
    const float halfWidth = course.HalfWidth(z);
    if (!course.hasNarrowRamp) return (float(line) / strips * 2 - 1) * halfWidth;
    const auto& [centre, top, base] = course.rampProfile;
    return std::array{-halfWidth, centre - base, centre - top, centre, centre + top, centre + base, halfWidth}[size_t(line)];
  };
  for (int i = 0; i < strips; ++i) {
    const auto line = [&](int index) {
      return Course::Line([&course, &offsetAt, index](float z) {
        const float d = offsetAt(index, z);
        return course.At(z, d, course.RampHeight(z, d));
      });
    };
    course.AddBand(*piece.road, line(i), line(i + 1), surface, from, to, [&](float z, bool isRight) {
      return Vector4(offsetAt(i + isRight, z), z, course.PaintedHalfWidth(z), course.ArrowDirection(z));
    });
  }
}

// Adds the collider of the land beyond the walls. It begins a step away from the wall, so that no car touches it from the road. Water
// has none, since it carries no car.
static void AddOutside(Piece& piece, const Course& course, const AreaStyle& areaStyle, int side, float from, float to) {
  if (areaStyle.closed) return;
  constexpr float gap = 2, maxDistance = 150;  // m
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const auto line = [&](float d) {
    return Course::Line([&course, &areaStyle, d = float(side) * d](float z) {
      const float distance = course.Widened(z, d);
      return course.At(z, distance, course.GroundHeight(areaStyle, z, distance));
    });
  };
  const int wall = areaStyle.WallIndex(side);
  float inner = section[wall].d + gap;
  for (int i = wall + 1; i < int(section.size()) && inner < maxDistance; ++i) {
    const float outer = std::min(section[i].d, maxDistance);
    if (outer <= inner) continue;
    if (section[i].brush.surface != Surface::Water)
      course.AddBandOnSide(*piece.outside, side, line(inner), line(outer), {0}, from, to);
    inner = outer;
  }
}

void AddRoadside(Piece& piece, const Course& course, const AreaStyle& areaStyle, int side, float from, float to) {
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const int wall = areaStyle.WallIndex(side), ramp = course.LastRampCorner(areaStyle, side);
  const auto line = [&](int index) {  // through a corner of the cross-section; -1: along the road's edge
    return Course::Line([&course, &areaStyle, index, side, ramp](float z) {
      const float lift = course.RampHeight(z, Course::halfRoadWidth);
      if (index < 0) return course.At(z, float(side) * course.HalfWidth(z), lift);
      return course.Corner(areaStyle, side, index, z, index <= ramp ? lift : 0);
    });
  };
  const auto belowLamps = [](const Course::Line& roof) {  // the camera stays below pipes and ribs, too
    constexpr float hanging = 1;                          // m
    return Course::Line([&roof](float z) { return roof(z) - Vector3(0, hanging, 0); });
  };
  for (int i = 0; i < int(section.size()); ++i) {
    const Brush& brush = section[i].brush;
    const float width = i > 0 ? section[i].d - section[i - 1].d : 1;
    const float height = section[i].h - (i > 0 ? section[i - 1].h : 0);
    const auto detail = [&](float z, bool isRight) {
      if (brush.surface == Surface::Road) return Vector4(isRight ? width / 2 : -width / 2, z, width / 2, 0);
      const bool isOuter = isRight == (side > 0);
      const float across = isOuter ? std::hypot(width, height) : 0;
      if (brush.surface != Surface::Kerb) return Vector4(across, z, brush.c, section[i].h);
      // Kerbs are only coloured in bends.
      constexpr float minCurvature = .003f, colorPerCurvature = 300;
      const float color = std::clamp((std::abs(course.Curvature(z)) - minCurvature) * colorPerCurvature, 0.f, 1.f);
      return Vector4(across, z, color, section[i].h);
    };
    const Course::Line inner = line(i - 1), outer = line(i);
    course.AddBandOnSide(i <= wall ? *piece.road : *piece.land, side, inner, outer, brush, from, to, detail);
    if (areaStyle.closed && i > wall) course.AddBandOnSide(*piece.roof, side, belowLamps(inner), belowLamps(outer), {0}, from, to);
  }
  AddOutside(piece, course, areaStyle, side, from, to);
}

void AddWallColliders(Piece& piece, const Course& course, const AreaStyle& areaStyle, float from, float to) {
  constexpr float highestFlight = 16;  // m
  const float height = areaStyle.wallHeight;
  for (int side : {-1, 1}) {
    const float d = areaStyle.WallDistance(side);
    const auto line = [&](float h) {
      return Course::Line([&course, side, d, h](float z) { return course.At(z, float(side) * course.Widened(z, d), h); });
    };
    course.AddBandOnSide(*piece.walls, side, line(-1), line(height), {0}, from, to);
    if (areaStyle.closed || height >= highestFlight) continue;
    course.AddBandOnSide(*piece.aboveWalls, side, line(height), line(highestFlight), {0}, from, to);
  }
}

void AddFunnel(Piece& piece, const Course& course, float from, float to) {
  constexpr float visibleHeight = 1.2f, solidHeight = 8;  // m
  const AreaStyle& tube = StyleOf(Area::Tunnel);
  for (int side : {-1, 1}) {
    const float outerDistance = course.style.WallDistance(side), tubeDistance = tube.WallDistance(side);
    if (outerDistance <= tubeDistance) continue;
    const auto line = [&](float h) {
      return Course::Line([=, &course](float z) {
        return course.At(z, float(side) * Lerp(outerDistance, tubeDistance, (z - from) / (to - from)), h);
      });
    };
    course.AddBandOnSide(*piece.walls, side, line(-1), line(solidHeight), {0}, from, to);
    course.AddBandOnSide(*piece.scenery, side, line(-1), line(visibleHeight), {0xC9C2B4, Surface::Ground}, from, to);
  }
}

}  // namespace content

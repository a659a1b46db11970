#pragma once
#include <cstdint>
#include <vector>
#include "content/tracks/MeshBuilder.h"
#include "content/tracks/Piece.h"

namespace content {

// One corner of an area's cross-section, from the road's edge outwards. In closed areas, the section runs up the wall and back over
// the road to d = 0.
struct SectionPoint {
  float d;              // m from the road's middle
  float h;              // m above the road
  Brush brush;          // of the strip that ends here
  float roughness = 0;  // m by which natural ground may vary
};

// The cross-section of the roads in an area, and what follows from it.
struct AreaStyle {
  Brush road;
  std::vector<SectionPoint> right, left;
  int rightWall;               // index of the point in `right` where the drivable part ends
  int leftWall;                // the same in `left`
  float wallHeight = 8;        // m; cars glance off up to this height
  bool closed = false;         // roofed all along
  float maxRoofRaise = 0;      // m by which the roof is higher where cars fly
  float rampHeightFactor = 1;  // lowers ramps below low roofs, since fast cars still rise 100 m after a ramp
  float lampHeight = 0;        // m; height of the row of lamps over the road, in closed areas
  uint32_t lampColor = 0xFFFFFF;

  // side: 1 right, -1 left
  const std::vector<SectionPoint>& Section(float side) const { return side < 0 ? left : right; }
  int Wall(float side) const { return side < 0 ? leftWall : rightWall; }
  float WallDistance(float side) const { return Section(side)[size_t(Wall(side))].d; }  // m from the middle of the road
};

const AreaStyle& StyleOf(Area area);
Brush LandBrush(Area area);  // the surrounding country

}  // namespace content

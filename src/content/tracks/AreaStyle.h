#pragma once
#include <cstdint>
#include <optional>
#include <vector>
#include "content/tracks/MeshBuilder.h"
#include "content/tracks/Piece.h"

namespace content {

// One corner of an area's cross-section, from the road's edge outwards. In closed areas, the section runs up the wall and back over
// the road to d = 0.
struct SectionPoint {
  float d;              // m from the road's middle
  float h;              // m above the road
  Brush brush;          // look of the ground between the previous point and this one
  float roughness = 0;  // largest deviation of natural ground from this point, in m
  bool isWall = false;  // whether this is the foot of the wall, up to which cars can drive; there is one on each side
};

enum class Horizon { None, Towers, Hills, Peaks };

// The distant landscape around an open area, beyond the land that belongs to its track pieces.
struct Landscape {
  float height = 0;            // height of the plain, in m
  Brush plain{0};              // land or water
  std::optional<Brush> shore;  // the land, where the plain is water
  Horizon horizon = Horizon::None;
  Brush skyline{0};         // look of the shapes on the horizon
  float skylineHeight = 0;  // m
  Brush Land() const { return shore.value_or(plain); }
};

// The cross-section of the roads in an area, and what belongs to it. side: 1 right, -1 left
struct AreaStyle {
  Brush road;
  std::vector<SectionPoint> right, left;
  float wallHeight = 8;  // m; cars glance off up to this height

  // ---- only of closed areas, which have a roof all along
  bool closed = false;
  float maxRoofRaise = 0;      // how much higher the roof is where cars jump, in m
  float rampHeightFactor = 1;  // lowers ramps below low roofs, since fast cars still rise 100 m after a ramp
  float lampHeight = 0;        // m above the road; 0: there is no row of lamps
  uint32_t lampColor = 0xFFFFFF;

  // ---- only of open areas
  Landscape landscape;

  const std::vector<SectionPoint>& Section(float side) const { return side < 0 ? left : right; }
  int WallIndex(float side) const;                        // index of the wall among the section's points
  float WallDistance(float side) const;                   // m from the road's middle
  bool HasLand() const { return right.back().d >= 100; }  // false for a raised road: its cross-section ends below the road
};

const AreaStyle& StyleOf(Area area);

}  // namespace content

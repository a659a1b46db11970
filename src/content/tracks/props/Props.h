#pragma once
#include "content/tracks/CoursePlaces.h"

// Everything that stands on a piece of road. Props are drawn relative to an origin on the piece, with measures in m: x to the
// right, y up, and z or offsetZ along the road. See Course for z, d, h and side of a place on the piece.
namespace content {

// The track piece to which props are added, with its course.
struct Site {
  const Course& course;
  Piece& piece;
  Dice& dice;
};

// Measures of the docks' containers and cranes, in m; shared with DroppedLoad.cpp, where a crane loses a container.
inline constexpr Vector3 containerSize{2.44f, 2.6f, 12.2f};
inline constexpr float craneBoomHeight = 31.5f;
// Position of the nearest pipe beside industrial roads: m to the right of the road's middle, and above the road. It may burst, see
// RoadsideFires.cpp.
inline constexpr Vector2 nearestPipe{-15, 3.4f};

void AddShapeProps(const Site& site);       // what the road's shape needs in every area, such as ramps and the island of a fork
void AddTransitionProps(const Site& site);  // the tunnel between two areas, and the hill over it

void AddAreaProps(const Site& site);  // adds the typical props of the piece's area, by calling one of the following functions
void AddRiverProps(const Site& site);
void AddDocksProps(const Site& site);
void AddDowntownProps(const Site& site);
void AddFreewayProps(const Site& site);
void AddIndustryProps(const Site& site);
void AddQuarryProps(const Site& site);
void AddRaisedFreewayProps(const Site& site);
void AddTunnelProps(const Site& site);
void AddMountainProps(const Site& site);
void AddBunkerProps(const Site& site);
void AddCaveProps(const Site& site);
void AddIceProps(const Site& site);

}  // namespace content

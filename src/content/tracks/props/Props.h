#pragma once
#include "content/tracks/CoursePlaces.h"

// Everything that stands on a piece of road. Lengths are in m. A place on the piece is given as in Course: z along the road, d to
// the right of its middle, h above it.
namespace content {

// The track piece to which props are added, with its course.
struct Site {
  const Course& course;
  Piece& piece;
  Dice& dice;
};

// ---- in every area
void AddShapeProps(const Site& site);       // what the road's shape needs, such as ramps and the island of a fork
void AddTransitionProps(const Site& site);  // the tunnel between two areas, and the hill over it

// ---- in one area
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

// ---- measures that events of the race need, too

// A container on the docks. DroppedLoad.cpp drops one from a crane.
inline constexpr Vector3 containerSize{2.44f, 2.6f, 12.2f};
inline constexpr float craneBoomHeight = 31.5f;  // above the road
// The pipe beside industrial roads that is nearest to them: d and h. RoadsideFires.cpp may let it burst.
inline constexpr Vector2 nearestPipe{-15, 3.4f};

}  // namespace content

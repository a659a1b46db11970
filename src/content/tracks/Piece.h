#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "content/tracks/MeshBuilder.h"

namespace content {

enum class Area { River, Docks, Downtown, Freeway, Industry, Quarry, RaisedFreeway, Tunnel, Mountain, Bunker, Cave, Ice, Count };
// Narrow: the walls come closer. Tunnel: a gallery over an open road. Jump: a ramp. Leap: a large ramp, after which cars fly far.
// Sweep: long bends for drifts.
enum class Shape { Straight, BendLeft, BendRight, S, Crest, Dip, Jump, Fork, Chicane, Narrow, Tunnel, Leap, Sweep, Count };
const char* NameOf(Shape shape);
constexpr bool IsRamp(Shape shape) { return shape == Shape::Jump || shape == Shape::Leap; }
bool CanBeIn(Area area, Shape shape);  // a large ramp needs an open sky
// Returns false if a car that flies off the piece `before` would land beside the next piece, behind a barrier or on a roof.
bool CanFollow(Shape before, Shape shape);

// Each shape exists in several variants, numbered from 1 on. Names have letters instead, from "A" on.
inline constexpr int usualVariants = 3;
// Small ramps and sweeps have twice as many variants. The additional ramps are narrow, for players who want to fly; see NarrowRamp.
// The additional sweeps begin to the other side.
constexpr int VariantsOf(Shape shape) { return shape == Shape::Jump || shape == Shape::Sweep ? 2 * usualVariants : usualVariants; }
enum class NarrowRamp { Left, Right, Middle };  // where a narrow ramp is on the road, in the order of the piece's variants

// A place on the road with the direction of travel there: of the driving line, the traffic, or the start.
struct TrackNode {
  Vector3 position;
  Vector3 forward;
  float distance = 0;  // z on the piece
  float width = 0;     // distance between the road's edge lines, in m
  bool inTunnel = false;
  int next = -1;  // index in its own list; -1: continues in the next piece

  // Only on the driving line
  int alternative = -1;     // first node of the other branch, if the road forks here
  bool isOnBranch = false;  // whether this node is on the other branch

  // Only of traffic nodes: number of lanes in their direction, and the width of each in m
  int lanes = 0;
  float laneWidth = 0;
};

// Distance from the road's middle to each of the two columns of starting places, in m
inline constexpr float startColumnDistance = 3.6f;
inline constexpr float forkBranchOffset = 8.5f;  // distance from the road's middle to the middle of each branch of a fork, in m

struct SolidBox {
  Vector3 center;
  Vector3 size;
  float yaw = 0;  // radians, clockwise from above
};

// A lamp whose light is baked into the vertices; also lights passing cars.
struct Lamp {
  Vector3 position;
  Vector3 color;
  float range;  // m
};

// The cross-section of a narrow ramp. Its sides are steep, since flat ones would throw cars off the road.
struct RampProfile {
  float center = 0;               // m to the right of the road's middle
  float topHalfWidth = 3;         // m
  float baseHalfWidth = 4;        // m
  float HeightAt(float d) const;  // as a fraction of its full height; d: m to the right of the road's middle
};

// Ramps of Shape::Jump
inline constexpr float jumpRampLength = 44;  // m
inline constexpr float jumpRampEnd = 104;    // z of the upper end

// Position of the posts at the end of such a ramp. They carry bowls for fires, which RoadsideFires.cpp lights.
inline constexpr float rampPostZ = jumpRampEnd - 2;
// Returns the posts' distances from the road's middle, in m to the right.
std::vector<float> RampPosts(const RampProfile& profile, bool isNarrow);

// A stretch of track to which others can be joined. It starts at the origin, level and heading +z, and ends the same way at `exit`.
// All pieces of an area have the same cross-section at both ends. Places on a piece are given by z: metres along z, but metres
// along the road on a sweep.
struct Piece {
  // Returns a position on the road or the verge. d: metres to the right of the middle of a road of usual width; where a bend is
  // wider, positions near its edge move outwards with the edge.
  Vector3 PositionAt(float z, float d, float h = 0) const;
  // Returns a position beside the road, for things that keep their distance from its edge, also on forks and narrow roads.
  Vector3 PositionBeside(float z, float d, float h = 0) const;
  float Yaw(float z) const;  // direction of the road, radians

  Area area;
  Shape shape;
  Vector3 exit;
  float length;  // z where it ends

  // ---- what is visible
  Owned<Mesh> road;          // drivable surface up to the walls; also its own collider
  Owned<Mesh> land;          // ground beyond the walls, or the rest of the vault
  Owned<Mesh> scenery;       // everything beside and over the road
  Owned<Mesh> occluder;      // not drawn: coarse shape of the scenery, for visibility tests
  Owned<Mesh> shadowCaster;  // not drawn: its `shadow` darkens covered stretches, with any graphics
  std::vector<Lamp> lamps;

  // ---- colliders
  Owned<Mesh> walls;                    // upright, along both sides
  Owned<Mesh> aboveWalls;               // continues the walls upwards, for cars that fly high
  Owned<Mesh> outside;                  // the land beyond the walls, for cars that fly over them
  Owned<Mesh> roof;                     // over covered stretches, below the lamps; for cameras and missiles
  std::vector<SolidBox> boxes;          // solid props within reach of cars
  std::vector<SolidBox> sightBlockers;  // ahead of road islands; AI drivers can't see through them
  // Edges that cars are led past; size.z is the length over which they are led.
  std::vector<SolidBox> noses;  // the front of road islands and large ramps
  std::vector<SolidBox> rails;  // the sides of large ramps

  // ---- places for drivers and for the race
  std::vector<TrackNode> drivingLine;   // every 20 m; a fork's other branch comes after the main line
  std::vector<TrackNode> respawnNodes;  // every 50 m, but none near a large ramp
  std::vector<TrackNode> startGrid;     // grid of ten, the best place first; straights only
  std::vector<TrackNode> traffic;       // nodes of the traffic in the race's direction, sorted by z
  std::vector<TrackNode> oncoming;      // the same for the other direction
  std::vector<SolidBox> tunnels;        // covered stretches
  struct Bridge {
    float z;
    float top;  // m above the road
  };
  std::vector<Bridge> bridges;  // over the road

  // ---- the road's edges, every `edgeStep` metres of z; PositionAt finds its way by them
  static constexpr float edgeStep = 5;
  std::vector<Vector3> leftEdge, rightEdge;
  std::vector<float> ramp;      // height of a narrow or large ramp at each point, in m; empty: none. Usual ramps raise both edges
  std::vector<float> runOff;    // extra width on each side of a bend, in m; empty: none
  std::vector<float> widening;  // extra width on each side of a fork, in m; negative on a narrow road; empty: no change
  RampProfile rampProfile;
};

// variant: any number from 1 on; 0 for starts and ends
Piece MakePiece(Area area, Shape shape, uint32_t variant);

// Makes a piece from one area into another, through a short tunnel in which the light can change, too.
Piece MakeTransition(Area from, Area to);

}  // namespace content

#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "content/tracks/MeshBuilder.h"
#include "content/tracks/Ramps.h"
#include "content/tracks/Shape.h"

namespace content {

// Distances from the road's middle, in m
inline constexpr float startColumnDistance = 3.6f;  // to each of the two columns of starting places
inline constexpr float forkBranchOffset = 8.5f;     // to the middle of each branch of a fork

// A place on the road with the direction of travel there: of the driving line, the traffic, or the start.
struct TrackNode {
  Vector3 position;
  Vector3 forward;
  float distance = 0;  // z on the piece
  float width = 0;     // distance between the road's edge lines, in m
  bool inTunnel = false;
  int next = -1;  // index of the next node in the same list; -1: it is on another piece

  // ---- only on the driving line
  int alternative = -1;     // index of the other branch's first node, if the road forks here; otherwise -1
  bool isOnBranch = false;  // true on the other branch

  // ---- only of traffic nodes
  int lanes = 0;        // number of lanes in the traffic's direction
  float laneWidth = 0;  // m
};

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

// A stretch of track to which others can be joined. It starts at the origin, level and heading +z, and ends the same way at `exit`.
// All pieces of an area have the same cross-section at both ends. Places on a piece are given by z: metres along z, but metres
// along the road on a sweep.
struct Piece {
  Area area;
  Shape shape;
  Vector3 exit;
  float length;  // z where it ends

  // ---- positions on the piece. h: metres above the road
  // Returns a position on the road or the verge. d: metres to the right of the middle of a road of usual width; where a bend is
  // wider, positions near its edge move outwards with the edge.
  Vector3 PositionAt(float z, float d, float h = 0) const;
  // Returns a position beside the road, for things that keep their distance from its edge, also on forks and narrow roads.
  Vector3 PositionBeside(float z, float d, float h = 0) const;
  float Yaw(float z) const;  // direction of the road: radians, clockwise from above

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

  // ---- the road's edges, from which positions are calculated. Each list has a value for every `edgeStep` metres of z, in m, or is
  // empty if the piece has no such thing.
  static constexpr float edgeStep = 5;
  std::vector<Vector3> leftEdge;
  std::vector<Vector3> rightEdge;
  std::vector<float> ramp;      // height of a narrow or large ramp; other ramps raise both edges instead
  std::vector<float> runOff;    // extra width on each side of a bend
  std::vector<float> widening;  // extra width on each side of a fork; negative on a narrow road
  RampProfile rampProfile;      // cross-section of a narrow or large ramp
};

// variant: any number from 1 on; 0 for starts and ends
Piece MakePiece(Area area, Shape shape, uint32_t variant);

// Makes a piece from one area into another, through a short tunnel in which the light can change, too.
Piece MakeTransition(Area from, Area to);

}  // namespace content

#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "content/tracks/MeshBuilder.h"

namespace content {

enum class Area { River, Docks, Downtown, Freeway, Industry, Quarry, RaisedFreeway, Tunnel, Mountain, Bunker, Cave, Ice, Count };
// Narrow: the walls come closer. Jump: a ramp. Leap: a great ramp, after which cars fly far. Sweep: long bends for drifts.
enum class Shape { Straight, BendLeft, BendRight, S, Crest, Dip, Jump, Fork, Chicane, Narrow, Tunnel, Leap, Sweep, Count };
constexpr bool IsRamp(Shape shape) { return shape == Shape::Jump || shape == Shape::Leap; }
bool CanBeIn(Area area, Shape shape);  // a great ramp needs an open sky
// Returns false if a car that flies off the first piece would land beside the second one, behind a barrier or on a roof.
bool CanFollow(Shape before, Shape shape);

const char* CodeOf(Area area);  // "RVR"
const char* NameOf(Shape shape);

// A place on the road with the direction of travel there.
struct TrackNode {
  Vector3 position;
  Vector3 forward;
  float distance = 0;       // metres from the beginning of the piece
  float width = 0;          // m between the road's edge lines; of traffic nodes: width of the lanes in their direction
  int next = -1;            // in its own list; -1: continues in the next piece
  int alternative = -1;     // driving line: first node of the other branch
  bool isOnBranch = false;  // driving line: on the other branch
  bool inTunnel = false;
  int lanes = 0;  // of traffic nodes: lanes in their direction
};

struct SolidBox {
  Vector3 centre;
  Vector3 size;
  float yaw = 0;  // radians, clockwise from above
};

// A lamp whose light is baked into the vertices; also lights passing cars.
struct Lamp {
  Vector3 position;
  Vector3 color;
  float range;  // metres
};

// The cross-section of a narrow ramp. Its sides are steep, since flat ones would throw cars off the road.
struct RampProfile {
  float centre = 0;               // m to the right of the road's middle
  float topHalfWidth = 3;         // m
  float baseHalfWidth = 4;        // m
  float HeightAt(float d) const;  // as a fraction of its full height; d: m to the right of the road's middle
};

// Ramps of Shape::Jump
inline constexpr float jumpRampLength = 44;  // m
inline constexpr float jumpRampEnd = 104;    // z of the upper end

// A stretch of track to which others can be joined. It starts at the origin, level and heading +z, and ends the same way at `exit`.
// All pieces of an area have the same cross-section at both ends. Places on a piece are given by z: metres along z, but metres
// along the road on a sweep.
struct Piece {
  static constexpr float edgeStep = 5;
  // Returns a position on the road or the verge. d: metres to the right of the middle of a road of usual width; where a bend is
  // wider, positions near its edge move outwards with the edge.
  Vector3 PositionAt(float z, float d, float h = 0) const;
  float Yaw(float z) const;  // direction of the road, radians

  Area area;
  Shape shape;
  Vector3 exit;
  float length;                         // z where it ends
  Owned<Mesh> road;                     // drivable surface up to the walls; also its own collider
  Owned<Mesh> land;                     // ground beyond the walls, or the rest of the vault
  Owned<Mesh> scenery;                  // everything beside and over the road
  Owned<Mesh> walls;                    // collider only: upright, along both sides
  Owned<Mesh> aboveWalls;               // collider only: above the walls, for high flights
  Owned<Mesh> outside;                  // collider only: the land beyond the walls, for cars that fly over them
  Owned<Mesh> roof;                     // collider only, for cameras and missiles: over covered stretches, below the lamps
  Owned<Mesh> occluder;                 // not drawn: coarse shape of the scenery, for visibility tests
  Owned<Mesh> shadowCaster;             // not drawn: its `shadow` darkens covered stretches, with any graphics
  std::vector<SolidBox> boxes;          // solid props within reach of cars
  std::vector<SolidBox> sightBlockers;  // ahead of road islands; AI drivers can't see through them
  std::vector<SolidBox> noses;  // at the front of road islands and great ramps, with the distance over which cars are led past
  std::vector<SolidBox> rails;  // the same along edges that cars mustn't cross
  std::vector<TrackNode> drivingLine;   // every 20 m
  std::vector<TrackNode> respawnNodes;  // every 50 m
  std::vector<TrackNode> startGrid;     // grid of ten, the best place first; straights only
  std::vector<TrackNode> traffic;       // with the race, z rising
  std::vector<TrackNode> oncoming;
  std::vector<SolidBox> tunnels;  // covered stretches
  struct Bridge {
    float z, top;  // metres
  };
  std::vector<Bridge> bridges;               // over the road
  std::vector<Vector3> leftEdge, rightEdge;  // of the road proper, every `edgeStep` metres of z
  std::vector<float> ramp;    // m by which a narrow ramp rises between the edges, at the same places; empty: no such ramp
  std::vector<float> runOff;  // m by which a bend is wider on each side, at the same places; empty: not wider
  RampProfile rampProfile;
  std::vector<Lamp> lamps;
};

inline constexpr int variants = 3;  // of each shape, numbered from 1 on
// Ramps have as many again that are narrow, for players who want to fly; see NarrowRamp. Sweeps have as many again that begin to
// the other side.
constexpr int VariantsOf(Shape shape) { return shape == Shape::Jump || shape == Shape::Sweep ? 2 * variants : variants; }
enum class NarrowRamp { Left, Right, Middle };  // in the order of their variants
Piece MakePiece(Area area, Shape shape, uint32_t variant);

// Makes a piece from one area into another, through a short tunnel in which the light can change, too.
Piece MakeTransition(Area from, Area to, uint32_t variant);

// Makes the far hills, towers and the plain below them, to be drawn around the camera.
inline constexpr float nearestSkyline = 240, furthestSkyline = 3800;  // m from the camera
Owned<Mesh> MakeSkyline(Area area, uint32_t seed);

// Returns the light of the piece's lamps at a place, as baked into the vertices.
Vector3 LampLight(const std::vector<Lamp>& lamps, const Vector3& place, const Vector3& normal);

}  // namespace content

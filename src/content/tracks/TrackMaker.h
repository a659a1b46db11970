#pragma once
#include <string>
#include <vector>
#include "content/tracks/MeshBuilder.h"

namespace content {

enum class Area { River, Docks, Downtown, Freeway, Industry, Quarry, RaisedFreeway, Tunnel, Mountain, Bunker, Cave, Ice, Count };
enum class Shape { Straight, BendLeft, BendRight, S, Crest, Dip, Jump, Fork, Chicane, Narrow, Tunnel, Leap, Sweep, Count };
constexpr bool IsRamp(Shape shape) { return shape == Shape::Jump || shape == Shape::Leap; }
bool CanBeIn(Area area, Shape shape);  // great leaps need the sky over them

const char* CodeOf(Area area);  // "RVR"
const char* NameOf(Shape shape);

// A place on the road with the direction of travel there.
struct TrackNode {
  Vector3 position;
  Vector3 forward;
  float along = 0;       // metres from the beginning of the piece
  float width = 0;       // metres between the road's edge lines; of the traffic: of the lanes that go its way
  int next = -1;         // within its own list; -1: goes on in the next piece
  int alternative = -1;  // driving line: first node of the other branch
  bool other = false;    // driving line: on the other branch
  bool inTunnel = false;
  int lanes = 0;  // traffic: that go its way
};

struct SolidBox {
  Vector3 centre;
  Vector3 size;
  float yaw = 0;  // radians, clockwise from above
};

// One of the lamps whose light is in the vertices; kept to light what drives past.
struct Lamp {
  Vector3 position;
  Vector3 colour;
  float reach;  // metres
};

// A stretch of track that others can follow. It starts at the origin, heading +z and level, and ends so at `exit`. All
// pieces of an area have the same cross-section at both ends. Places on it are told by z: metres along z, but on a sweep metres
// along the road.
struct Piece {
  static constexpr float edgeStep = 5;
  // On the road, or on the verge beside it: z, and metres to the right of the middle, as if no bend were wider. `yaw` follows the road.
  Vector3 Place(float z, float d, float h = 0) const;
  float Yaw(float z) const;         // radians
  float BesideRamp(float d) const;  // share of its height there

  Area area;
  Shape shape;
  Vector3 exit;
  float length;                    // z where it ends
  Owned<Mesh> road;                // all that can be driven on, up to the walls; its own collider
  Owned<Mesh> land;                // ground beyond the walls, or the rest of the vault
  Owned<Mesh> scenery;             // all that stands on it or over the road
  Owned<Mesh> walls;               // collider only: upright, along both sides
  Owned<Mesh> aboveWalls;          // collider only: some cars fly higher than those
  Owned<Mesh> outside;             // collider only: the land beyond the walls, for whoever flies over them
  Owned<Mesh> roof;                // collider only, for cameras and missiles: over covered stretches, below what hangs there
  Owned<Mesh> outline;             // not drawn: the scenery's coarse shape, for views
  Owned<Mesh> shade;               // not drawn: its `shadow` darkens covered stretches, with any graphics
  std::vector<SolidBox> boxes;     // solid props within reach of cars
  std::vector<SolidBox> screens;   // before road islands: the computer sees nothing behind
  std::vector<SolidBox> noses;     // of road islands and great ramps, and how far before them cars are led past
  std::vector<SolidBox> rails;     // the same along an edge that nobody shall leave
  std::vector<TrackNode> line;     // every 20 m
  std::vector<TrackNode> respawn;  // every 50 m
  std::vector<TrackNode> start;    // grid of ten, the best place first; straights only
  std::vector<TrackNode> traffic;  // with the race, z rising
  std::vector<TrackNode> oncoming;
  std::vector<SolidBox> tunnels;  // covered stretches
  struct Bridge {
    float z, top;  // metres
  };
  std::vector<Bridge> bridges;               // over the road
  std::vector<Vector3> leftEdge, rightEdge;  // of the road proper, every `edgeStep` metres of z
  std::vector<float> ramp;                   // m that its narrow ramp rises between them, at the same places; empty: has none
  std::vector<float> runOff;                 // m that a bend is wider on each side, at the same places; empty: it has none
  // m to the right, where the middle of a narrow ramp is; half its width. Its sides are steep: flat ones would throw cars off the road.
  float middleOfRamp = 0, topOfRamp = 3, footOfRamp = 4;
  std::vector<Lamp> lamps;
};

inline constexpr int variants = 3;  // of each shape, with seeds from 1 on
// Ramps have as many again that are narrow, on the left, on the right and in the middle: who wants to fly steers to them. Sweeps have
// as many again that begin to the other side.
constexpr int VariantsOf(Shape shape) { return shape == Shape::Jump || shape == Shape::Sweep ? 2 * variants : variants; }
Piece MakePiece(Area area, Shape shape, uint32_t seed);

// From one area into another through a short tunnel, in which the light can change too.
Piece MakeTransition(Area from, Area to, uint32_t seed);

// Far hills, towers and the plain below them, to be drawn around the camera.
Owned<Mesh> MakeSkyline(Area area, uint32_t seed);

// Light that the piece's lamps give at a place, as baked into the vertices.
Vector3 LampLight(const std::vector<Lamp>& lamps, const Vector3& place, const Vector3& normal);

}  // namespace content

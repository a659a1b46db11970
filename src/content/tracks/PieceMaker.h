#pragma once

#include "content/tracks/Sweep.h"
#include "content/tracks/TrackMaker.h"

namespace content {

// One corner of an area's cross-section, from the road's edge outwards. In closed areas the
// section runs up the wall and back over the road to d = 0.
struct SectionPoint {
  float d, h;       // metres from the centre line, metres above the road
  Brush brush;      // of the strip that ends here
  float rough = 0;  // m by which natural ground may vary
};

struct AreaStyle {
  Brush road;
  std::vector<SectionPoint> right, left;
  int rightWall, leftWall;  // index of the point where the drivable part ends
  float wallHeight = 8;     // m; cars glance off up to this height
  bool closed = false;      // roofed all along
  float vault = 0;          // m by which the roof is higher where cars fly
  float rampP = 1;       // factor on the height of ramps: fast cars still rise 100 m behind a ramp, and must stay below a low roof
  float lampHeight = 0;  // height of the row of lamps over the road, in closed areas
  uint32_t lampColour = 0xFFFFFF;
};

const AreaStyle& StyleOf(Area area);
Brush LandOf(Area area);  // the surrounding country

// The construction of a great ramp.
struct RampLook {
  enum class Build { Bridge, Containers, Pipes, Earth, Snow } build;
  Brush wall, deck;
  uint32_t rim;
};

// Fades out the vertices that were added to the mesh after the first `since` when the camera comes close, since they would cut
// through the picture and hide the car. Works for plain surfaces and leaves, round an upright axis at the builder's origin; see
// surface.vert. fromAbove: only fades what is at the camera's height.
void FadeNearCamera(MeshBuilder& things, size_t since, bool fromAbove = false);

// Builds one piece. The course is a function of z: a cross-section lies in a plane of equal z, so the ground never folds over in a
// bend, and both ends fit any neighbour. On a sweep, z is the distance along the road, and cross-sections are perpendicular to the
// road as far out as cars can get.
class PieceMaker {
 public:
  PieceMaker(Area area, Area next, Shape shape, uint32_t seed);
  Piece Make();
  Piece MakeTransition();

  static constexpr float halfRoad = 8;
  static constexpr float housesAt = 15.5f;  // m, from the middle of a street; surface.frag mirrors houses there on wet roads
  static constexpr float rowStep = 4;
  static constexpr float lampSpacing = 20;       // m between lamps under roofs, also from one piece to the next
  static constexpr float greatRampLength = 112;  // m, from the foot of a great ramp to its lip

 private:
  // Course
  void LayOut();
  void LayOutSweep();
  void LayBanks();
  float CentreX(float z) const;
  float Hump(float z) const;                     // m up or down, of a crest or a dip
  float LandHeight(float z) const;               // height of the land
  float RampHeight(float z, float d = 0) const;  // height of ramps above the land
  float HalfWidth(float z) const;
  // Width of the road beyond its edge lines, which gives room to slide in bends.
  float RunOff(float z) const;
  float PaintedHalfWidth(float z) const { return HalfWidth(z) - RunOff(z); }
  float ExtraWidth(float z) const { return HalfWidth(z) - halfRoad; }
  float Landmark(float share) const;  // z at which something may stand over the road
  float Curve(float z) const;         // radians a metre, to the right
  float Banking(float z) const;       // rise per metre to the right
  float Heading(float z) const;       // radians, clockwise from above
  float Window(float z) const;        // 0 at both ends, 1 between
  float RoofRaise(float z) const;     // m that a low roof is raised
  bool IsCovered(float z) const;      // true below a gallery's roof
  bool IsStartOrEnd() const { return seed == uint32_t(area) * 16; }
  Vector3 At(float z, float d, float h = 0) const;
  Vector2 OnMap(float z, float d) const;  // x and z
  static float Widened(float d, float half);
  Vector2 Rough(const SectionPoint& point, int index, int side, float z) const;
  static int LastOfRamp(const AreaStyle& look, int side);  // index of the last corner of the cross-section that rises with a ramp
  float GroundHeight(const AreaStyle& look, float z, float d) const;
  Vector3 Corner(const AreaStyle& look, int side, int index, float z, float lift = 0) const;  // of the cross-section
  float Arrows(float z) const;  // painted on the road: -1 to the left, 1 to the right
  struct TrafficLanes {
    float middle, spacing;  // m: middle of one direction's lanes, from the road's middle; distance between two lanes
    int count;
  };
  TrafficLanes LanesAt(float z) const;

  // Surfaces
  using Line = std::function<Vector3(float)>;
  void Band(Mesh& mesh, const Line& left, const Line& right, const Brush& brush, float from, float to,
      const std::function<Vector4(float, bool)>& detail = nullptr);
  void Strip(Vector2 left, Vector2 right, const Brush& brush, float from, float to);
  void MakeRoad(const Brush& surface, float from, float to);
  void MakeSide(const AreaStyle& look, int side, float from, float to);  // side: -1 left, 1 right
  void MakeWalls(const AreaStyle& look, float from, float to);
  void MakeOutside(const AreaStyle& look, int side, float from, float to);
  void MakeRoof(float height, float from, float to);
  void MakeShade(const std::vector<Vector2>& section, float from, float to);  // adds a shape that blocks the sun
  // Blocks the sun with the triangles from `from` on.
  void CopyToShade(const Mesh& mesh, size_t from) { Repeat(*piece.shade->shadow, mesh, from); }
  static void Repeat(Mesh& to, const Mesh& mesh, size_t from);  // appends the shape alone
  SolidBox TunnelOfAll() const;                                 // for an area that is a tunnel from end to end
  void MakeNodes();
  float SkyVisibility(const Vector3& place) const;
  void BakeLight(Mesh& mesh) const;
  void Finish(Mesh& mesh) const;
  Piece Finish();
  std::vector<Vector3> LookOfRow(float z, bool isRoad) const;
  static std::vector<float> RowsWithin(float off, const std::vector<float>& all, const std::vector<std::vector<Vector3>>& looks);
  void AddFarCopies(Piece& whole, Owned<Mesh> Piece::*part);
  void AddFarCopies(Mesh& scenery);

  // From one area to another, under a hill
  void MakePortal(float z, int facing);
  void MakeFunnel(float from, float to);
  void MakeHill();
  void MakeStreet(float from, float to);
  void MakeLampsUnderRoofs(const AreaStyle& tube);

  // Props
  void MakeShape();
  void MakeDeflector(float z, float s);
  void MakeRail(const Vector3& place, float yaw, float side, float size, float height, const Brush& brush);
  void MakeIsland();
  void MakeGallery();
  void MakeGreatRamp();
  void PaveRamp(float from, float firstArrow);
  void PaintArrow(float z, uint32_t colour);
  void HoldRamp(float z, const RampLook& look);
  void EndRamp(const RampLook& look);
  void MakeProps();
  void River();
  void PaintBank(int side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float proud);
  void Mural(int side, float z);
  void Outlet(int side, float z);
  void RiverHouse(float z, float d);
  void Gable(Vector3 foot, Vector3 size, const Brush& roof, const Brush& wall);
  void Billboard(float mast, Vector2 size, uint32_t choice);  // m
  void Docks();
  void Downtown();
  void Freeway();
  void Industry();
  void Quarry();
  void QuarrySite();
  void Conveyor(float z);
  void DumpTruck(float z, float d);
  void RaisedFreeway();
  void Tunnel();
  void Mountain();
  void Bunker();
  void Cave();
  struct CaveLight {
    bool isLantern;
    int side;  // of crystals: -1 left, 1 right
  };
  CaveLight AddCaveLight(float z, float end);
  void Crystals(float z, int side);
  void Lantern(float z);
  void Stalactite(float z, float d);
  void Ice();

  void Stand(float z, float d, bool onGround = true);
  void AddSolidBox(const Vector3& foot, const Vector3& size);
  void PlaceEvery(float first, float step, const std::function<void(float)>& place);
  void LampPost(float z, int side, float d, float height, uint32_t colour, bool lit);
  void LampPostHere(int side, float height, uint32_t colour, bool lit);
  void Gantry(float z, uint32_t steel, int signs);
  void NeonLetter(char letter, const Vector3& foot, uint32_t colour, float height = 1.4f);  // m
  void RoofHouse(float z, float d, float foot, float roof);
  void RoofSign(const Vector3& middle);
  void Tower(float z, float d, Vector3 size, uint32_t colour, float lit);
  void TownHouse(Vector3 size, uint32_t colour, bool isStone, float back);  // m
  void Awnings(int side, float z, float houseLength);
  void ShopFronts(int side, float z, float houseLength, uint32_t colour);
  void NeonSign(int side, float z, int letters, uint32_t light);
  void Fir(float z, float d, float height);
  void Palm(float z, float d, float height);
  void Containers(float z, float d, int across, int maxStack);
  void Crane(float z, int side);
  void Chevrons();
  void Reflectors(float d, float h);
  void Markers(float d);
  void Ship(float z);
  void Overpass(float z, float height, float ground);
  void Truss(float z);
  // Varies between neighbouring pieces.
  int PickKind(int kinds) const { return int((seed / 64 + uint32_t(shape)) % uint32_t(kinds)); }
  void ArchBridge(float z);
  void Railway(float z, float height, float ground);  // m
  void CableBridge(float z);
  void TiedArch(float from, uint32_t paint);
  void NaturalArch(float z, float halfWidth, const Brush& rock);
  void Gallery(float z, const Vector2& from, const Vector2& to, uint32_t paint);
  void Lanterns(float from);
  void Refinery(float z, float d);
  void PipeRow(const Brush& rust, const Brush& pale, const Brush& steel);
  void PipeBridge(float z, const Brush& rust, const Brush& pale, const Brush& steel);
  void Tank(float z, float d, uint32_t colour);
  void Chimney(float z, float d);
  void FactoryHalls(int side);
  void Tree(float z, float d, float crown);  // height of the crown, m
  void CoolingTower(float z, float d);
  void Flare(float z, float d);
  void StorageBall(float z, float d);
  void GrainTerminal(float z);
  void StackCrane(float z);
  void LightMast(float z, float d, float height);
  void RoadsideStop(float z, float d);
  void WindTurbine(float z, float d);
  void Wires(float d, float height);
  void Cactus(float z, float d, float height);
  void Pond(float z, float d);
  void StreetGate(float z);
  // Long bends
  struct Bend {
    float from, to;  // z
    float outer;     // side: -1 left, 1 right
  };
  std::vector<Bend> Bends() const;
  bool IsOutside(int side, float from, float to) const;  // true if this side is the outside of a bend anywhere in this range of z
  struct SweepCentre {
    float z = 0, side = 0;  // side 0: none
  };
  SweepCentre FindSweepCentre() const;  // centre of the longest bend
  void DressSweep();
  void BendLights(float d, float h, uint32_t colour, float height);  // m
  void BendMurals();
  void NeonArrows();
  void GlassTower(float z, float d);
  void BucketWheel(float z, float d);
  void Needles(float z, float d);

  void FrozenFall(float z);
  void Village(float from);
  void Chalet(float z, float d);
  void RadarDome(float z, float d);
  float CableSpan() const;  // m
  void CableCar();
  void ControlRoom(float from, float to);
  void MissileRacks(float from, float to);
  void Skywalk(float z);

  Area area, nextArea;  // the same, except for transitions
  Shape shape;
  uint32_t seed, ownSeed;  // ownSeed: number among the pieces of its shape, from 1 on
  const AreaStyle &style, &next;
  Dice dice;
  Piece piece;
  MeshBuilder props;

  float length = 200;
  std::optional<Sweep> sweep;
  float drift = 0, swing = 0;  // m sideways: permanent, and temporary
  float climb = 0, hump = 0;   // m up: permanent, and temporary
  float lip = 0;               // z where a ramp ends
  bool hasNarrowRamp = false;
  float coverFrom = 0, coverTo = 0;
  std::vector<float> rows, banks;  // banks: every metre
};

}  // namespace content

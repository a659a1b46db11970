#pragma once

#include "content/tracks/Piece.h"
#include "content/tracks/Sweep.h"

namespace content {

// One corner of an area's cross-section, from the road's edge outwards. In closed areas the
// section runs up the wall and back over the road to d = 0.
struct SectionPoint {
  float d, h;           // metres from the centre line, metres above the road
  Brush brush;          // of the strip that ends here
  float roughness = 0;  // m by which natural ground may vary
};

struct AreaStyle {
  Brush road;
  std::vector<SectionPoint> right, left;
  int rightWall, leftWall;     // index of the point where the drivable part ends
  float wallHeight = 8;        // m; cars glance off up to this height
  bool closed = false;         // roofed all along
  float maxRoofRaise = 0;      // m by which the roof is higher where cars fly
  float rampHeightFactor = 1;  // factor on the height of ramps: low below low roofs, since fast cars still rise 100 m after a ramp
  float lampHeight = 0;        // height of the row of lamps over the road, in closed areas
  uint32_t lampColor = 0xFFFFFF;

  // side: 1 right, -1 left
  const std::vector<SectionPoint>& Section(float side) const { return side < 0 ? left : right; }
  int Wall(float side) const { return side < 0 ? leftWall : rightWall; }
  float WallDistance(float side) const { return Section(side)[size_t(Wall(side))].d; }  // m from the middle of the road
};

const AreaStyle& StyleOf(Area area);
Brush LandBrush(Area area);  // the surrounding country

// The construction of a great ramp.
struct RampStyle {
  enum class Build { Bridge, Containers, Pipes, Earth, Snow } build;
  Brush wall, deck;
  uint32_t edgeColor;
};

// Fades out the vertices from `firstVertex` on when the camera comes close, since they would cut
// through the picture and hide the car. Works for plain surfaces and leaves, round an upright axis at the builder's origin; see
// surface.vert. fromAbove: only fades what is at the camera's height.
void FadeNearCamera(MeshBuilder& builder, size_t firstVertex, bool fromAbove = false);

// Builds one piece. The course is a function of z: a cross-section lies in a plane of equal z, so the ground never folds over in a
// bend, and both ends fit any neighbour. On a sweep, z is the distance along the road, and cross-sections are perpendicular to the
// road as far out as cars can get.
class PieceMaker {
 public:
  PieceMaker(Area area, Area next, Shape shape, uint32_t seed);
  Piece Make();
  Piece MakeTransition();

  static constexpr float halfRoadWidth = 8;
  static constexpr float houseDistance = 15.5f;  // m, from the middle of a street; surface.frag mirrors houses there on wet roads
  static constexpr float rowSpacing = 4;
  static constexpr float lampSpacing = 20;       // m between lamps under roofs, also from one piece to the next
  static constexpr float greatRampLength = 112;  // m, from its beginning to its upper end

 private:
  // Parameters of most functions: z, from and to are metres along the piece; d is metres to the right of the road's middle, h
  // metres above the road; side (or s) is -1 on the left, 1 on the right.

  // Course
  void LayOut();
  void LayOutSweep();
  void LayOutBanking();
  float CentreX(float z) const;
  float Hump(float z) const;                     // m up or down, of a crest or a dip
  float LandHeight(float z) const;               // height of the land
  float RampHeight(float z, float d = 0) const;  // height of ramps above the land
  float HalfWidth(float z) const;
  // Width of the road beyond its edge lines, which gives room to slide in bends.
  float RunOff(float z) const;
  float PaintedHalfWidth(float z) const { return HalfWidth(z) - RunOff(z); }
  float ExtraWidth(float z) const { return HalfWidth(z) - halfRoadWidth; }
  float LandmarkZ(float fraction) const;  // z at which something may stand over the road
  float Curvature(float z) const;         // radians a metre, to the right
  float Banking(float z) const;           // rise per metre to the right
  float Heading(float z) const;           // radians, clockwise from above
  float Window(float z) const;            // 0 at both ends, 1 between
  float RoofRaise(float z) const;         // m that a low roof is raised
  bool IsCovered(float z) const;          // true below a gallery's roof
  // Starts and ends are the straight pieces with variant 0.
  bool IsStartOrEnd() const { return seed == uint32_t(area) * 16; }
  Vector3 At(float z, float d, float h = 0) const;
  Vector2 MapPosition(float z, float d) const;  // x and z
  static float Widened(float d, float halfWidth);
  Vector2 RoughnessOffset(const SectionPoint& point, int index, int side, float z) const;
  // Returns the index of the last corner of the cross-section that rises with a ramp.
  static int LastRampCorner(const AreaStyle& areaStyle, int side);
  float GroundHeight(const AreaStyle& areaStyle, float z, float d) const;
  Vector3 Corner(const AreaStyle& areaStyle, int side, int index, float z, float lift = 0) const;  // of the cross-section
  float ArrowDirection(float z) const;  // painted on the road: -1 to the left, 1 to the right
  struct TrafficLanes {
    float middle, spacing;  // m: middle of one direction's lanes, from the road's middle; distance between two lanes
    int count;
  };
  TrafficLanes LanesAt(float z) const;

  // Surfaces
  using Line = std::function<Vector3(float)>;  // returns its point at z
  // Adds a band between two lines along the road, facing up when `left` is left of `right`. detail: returns Vertex::detail of a
  // corner at z; true: on the right line.
  void AddBand(Mesh& mesh, const Line& left, const Line& right, const Brush& brush, float from, float to,
      const std::function<Vector4(float, bool)>& detail = nullptr);
  // On one side of the road (1 right, -1 left): between an inner and an outer line, or from the foot to the top of a wall that
  // faces the road.
  void AddBandOnSide(Mesh& mesh, float side, const Line& inner, const Line& outer, const Brush& brush, float from, float to,
      const std::function<Vector4(float, bool)>& detail = nullptr);
  void AddStrip(Vector2 left, Vector2 right, const Brush& brush, float from, float to);  // left, right: d and h of its edges
  void MakeRoad(const Brush& surface, float from, float to);
  void MakeSide(const AreaStyle& areaStyle, int side, float from, float to);  // side: -1 left, 1 right
  void MakeWalls(const AreaStyle& areaStyle, float from, float to);
  void MakeOutside(const AreaStyle& areaStyle, int side, float from, float to);
  void MakeRoof(float height, float from, float to);
  void MakeShadowCaster(const std::vector<Vector2>& section, float from, float to);  // adds a shape that blocks the sun
  // Blocks the sun with the triangles from `from` on.
  void CopyToShadowCaster(const Mesh& mesh, size_t from) { AppendTriangles(*piece.shadowCaster->shadow, mesh, from); }
  // Appends the triangles from an index on, as positions alone.
  static void AppendTriangles(Mesh& target, const Mesh& mesh, size_t from);
  SolidBox WholePieceTunnel() const;  // for an area that is a tunnel from end to end
  void MakeNodes();
  float SkyVisibility(const Vector3& position) const;
  void BakeLight(Mesh& mesh) const;
  void Finish(Mesh& mesh) const;
  Piece Finish();
  std::vector<Vector3> RowAppearance(float z, bool isRoad) const;
  static std::vector<float> SimplifyRows(
      float tolerance, const std::vector<float>& allRows, const std::vector<std::vector<Vector3>>& appearances);
  void AddLods(Piece& finished, Owned<Mesh> Piece::*part);
  void AddLods(Mesh& scenery);

  // From one area to another, under a hill
  void MakePortal(float z, int facing);  // facing: 1 at the tunnel's entrance, -1 at its exit
  void MakeFunnel(float from, float to);
  void MakeHill();
  void MakeStreet(float from, float to);
  void MakeLampsUnderRoofs(const AreaStyle& tube);

  // Props
  void MakeShape();
  void MakeDeflector(float z, float s);
  // size: its length, m; height: of its collider, m
  void MakeRail(const Vector3& position, float yaw, float side, float size, float height, const Brush& brush);
  void MakeIsland();
  void MakeGallery();
  void MakeGreatRamp();
  void PaintRamp(float from, float firstArrow);
  void PaintArrow(float z, uint32_t color);
  void AddRampSupports(float z, const RampStyle& rampStyle);
  void AddRampEnd(const RampStyle& rampStyle);
  void MakeProps();
  void AddRiverProps();
  void PaintBank(int side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset);
  void AddMural(int side, float z);
  void AddOutlet(int side, float z);
  void AddRiverHouse(float z, float d);
  void AddGable(Vector3 base, Vector3 size, const Brush& roof, const Brush& wall);
  void AddBillboard(float mastHeight, Vector2 size, uint32_t choice);  // m
  void AddDocksProps();
  void AddDowntownProps();
  void AddHouseRows();
  void AddFreewayProps();
  void AddIndustryProps();
  void AddQuarryProps();
  void AddQuarrySite();
  void AddConveyor(float z);
  void AddDumpTruck(float z, float d);
  void AddRaisedFreewayProps();
  void AddTunnelProps();
  void AddMountainProps();
  void AddBunkerProps();
  void AddCaveProps();
  struct CaveLight {
    bool isLantern;
    int side;  // of crystals: -1 left, 1 right
  };
  CaveLight AddCaveLight(float z, float end);
  void AddCrystals(float z, int side);
  void AddLantern(float z);
  void AddStalactite(float z, float d);
  void AddIceProps();

  void SetOrigin(float z, float d, bool onGround = true);  // of the props; onGround: at the height of the ground, not of the road
  void AddSolidBox(const Vector3& base, const Vector3& size);
  void PlaceEvery(float first, float step, const std::function<void(float)>& placeAt);
  // lit: always on, and lights the road; otherwise the lamp only glows, in the dark.
  void AddLampPost(float z, int side, float d, float height, uint32_t color, bool lit);
  void AddLampPostHere(int side, float height, uint32_t color, bool lit);
  void AddGantry(float z, uint32_t steel, int signs);
  void AddNeonLetter(char letter, const Vector3& base, uint32_t color, float height = 1.4f);  // m
  void AddRoofHouse(float z, float d, float groundHeight, float roofHeight);
  void AddRoofSign(const Vector3& centre);
  void AddTower(float z, float d, Vector3 size, uint32_t color, float lit);      // lit: share of lit windows
  void AddTownHouse(Vector3 size, uint32_t color, bool isStone, float setback);  // m
  void AddAwnings(int side, float z, float houseLength);
  void AddShopFronts(int side, float z, float houseLength, uint32_t color);
  void AddNeonSign(int side, float z, int letters, uint32_t light);
  void AddFir(float z, float d, float height);
  void AddPalm(float z, float d, float height);
  void AddContainers(float z, float d, int across, int maxStack);  // across: number of stacks, away from the road
  void AddCrane(float z, int side);
  void AddChevrons();
  void AddReflectors(float d, float h);
  void AddMarkers(float d);
  void AddShip(float z);
  // height: of the crossing above this road, m; ground: height at which its piers stand, m
  void AddOverpass(float z, float height, float ground);
  void AddTruss(float z);
  // Selects one of several kinds of scenery, so that neighbouring pieces usually differ.
  int PickKind(int kinds) const { return int((seed / 64 + uint32_t(shape)) % uint32_t(kinds)); }
  void AddArchBridge(float z);
  void AddRailway(float z, float height, float ground);  // m
  void AddCableBridge(float z);
  void AddTiedArch(float from, uint32_t paint);
  void AddNaturalArch(float z, float halfWidth, const Brush& rock);
  void AddConveyorGallery(float z, const Vector2& from, const Vector2& to, uint32_t paint);  // from, to: d and h of its ends
  void AddLanterns(float from);
  void AddRefinery(float z, float d);
  void AddPipeRow(const Brush& rust, const Brush& pale, const Brush& steel);
  void AddPipeBridge(float z, const Brush& rust, const Brush& pale, const Brush& steel);
  void AddTank(float z, float d, uint32_t color);
  void AddChimney(float z, float d);
  void AddFactoryHalls(int side);
  void AddTree(float z, float d, float crownHeight);  // m
  void AddCoolingTower(float z, float d);
  void AddFlare(float z, float d);
  void AddStorageBall(float z, float d);
  void AddGrainTerminal(float z);
  void AddStackCrane(float z);
  void AddLightMast(float z, float d, float height);
  void AddRoadsideStop(float z, float d);
  void AddWindTurbine(float z, float d);
  void AddWires(float d, float height);
  void AddCactus(float z, float d, float height);
  void AddPond(float z, float d);
  void AddStreetGate(float z);
  // Long bends
  struct Bend {
    float from, to;   // z
    float outerSide;  // side: -1 left, 1 right
  };
  std::vector<Bend> Bends() const;
  bool IsOutside(int side, float from, float to) const;  // true if this side is the outside of a bend anywhere in this range of z
  struct SweepCentre {
    float z = 0, side = 0;  // side 0: none
  };
  SweepCentre FindSweepCentre() const;  // centre of the longest bend
  void DressSweep();
  void AddBendLights(float d, float h, uint32_t color, float height);  // m
  void AddBendMurals();
  void AddNeonArrows();
  void AddGlassTower(float z, float d);
  void AddBucketWheel(float z, float d);
  void AddNeedles(float z, float d);

  void AddFrozenFall(float z);
  void AddVillage(float from);
  void AddChalet(float z, float d);
  void AddRadarDome(float z, float d);
  float CableSpan() const;  // m
  void AddCableCar();
  void AddControlRoom(float from, float to);
  void AddMissileRacks(float from, float to);
  void AddSkywalk(float z);

  Area area, nextArea;  // the same, except for transitions
  Shape shape;
  // variant: number among the pieces of its shape, from 1 on; 0 for starts and ends. seed: combines it with area and shape.
  uint32_t seed, variant;
  const AreaStyle &style, &next;
  Dice dice;
  Piece piece;
  MeshBuilder props;

  float length = 200;
  std::optional<Sweep> sweep;
  float lateralShift = 0, swing = 0;  // m sideways: permanent, and temporary
  float climb = 0, hump = 0;          // m up: permanent, and temporary
  float rampEnd = 0;                  // z of a ramp's upper end
  // The ramp is narrower than the road, as all great ramps are.
  bool hasNarrowRamp = false;
  // z of the covered stretch; both 0: none.
  float coverFrom = 0, coverTo = 0;
  std::vector<float> rows, bankSlopes;  // rows: z of all cross-sections; bankSlopes: see Banking, for every metre
};

}  // namespace content

#pragma once
#include <cstdint>
#include <functional>
#include "content/tracks/Bands.h"
#include "content/tracks/props/Props.h"

namespace content {

// Base of the classes that put props onto a piece: places them, and builds those that several areas have. Course explains the
// parameters z, d, h and side.
class CommonProps : protected Site {
 public:
  explicit CommonProps(const Site& site) : Site(site), props(*site.piece.scenery) {}

 protected:
  // Angles in radians. Rounded on purpose: exact values would move the corners of existing props.
  static constexpr float halfTurn = 3.14159f, quarterTurn = 1.57f;
  static constexpr float thirdOfTurn = 2.094f, sixthOfTurn = 1.047f, eighthOfTurn = .785f, tenthOfTurn = .628f;

  // These two move the origin of `props` to a place that keeps its distance from the road's edge, and turn it along the road.
  void SetOriginOnGround(float z, float d);
  void SetOriginAtRoadLevel(float z, float d);
  void AddSolidBox(const Vector3& base, const Vector3& size);  // adds a collider; poles have none, so cars drive through them
  void PlaceEvery(float first, float step, const std::function<void(float z)>& placeAt);
  // Calls a function with the z of each lamp under a roof whose light reaches this piece, also for those on neighbouring pieces.
  void ForLampsInReach(const std::function<void(float z)>& addLight);
  // Adds a surface along the road. left, right: d and h of its edges, as seen from the side that is visible
  void AddStrip(Vector2 left, Vector2 right, const Brush& brush, float from, float to);

  // Beside the road. Functions with a parameter `side` take d as a distance on that side; reflectors and markers are on both sides.
  struct LampPost {
    float height;  // m
    uint32_t color;
    bool lightsRoad = false;  // is always on; otherwise the lamp only glows when it is dark
  };
  void AddLampPost(float z, float side, float d, const LampPost& post);
  void AddLampPostHere(float side, const LampPost& post);  // adds a lamp post at the origin
  void AddLightMast(float z, float d, float height);
  void AddReflectors(float d, float h);
  void AddMarkers(float d);
  void AddPalm(float z, float d, float height);
  struct Rail {
    Vector3 position;  // middle of the rail
    float yaw;         // radians
    float side;        // side of the road: 1 right, -1 left
    float length;      // m
    float height;      // m, of its collider
    Brush brush;
  };
  void AddRail(const Rail& rail);
  struct BendLights {
    float d, h;    // position of the lights' lower edge: m from the road's middle, and m above the road
    float height;  // m, of the line
    uint32_t color;
  };
  void AddBendLights(const BendLights& lights);

  // Buildings, in Buildings.cpp; their position is the origin, or relative to it
  struct TownHouse {
    Vector3 size;
    uint32_t color;
    bool isStone = false;  // otherwise of glass
    float setback = 0;     // how far the upper storeys stand back, in m
  };
  void AddTownHouse(const TownHouse& house);
  void AddTowerTop(const Vector3& size, const Brush& face, const Brush& roof);
  void AddGable(Vector3 base, Vector3 size, const Brush& roof, const Brush& wall);
  // base: foot of its mast. choice: selects poster and text
  void AddBillboard(const Vector3& base, float mastHeight, Vector2 size, uint32_t choice);
  void AddNeonLetter(char letter, const Vector3& base, uint32_t color, float height = 1.4f);

  // Things that lead across the road; defined in Crossings.cpp
  struct Gantry {
    uint32_t steel;  // colour
    int signs;
  };
  void AddGantry(float z, const Gantry& gantry);
  struct Crossing {
    float height;  // m above this road
    float ground;  // height at which its piers stand, m
  };
  void AddRailway(float z, const Crossing& crossing);
  void AddTrain(float floor, bool isCargo);  // floor: m above the origin
  void AddOverpass(float z, const Crossing& crossing);
  void AddNaturalArch(float z, float halfWidth, const Brush& rock);
  void AddConveyorGallery(float z, const Vector2& from, const Vector2& to, uint32_t paint);  // from, to: d and h of its ends

  // Adds the light of a cave's lamp; the caller adds the lamp itself. Crystals and lanterns alternate. They are counted from `end`,
  // the z at which the piece meets the next cave, so that they also alternate across this border.
  struct CaveLight {
    bool isLantern;
    float side;  // side of the road on which crystals are: 1 right, -1 left
  };
  CaveLight AddCaveLight(float z, float end);

  static constexpr Brush ceiling{0x524E50, Surface::Glow};  // undersides of bridges glow, since they would turn black in the rain
  MeshBuilder props;
};

// Makes an object thinner when the camera comes close, so that it doesn't hide the car: surface.vert moves its vertices towards an
// upright axis through the builder's origin. firstVertex: index of the object's first vertex. Only for Surface::Plain and Leaves
void ThinNearCamera(MeshBuilder& builder, size_t firstVertex);
// The same for crowns of trees, which only get thinner when the camera is as high as they are.
void ThinAtCameraHeight(MeshBuilder& builder, size_t firstVertex);

// Copies triangles without colours and normals, for colliders and shadow casters. from: index in mesh.triangles
void AppendTriangles(Mesh& target, const Mesh& mesh, size_t from);

}  // namespace content

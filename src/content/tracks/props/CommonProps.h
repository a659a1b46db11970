#pragma once
#include <cstdint>
#include <functional>
#include "content/tracks/Bands.h"
#include "content/tracks/props/Props.h"

namespace content {

// A house in a city, see AddTownHouse.
struct TownHouse {
  Vector3 size;  // m
  uint32_t color;
  bool isStone = false;  // otherwise of glass
  float setback = 0;     // how far the upper storeys stand back, in m
};

// Base of the classes that put props onto a piece: places them, and builds those that several areas have. Course explains the
// parameters z, d, h and side.
class CommonProps : protected Site {
 public:
  explicit CommonProps(const Site& site) : Site(site), props(*site.piece.scenery) {}

 protected:
  MeshBuilder props;
  static constexpr Brush ceiling{0x524E50, Surface::Glow};  // undersides of bridges glow, since they would turn black in the rain

  // Angles in radians. Rounded on purpose: exact values would move the corners of existing props.
  static constexpr float halfTurn = 3.14159f, quarterTurn = 1.57f;
  static constexpr float thirdOfTurn = 2.094f, sixthOfTurn = 1.047f, eighthOfTurn = .785f, tenthOfTurn = .628f;

  // ---- placing

  // These two move the origin of `props` to a place that keeps its distance from the road's edge, and turn it along the road.
  void SetOriginOnGround(float z, float d);
  void SetOriginAtRoadLevel(float z, float d);
  void PlaceEvery(float first, float step, const std::function<void(float z)>& placeAt);
  void AddSolidBox(const Vector3& base, const Vector3& size);  // adds a collider; poles have none, so cars drive through them
  RoadLine LineAt(float d, float h) const;                     // a line along the road that keeps its distance from the road's edge
  // Adds a surface along the road. left, right: d and h of its edges, as seen from the side that is visible
  void AddStrip(Vector2 left, Vector2 right, const Brush& brush, float from, float to);

  // ---- lamps, in CommonLamps.cpp

  struct LampPost {
    float height;  // m
    uint32_t color;
    bool lightsRoad = false;  // is always on; otherwise the lamp only glows when it is dark
  };
  void AddLampPost(float z, float side, float distance, const LampPost& post);  // distance: m from the road's middle
  void AddLampPostHere(float side, const LampPost& post);                       // at the origin
  void AddLightMast(float z, float d, float height);                            // a mast with floodlights
  struct BendLights {
    float d, h;    // position of the lights' lower edge: m from the road's middle, and m above the road
    float height;  // m, of the line
    uint32_t color;
  };
  void AddBendLights(const BendLights& lights);  // adds a line of light along the outside of each bend
  void AddReflectors(float distance, float h);   // on both sides, on top of the barriers
  // Calls a function with the z of each lamp under a roof whose light reaches this piece, also for those on neighbouring pieces.
  void ForLampsInReach(const std::function<void(float z)>& addLight);

  // ---- beside the road

  void AddMarkers(float distance);  // posts on both sides, which give a sense of speed where walls and houses are far away
  void AddPalm(float z, float d, float height);
  struct Rail {
    Vector3 position;  // middle of the rail
    float yaw;         // radians
    float side;        // side of the road: 1 right, -1 left
    float length;      // m
    float height;      // m, of its collider
    Brush brush;
  };
  void AddRail(const Rail& rail);  // adds a low rail along which cars slide past an obstacle

  // ---- buildings, in Buildings.cpp. Their position is the origin, or relative to it.

  void AddTownHouse(const TownHouse& house);
  void AddGable(Vector3 base, Vector3 size, const Brush& roof, const Brush& wall);  // a roof with its ridge along the road
  // base: foot of its mast. choice: selects poster and text
  void AddBillboard(const Vector3& base, float mastHeight, Vector2 size, uint32_t choice);
  // Adds a letter of neon tubes that faces the drivers on the street. base: middle of the letter's lower edge
  void AddNeonLetter(char letter, const Vector3& base, uint32_t color, float height = 1.4f);

  // ---- what leads across the road, in Crossings.cpp

  struct Gantry {
    uint32_t steel;  // colour
    int signs;
  };
  void AddGantry(float z, const Gantry& gantry);  // a steel frame with direction signs
  struct Crossing {
    float height;  // m above this road
    float ground;  // height at which its piers stand, m
  };
  void AddRailway(float z, const Crossing& crossing);   // a girder bridge with a train on it
  void AddOverpass(float z, const Crossing& crossing);  // a bridge of another road
  void AddNaturalArch(float z, float halfWidth, const Brush& rock);
  // Adds a closed conveyor. from, to: d and h of its ends, on the left and on the right
  void AddConveyorGallery(float z, const Vector2& from, const Vector2& to, uint32_t paint);

 private:
  enum class Train { Passengers, Cargo };
  void AddTrain(float floor, Train kind);       // floor: m above the origin
  void AddPassengerWagon(const Vector3& base);  // base: middle of the wagon's floor
  void AddCargoWagon(const Vector3& base);
};

// Copies triangles without colours and normals, for colliders and shadow casters. from: index in mesh.triangles
void AppendTriangles(Mesh& target, const Mesh& mesh, size_t from);

}  // namespace content

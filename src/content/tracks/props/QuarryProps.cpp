#include <algorithm>
#include <cmath>
#include <optional>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what makes a road lead through a quarry: machines, equipment, rocks and ponds. Lengths are in m: x to the right, y up, z
// along the road.
class QuarryProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  static constexpr uint32_t stoneColor = 0xA8865C;
  static constexpr Brush rock{stoneColor, Surface::Strata}, gravel{stoneColor, Surface::Ground};
  static constexpr Brush steel{0x4D5560}, yellow{0xF0B429}, dark{0x2A2C30}, glass{0x22303C};

  // Beside the road
  enum class Equipment { WhiteTyres, RedTyres, Hut, Barrels, Pipes, WarningBoard, Count };
  void AddRocks();
  void AddEquipment();
  void AddEquipmentHere(Equipment kind, const Brush& coat);  // at the origin

  // Over the road
  void AddLandmark();
  void AddConveyor(float z);
  void AddHeap(float z, float d);

  // Further away
  void AddPond(float z, float d);
  void AddDumpTruck(float z, float d);
  void AddSkip();  // of a dump truck at the origin
  void AddBucketWheelExcavator(float z, float d);
  void AddBucketWheel(const Vector3& hub);
};

}  // namespace

// ---- beside the road

// Adds rocks along the walls.
void QuarryProps::AddRocks() {
  for (int i = 0; i < 14; ++i) {
    const float side = dice.Side(), size = dice.Between(.8f, 3.4f);
    const float distance = dice.Between(13.5f, 17), z = dice.Between(4, course.length - 4);
    SetOriginOnGround(z, side * distance);
    props.Rock({0, -.2f, 0}, {size * 1.3f, size, size}, dice.Next(), rock);
  }
}

// Adds equipment on both sides, so that the player sees more than sand. It has a random generator of its own, so that the random
// choices for the rest of the road stay the same.
void QuarryProps::AddEquipment() {
  static constexpr uint32_t coats[] = {0x2F7F9C, 0xE8E2D2, 0xD8572A, 0x3F8A5C};
  // Returns the distance from the road's middle, which is behind turrets (Turrets.cpp) and the boards at bends (ShapeProps.cpp).
  const auto distanceOf = [](Equipment kind) {
    switch (kind) {
      case Equipment::WhiteTyres:
      case Equipment::RedTyres: return 14.4f;
      case Equipment::Hut: return 16.6f;
      default: return 15.6f;
    }
  };
  Dice ownDice(int32_t(course.seed * 613 + 7));
  for (float side : {-1.f, 1.f})
    for (float z = ownDice.Between(6, 20); z < course.length - 14; z += ownDice.Between(17, 30)) {
      const Brush coat{ownDice.OneOf(coats)};
      const Equipment kind = Equipment(ownDice.Pick(int(Equipment::Count)));
      SetOriginOnGround(z, side * distanceOf(kind));
      AddEquipmentHere(kind, coat);
    }
}

void QuarryProps::AddEquipmentHere(Equipment kind, const Brush& coat) {
  const Brush rubber{0x24262A, Surface::Ribbed}, white{0xEDE8DC}, red{0xC8402E};
  switch (kind) {
    case Equipment::WhiteTyres:  // a long row of tyres
    case Equipment::RedTyres:
      props.Box({0, -.3f, 0}, {.9f, 1.3f, 11}, rubber);
      props.Box({0, .35f, 0}, {1, .3f, 11.1f}, kind == Equipment::WhiteTyres ? white : red);
      break;
    case Equipment::Hut:
      props.Box({0, -.5f, 0}, {2.6f, 3.4f, 7}, coat, white);
      props.Box({0, 1.2f, 0}, {2.7f, .9f, 5.4f}, glass);
      break;
    case Equipment::Barrels:
      for (float z : {-1.1f, 0.f, 1.1f}) props.Column({z * .3f, -.2f, z}, .45f, .45f, 1.35f, 7, coat);
      break;
    case Equipment::Pipes:  // two pipes on the ground, and one on top of them
      for (Vector2 position : {Vector2(-.7f, .4f), Vector2(.7f, .4f), Vector2(0, 1.5f)})
        props.Pipe(Vector3(position, -4), Vector3(position, 4), .65f, 7, coat, Ends::Closed);
      break;
    case Equipment::WarningBoard:
      for (float z : {-1.6f, 1.6f}) props.Beam({0, -.5f, z}, {0, 2.2f, z}, .16f, steel);
      props.Box({0, 1.1f, 0}, {.14f, 1.1f, 4.4f}, Brush::HazardEdge(0xF0B429), steel);
      break;
    case Equipment::Count: break;
  }
}

// ---- over the road

void QuarryProps::AddLandmark() {
  const bool blocksJump = course.shape == Shape::Jump;  // jumping cars would hit the landmark
  if (blocksJump || course.IsStartOrEnd()) return;      // at the start, a gunship may hover there
  const float z = LandmarkZ(course, .75f);              // FallingBridge.cpp relies on this place
  const bool hasArch = PickKind(course, 3) == 0;
  if (hasArch) AddNaturalArch(z, /*halfWidth=*/15, {0xB07A4C, Surface::Strata});
  else AddConveyor(z);
}

// Adds a conveyor with stones, which rises across the road from the heaps on the left.
void QuarryProps::AddConveyor(float z) {
  constexpr float startX = -30, endX = 48, bayLength = 6;
  constexpr float clearance = 14.9f, slope = .18f;  // height over the road's middle; rise per metre
  constexpr float sideZ = 1.3f, railHeight = .9f;   // from the middle of the conveyor to its sides and its rails
  const auto pointOn = [](float x, float height, float pointZ) { return Vector3(x, clearance + x * slope + height, pointZ); };
  SetOriginAtRoadLevel(z, 0);

  // Two rails on each side, joined by a zigzag of struts
  for (float railZ : {-sideZ, sideZ}) {
    for (float height : {-railHeight, railHeight})
      props.Beam(pointOn(startX, height, railZ), pointOn(endX, height, railZ), .35f, yellow);
    for (float x = startX; x < endX; x += bayLength) {
      const Vector3 top = pointOn(x + bayLength / 2, railHeight, railZ);
      props.Beam(pointOn(x, -railHeight, railZ), top, .25f, yellow);
      props.Beam(top, pointOn(x + bayLength, -railHeight, railZ), .25f, yellow);
    }
  }

  // The belt and its load
  constexpr float beltHeight = -.4f;
  props.Quad(pointOn(endX, beltHeight, -sideZ), pointOn(endX, beltHeight, sideZ), pointOn(startX, beltHeight, sideZ),
      pointOn(startX, beltHeight, -sideZ), dark);
  props.Beam(pointOn(startX, 0, 0), pointOn(endX, 0, 0), .8f, gravel);

  // Supports with two legs each, which lean together
  const float extraWidth = course.ExtraWidth(z);
  for (float x : {-20 - extraWidth, -12.5f - extraWidth, 12.5f + extraWidth})
    for (float spread : {-1.6f, 1.6f})
      props.Beam({x + spread, -.5f, spread * 1.6f}, pointOn(x, -railHeight, spread * .8f), .5f, steel);

  AddHeap(z, startX);
  AddHeap(z + 14, startX);
}

void QuarryProps::AddHeap(float z, float d) {
  SetOriginOnGround(z, d);
  props.Column({0, -.3f, 0}, /*bottomRadius=*/8, /*topRadius=*/.3f, 5.6f, 12, {0xE0AE68, Surface::Ground}, Ends::Open);
}

// ---- further away

// Adds a hole filled with rainwater, which is turquoise from minerals of the rock.
void QuarryProps::AddPond(float z, float d) {
  constexpr float halfLength = 44, halfWidth = 8;
  constexpr float endHalfWidth = .1f;  // the ends aren't quite pointed
  constexpr float waterHeight = .95f;
  // Returns half of an ellipse.
  const auto shore = [&](float side) {
    return RoadLine([=, this](float pointZ) {
      const float t = std::clamp((pointZ - z) / halfLength, -1.f, 1.f);  // from -1 at one end to 1 at the other
      return course.At(pointZ, d + side * (endHalfWidth + halfWidth * std::sqrt(1 - t * t)), waterHeight);
    });
  };
  AddBand(*piece.scenery, course, shore(-1), shore(1), {0x1FA898, Surface::Water}, z - halfLength, z + halfLength);
}

// Adds a loaded dump truck that faces along the road.
void QuarryProps::AddDumpTruck(float z, float d) {
  SetOriginOnGround(z, d);
  props.Box({0, 1.2f, .2f}, {2.8f, 1.2f, 9}, steel);  // chassis
  for (float x : {-2.1f, 2.1f})
    for (float axleZ : {-2.6f, 3.1f}) {
      constexpr float radius = 1.45f;
      props.Pipe({x - .6f, radius, axleZ}, {x + .6f, radius, axleZ}, radius, 14, dark, Ends::Closed);   // wheel
      props.Pipe({x - .65f, radius, axleZ}, {x + .65f, radius, axleZ}, .7f, 10, yellow, Ends::Closed);  // hub
    }
  props.Box({0, 2.4f, 3.7f}, {4.8f, 1, 2.2f}, yellow);      // bonnet
  props.Box({-1, 3.4f, 3.4f}, {2.2f, 1.7f, 1.6f}, yellow);  // cab
  props.Box({-1, 3.8f, 3.4f}, {2.3f, .9f, 1.7f}, glass);    // its windows
  AddSkip();
  props.Rock({0, 4.8f, -1.6f}, {4.6f, 1.5f, 6}, /*seed=*/5, rock);  // the top of the load
  props.Box({0, 5.3f, 3.2f}, {5.6f, .25f, 2.4f}, yellow);           // shields the cab
}

// Adds the skip with its load. It is higher at its front, and open at the back.
void QuarryProps::AddSkip() {
  struct Side {
    Vector3 backBottom, backTop, frontTop, frontBottom;
  };
  const auto sideAt = [](float x) {
    constexpr float back = -5.4f, front = 2.2f;
    return Side{
        .backBottom = {x, 3.6f, back}, .backTop = {x, 4.9f, back}, .frontTop = {x, 5.3f, front}, .frontBottom = {x, 2.6f, front}};
  };
  const Side left = sideAt(-2.8f), right = sideAt(2.8f);
  props.Quad(right.backBottom, right.backTop, right.frontTop, right.frontBottom, yellow);
  props.Quad(left.frontBottom, left.frontTop, left.backTop, left.backBottom, yellow);
  props.Quad(right.frontBottom, right.frontTop, left.frontTop, left.frontBottom, yellow);     // front
  props.Quad(left.backBottom, left.backTop, right.backTop, right.backBottom, gravel);         // load, seen from the back
  props.Quad(right.backBottom, right.frontBottom, left.frontBottom, left.backBottom, steel);  // bottom
  props.Quad(left.backTop, left.frontTop, right.frontTop, right.backTop, gravel);             // load, seen from above
}

// Adds an excavator that digs away the terrace. It faces the drivers who arrive.
void QuarryProps::AddBucketWheelExcavator(float z, float d) {
  const float towardsRoad = d < 0 ? 1.f : -1.f;  // along x
  SetOriginOnGround(z, d);
  props.Box(Vector3(0), {13, 2.6f, 15}, dark);           // crawler tracks
  props.Column({0, 2.6f, 0}, 5, 4.4f, 3.4f, 10, steel);  // turntable
  props.Box({0, 6, 0}, {9, 6, 9}, yellow);               // machine house

  const Vector3 joint(0, 9, 0), hub(towardsRoad * 3, 15, -27), mastTop(0, 31, 2), rear(0, 13, 24);
  props.Beam(joint, hub, 1.7f, yellow);      // boom
  props.Beam(joint, mastTop, 1.1f, yellow);  // mast
  props.Beam(mastTop, hub, .4f, steel);      // cables
  props.Beam(mastTop, rear, .4f, steel);
  props.Beam(joint, rear, 1.6f, yellow);     // arm of the counterweight
  props.Box({0, 11, 24}, {7, 5, 6}, steel);  // counterweight
  AddBucketWheel(hub);
}

void QuarryProps::AddBucketWheel(const Vector3& hub) {
  constexpr float radius = 7;
  props.Pipe(hub - Vector3(.9f, 0, 0), hub + Vector3(.9f, 0, 0), radius, 16, yellow, Ends::Closed);
  props.Pipe(hub - Vector3(1, 0, 0), hub + Vector3(1, 0, 0), radius * .55f, 12, dark, Ends::Closed);
  for (int bucket = 0; bucket < 10; ++bucket) {
    const float angle = tenthOfTurn * float(bucket);
    const float up = std::sin(angle) * radius, forward = std::cos(angle) * radius;
    props.Beam(hub + Vector3(-1.2f, up, forward), hub + Vector3(1.2f, up, forward), 2, steel);
  }
}

void QuarryProps::Add() {
  if (const std::optional<SweepCenter> center = FindSweepCenter(course)) AddBucketWheelExcavator(center->z, center->side * 44);
  AddRocks();
  AddMarkers(/*distance=*/9.8f);
  AddLandmark();
  AddEquipment();
  AddDumpTruck(course.length * .28f, -24);
  const bool hasPond = PickKind(course, 2) == 1;
  if (hasPond) AddPond(course.length * .5f, -25);
  else AddDumpTruck(course.length * .62f, -28);
  PlaceEvery(50, 100, [&](float z) { AddLightMast(z, /*d=*/-32, /*height=*/16); });
}

void AddQuarryProps(const Site& site) { QuarryProps(site).Add(); }

}  // namespace content

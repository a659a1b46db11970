#include <algorithm>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

constexpr uint32_t quarryStone = 0xA8865C;
constexpr Brush steel{0x4D5560}, yellow{0xF0B429}, dark{0x2A2C30};

// Adds what makes a road lead through a quarry: machines, equipment, heaps and ponds.
class QuarryProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddPond(float z, float d);
  void AddQuarrySite();
  enum class Equipment { WhiteTyres, RedTyres, Hut, Barrels, Pipes, WarningBoard, Count };
  void AddEquipment(Equipment kind, const Brush& coat);  // adds the equipment at the origin
  void AddConveyor(float z);
  void AddDumpTruck(float z, float d);
  void AddBucketWheel(float z, float d);
};

}  // namespace

// Adds a hole filled with rainwater, which is turquoise from minerals of the rock.
void QuarryProps::AddPond(float z, float d) {
  constexpr float halfLength = 44, halfWidth = 8;  // m
  const auto shore = [&](float side) {
    return RoadLine([=, this](float pointZ) {
      const float t = std::clamp((pointZ - z) / halfLength, -1.f, 1.f);
      return course.At(pointZ, d + side * (.1f + halfWidth * std::sqrt(1 - t * t)), .95f);
    });
  };
  AddBand(*piece.scenery, course, shore(-1), shore(1), {0x1FA898, Surface::Water}, z - halfLength, z + halfLength);
}

// Adds equipment beside the road, so that the player sees more than sand. Uses a random generator of its own, so that the random
// choices for the rest of the road stay the same.
void QuarryProps::AddQuarrySite() {
  static constexpr uint32_t coats[] = {0x2F7F9C, 0xE8E2D2, 0xD8572A, 0x3F8A5C};
  Dice ownDice(int32_t(course.seed * 613 + 7));
  for (float side : {-1.f, 1.f})
    for (float z = ownDice.Between(6, 20); z < course.length - 14; z += ownDice.Between(17, 30)) {
      const Brush coat{ownDice.OneOf(coats)};
      const Equipment kind = Equipment(ownDice.Pick(int(Equipment::Count)));
      float distance = 15.6f;  // m from the road's middle: behind turrets (Turrets.cpp) and the boards at bends (ShapeProps.cpp)
      if (kind == Equipment::WhiteTyres || kind == Equipment::RedTyres) distance = 14.4f;
      else if (kind == Equipment::Hut) distance = 16.6f;
      SetOriginOnGround(z, side * distance);
      AddEquipment(kind, coat);
    }
}

void QuarryProps::AddEquipment(Equipment kind, const Brush& coat) {
  const Brush rubber{0x24262A, Surface::Ribbed}, white{0xEDE8DC}, red{0xC8402E};
  switch (kind) {
    case Equipment::WhiteTyres:  // a long row of tyres
    case Equipment::RedTyres:
      props.Box({0, -.3f, 0}, {.9f, 1.3f, 11}, rubber);
      props.Box({0, .35f, 0}, {1, .3f, 11.1f}, kind == Equipment::WhiteTyres ? white : red);
      break;
    case Equipment::Hut:
      props.Box({0, -.5f, 0}, {2.6f, 3.4f, 7}, coat, white);
      props.Box({0, 1.2f, 0}, {2.7f, .9f, 5.4f}, {0x22303C});
      break;
    case Equipment::Barrels:
      for (float offsetZ : {-1.1f, 0.f, 1.1f}) props.Column({offsetZ * .3f, -.2f, offsetZ}, .45f, .45f, 1.35f, 7, coat);
      break;
    case Equipment::Pipes:
      for (Vector2 position : {Vector2(-.7f, .4f), Vector2(.7f, .4f), Vector2(0, 1.5f)})
        props.Pipe(Vector3(position, -4), Vector3(position, 4), .65f, 7, coat, Ends::Closed);
      break;
    case Equipment::WarningBoard:
      for (float offsetZ : {-1.6f, 1.6f}) props.Beam({0, -.5f, offsetZ}, {0, 2.2f, offsetZ}, .16f, steel);
      props.Box({0, 1.1f, 0}, {.14f, 1.1f, 4.4f}, Brush::HazardEdge(0xF0B429), steel);
      break;
    case Equipment::Count: break;
  }
}

// Adds a conveyor with stones across the road, and two heaps.
void QuarryProps::AddConveyor(float z) {
  const Brush stones{quarryStone, Surface::Ground};
  constexpr float startX = -30, endX = 48, bayLength = 6, side = 1.3f, rail = .9f;  // m
  constexpr float clearance = 14.9f, slope = .18f;  // height over the road's middle, in m; rise per meter
  const auto pointOn = [](float x, float height, float offsetZ) { return Vector3(x, clearance + x * slope + height, offsetZ); };
  SetOriginAtRoadLevel(z, 0);
  // On each side two rails, joined by a zigzag of struts.
  for (float offsetZ : {-side, side}) {
    for (float height : {-rail, rail}) props.Beam(pointOn(startX, height, offsetZ), pointOn(endX, height, offsetZ), .35f, yellow);
    for (float x = startX; x < endX; x += bayLength) {
      props.Beam(pointOn(x, -rail, offsetZ), pointOn(x + bayLength / 2, rail, offsetZ), .25f, yellow);
      props.Beam(pointOn(x + bayLength / 2, rail, offsetZ), pointOn(x + bayLength, -rail, offsetZ), .25f, yellow);
    }
  }
  // The belt and its load.
  props.Quad(
      pointOn(endX, -.4f, -side), pointOn(endX, -.4f, side), pointOn(startX, -.4f, side), pointOn(startX, -.4f, -side), dark);
  props.Beam(pointOn(startX, 0, 0), pointOn(endX, 0, 0), .8f, stones);
  // Supports with two legs each, which lean together.
  const float extraWidth = course.ExtraWidth(z);
  for (float x : {-20 - extraWidth, -12.5f - extraWidth, 12.5f + extraWidth})
    for (float spread : {-1.6f, 1.6f}) props.Beam({x + spread, -.5f, spread * 1.6f}, pointOn(x, -rail, spread * .8f), .5f, steel);
  for (float offset : {0.f, 14.f}) {  // heaps
    SetOriginOnGround(z + offset, startX);
    props.Column({0, -.3f, 0}, 8, .3f, 5.6f, 12, {0xE0AE68, Surface::Ground}, Ends::Open);
  }
}

// Adds a loaded dump truck that faces along the road.
void QuarryProps::AddDumpTruck(float z, float d) {
  const Brush glass{0x22303C}, stone{quarryStone, Surface::Ground};
  SetOriginOnGround(z, d);
  props.Box({0, 1.2f, .2f}, {2.8f, 1.2f, 9}, steel);  // chassis
  for (float x : {-2.1f, 2.1f})                       // wheels with yellow hubs
    for (float offsetZ : {-2.6f, 3.1f}) {
      props.Pipe({x - .6f, 1.45f, offsetZ}, {x + .6f, 1.45f, offsetZ}, 1.45f, 14, dark, Ends::Closed);
      props.Pipe({x - .65f, 1.45f, offsetZ}, {x + .65f, 1.45f, offsetZ}, .7f, 10, yellow, Ends::Closed);
    }
  // The bonnet, and the cab with its windows.
  props.Box({0, 2.4f, 3.7f}, {4.8f, 1, 2.2f}, yellow);
  props.Box({-1, 3.4f, 3.4f}, {2.2f, 1.7f, 1.6f}, yellow);
  props.Box({-1, 3.8f, 3.4f}, {2.3f, .9f, 1.7f}, glass);
  // The skip, higher at its front. Its corners have a side (-1 left, 1 right), a height and a z.
  const auto corner = [](float side, float y, float offsetZ) { return Vector3(side * 2.8f, y, offsetZ); };
  constexpr float back = -5.4f, front = 2.2f, frontBottom = 2.6f, backBottom = 3.6f, backTop = 4.9f, frontTop = 5.3f;  // m
  const Vector3 backBottomLeft = corner(-1, backBottom, back), backBottomRight = corner(1, backBottom, back);
  const Vector3 backTopLeft = corner(-1, backTop, back), backTopRight = corner(1, backTop, back);
  const Vector3 frontBottomLeft = corner(-1, frontBottom, front), frontBottomRight = corner(1, frontBottom, front);
  const Vector3 frontTopLeft = corner(-1, frontTop, front), frontTopRight = corner(1, frontTop, front);
  props.Quad(backBottomRight, backTopRight, frontTopRight, frontBottomRight, yellow);     // right side
  props.Quad(frontBottomLeft, frontTopLeft, backTopLeft, backBottomLeft, yellow);         // left side
  props.Quad(frontBottomRight, frontTopRight, frontTopLeft, frontBottomLeft, yellow);     // front
  props.Quad(backBottomLeft, backTopLeft, backTopRight, backBottomRight, stone);          // the load, seen through the open back
  props.Quad(backBottomRight, frontBottomRight, frontBottomLeft, backBottomLeft, steel);  // bottom
  props.Quad(backTopLeft, frontTopLeft, frontTopRight, backTopRight, stone);              // the load from above
  // A heap of stones on the load.
  props.Rock({0, 4.8f, -1.6f}, {4.6f, 1.5f, 6}, 5, {quarryStone, Surface::Strata});
  props.Box({0, 5.3f, 3.2f}, {5.6f, .25f, 2.4f}, yellow);  // shields the cab
}

// Adds an excavator that digs away the terrace.
void QuarryProps::AddBucketWheel(float z, float d) {
  const float towardsRoad = d < 0 ? 1.f : -1.f;  // along x
  constexpr float wheelRadius = 7;               // m
  SetOriginOnGround(z, d);
  // The crawler tracks, the turntable and the machine house.
  props.Box({0, 0, 0}, {13, 2.6f, 15}, dark);
  props.Column({0, 2.6f, 0}, 5, 4.4f, 3.4f, 10, steel);
  props.Box({0, 6, 0}, {9, 6, 9}, yellow);
  // The boom with the wheel, the mast, its cables, and the counterweight at the back.
  const Vector3 joint(0, 9, 0), hub(towardsRoad * 3, 15, -27), mastTop(0, 31, 2), rear(0, 13, 24);
  props.Beam(joint, hub, 1.7f, yellow);
  props.Beam(joint, mastTop, 1.1f, yellow);
  props.Beam(mastTop, hub, .4f, steel);
  props.Beam(mastTop, rear, .4f, steel);
  props.Beam(joint, rear, 1.6f, yellow);
  props.Box({0, 11, 24}, {7, 5, 6}, steel);
  // The wheel and its buckets.
  props.Pipe(hub - Vector3(.9f, 0, 0), hub + Vector3(.9f, 0, 0), wheelRadius, 16, yellow, Ends::Closed);
  props.Pipe(hub - Vector3(1, 0, 0), hub + Vector3(1, 0, 0), wheelRadius * .55f, 12, dark, Ends::Closed);
  for (int bucket = 0; bucket < 10; ++bucket) {
    const float angle = tenthOfTurn * float(bucket);
    const float up = std::sin(angle) * wheelRadius, forward = std::cos(angle) * wheelRadius;
    props.Beam(hub + Vector3(-1.2f, up, forward), hub + Vector3(1.2f, up, forward), 2, steel);
  }
}

void QuarryProps::Add() {
  if (course.sweep) {
    const SweepCenter center = *FindSweepCenter(course);
    AddBucketWheel(center.z, center.side * 44);
  }
  for (int i = 0; i < 14; ++i) {  // rocks along the walls
    const float side = dice.Side(), size = dice.Between(.8f, 3.4f);
    const float d = side * dice.Between(13.5f, 17), z = dice.Between(4, course.length - 4);
    SetOriginOnGround(z, d);
    props.Rock({0, -.2f, 0}, {size * 1.3f, size, size}, dice.Next(), {quarryStone, Surface::Strata});
  }
  AddMarkers(9.8f);
  // Cars would fly from a ramp into an arch or a conveyor. At the start, a gunship may stand in the air there.
  if (course.shape != Shape::Jump && !course.IsStartOrEnd()) {
    const float landmark = LandmarkZ(course, .75f);
    const bool hasArch = PickKind(course, 3) == 0;  // FallingBridge.cpp relies on this place
    if (hasArch) AddNaturalArch(landmark, 15, {0xB07A4C, Surface::Strata});
    else AddConveyor(landmark);
  }
  AddQuarrySite();
  AddDumpTruck(course.length * .28f, -24);
  const bool hasPond = PickKind(course, 2) == 1;
  if (hasPond) AddPond(course.length * .5f, -25);
  else AddDumpTruck(course.length * .62f, -28);
  PlaceEvery(50, 100, [&](float z) { AddLightMast(z, -32, 16); });
}

void AddQuarryProps(const Site& site) { QuarryProps(site).Add(); }

}  // namespace content

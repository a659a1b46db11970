#pragma once
#include <cstdint>
#include <optional>
#include <vector>
#include "content/tracks/AreaStyle.h"
#include "content/tracks/Sweep.h"

namespace content {

// Returns a value that rises from 0 to 1 behind `from`, and falls back ahead of `to`; each takes `easing` metres.
float Plateau(float z, float from, float to, float easing);

// The course of one piece: where its road runs, how wide it is, and how the ground rises beside it. Everything is a function of z.
// A cross-section lies in a plane of equal z, so the ground never folds over in a bend, and both ends fit any neighbour. On a
// sweep, z is the distance along the road, and cross-sections are perpendicular to the road as far out as cars can get.
//
// Parameters: z, from and to are metres along the piece; d is metres to the right of the road's middle, h metres above the road;
// side is -1 on the left, 1 on the right.
class Course {
 public:
  static constexpr float halfRoadWidth = 8;      // m
  static constexpr float houseDistance = 15.5f;  // m, from the middle of a street; surface.frag mirrors houses there on wet roads
  static constexpr float rowSpacing = 4;         // m
  static constexpr float lampSpacing = 20;       // distance between lamps under roofs, in m, also from one piece to the next
  static constexpr float largeRampLength = 112;  // m, from its beginning to its upper end
  static constexpr float firstBarrier = 80, secondBarrier = 145;  // z, of a chicane: on the left, then on the right

  // The number that all random properties of a piece depend on.
  static uint32_t SeedOf(Area area, Shape shape, uint32_t variant);

  // nextArea: the same, except for transitions. variant: number among the pieces of its shape, from 1 on; 0 for starts and ends.
  // dice: seeded with SeedOf
  Course(Area area, Area nextArea, Shape shape, uint32_t variant, Dice& dice);

  const Area area, nextArea;
  const Shape shape;
  const uint32_t variant;
  const uint32_t seed;  // differs between the pieces of an area
  const AreaStyle &style, &nextStyle;

  float length = 200;                // m
  std::optional<Sweep> sweep;        // only of long bends
  float rampEnd = 0;                 // z of a ramp's upper end; 0: no ramp
  bool hasNarrowRamp = false;        // the ramp is narrower than the road, as all large ramps are
  RampProfile rampProfile;           // cross-section of a narrow ramp
  float coverFrom = 0, coverTo = 0;  // z of the stretch below a gallery, or in the tunnel of a transition; 0: none
  std::vector<float> rows;           // z of all cross-sections

  bool HasRamp() const { return rampEnd > 0; }
  bool HasCover() const { return coverTo > 0; }
  bool IsTransition() const { return nextArea != area; }
  bool IsStartOrEnd() const { return shape == Shape::Straight && variant == 0; }

  // ---- the road
  Vector3 At(float z, float d, float h = 0) const;  // returns the position in the piece's space
  float CenterX(float z) const;
  float LandHeight(float z) const;  // height of the road's middle without ramps, in m above the piece's beginning
  float Heading(float z) const;     // radians, clockwise from above
  float Curvature(float z) const;   // radians a meter, to the right
  float HalfWidth(float z) const;   // m
  float RunOff(float z) const;      // width of the road beyond each edge line, in m: room to slide in bends
  float PaintedHalfWidth(float z) const { return HalfWidth(z) - RunOff(z); }
  float ExtraWidth(float z) const { return HalfWidth(z) - halfRoadWidth; }
  float RampHeight(float z, float d = 0) const;  // height of ramps above the land, in m
  float ArrowDirection(float z) const;           // painted on the road: -1 to the left, 1 to the right, 0: none
  struct TrafficLanes {
    float middleDistance;  // distance from the road's middle to the middle of the lanes in one direction, in m
    float spacing;         // m between two lanes
    int count;             // number of lanes in one direction
  };
  TrafficLanes LanesAt(float z) const;

  // ---- beside and above the road
  // Adapts a distance from the road's middle to the road's width: things beside the road keep their distance from its edge.
  float Widened(float z, float d) const;
  // Returns the height of the ground beside the road, in m above the road.
  float GroundHeight(const AreaStyle& areaStyle, float z, float d) const;
  // Returns a corner of the cross-section, `lift` metres higher. index: among the points of the section
  Vector3 Corner(const AreaStyle& areaStyle, float side, int index, float z, float lift = 0) const;
  // Returns how many corners of the cross-section rise with a ramp, counted from the road's edge: none, or those up to the wall
  // where cars would get stuck beside the ramp.
  static int CornersOnRamp(const AreaStyle& areaStyle, float side);
  float RoofRaise(float z) const;  // how much a low roof is raised where cars jump, in m
  bool IsCovered(float z) const;   // true below a gallery's roof

  SolidBox WholePieceTunnel() const;  // returns the tunnel of an area that is a tunnel from end to end

  // ---- for props
  // Returns the z at which a prop may stand over the road, clear of ramps, roofs and islands. fraction: the preferred place, from 0
  // at the piece's beginning to 1 at its end
  float LandmarkZ(float fraction) const;
  // Selects one of several kinds of scenery, so that neighbouring pieces usually differ.
  int PickKind(int kinds) const;
  struct Bend {
    float from, to;  // z
    float outerSide;
  };
  std::vector<Bend> Bends() const;  // returns the stretches where the road bends noticeably, each to one side
  // Returns true if this side is the outer one of a sweep's bend, anywhere between these z.
  bool IsOuterSideOfSweep(float side, float from, float to) const;
  struct SweepCenter {
    float z;
    float side;
  };
  std::optional<SweepCenter> FindSweepCenter() const;  // centre of a sweep's longest bend

 private:
  void LayOutRoad(Dice& dice);
  void LayOutShape(Dice& dice);
  void LayOutRamp();
  void LayOutSweep();
  void LayOutBanking();
  void LayOutTransition();
  float Hump(float z) const;                    // height of a crest at this z, in m; negative in a dip
  float Banking(float z) const;                 // rise per meter to the right
  float SeamFade(float z) const;                // 0 at both ends, where a piece has to fit its neighbours; 1 between
  Vector2 MapPosition(float z, float d) const;  // x and z
  Vector2 RoughnessOffset(const SectionPoint& point, int index, float side, float z) const;

  float lateralShift = 0;         // how far the road's end is to the right of its beginning, in m
  float swing = 0;                // largest deviation to the right between beginning and end, in m
  float climb = 0;                // m up, from the beginning to the end
  float hump = 0;                 // height of a crest in m; negative: depth of a dip
  std::vector<float> bankSlopes;  // see Banking, for every meter
};

}  // namespace content

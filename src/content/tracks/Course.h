#pragma once
#include <cstdint>
#include <optional>
#include <vector>
#include "content/tracks/AreaStyle.h"
#include "content/tracks/Sweep.h"

namespace content {

// Returns a value that rises from 0 to 1 after `from`, and falls back before `to`; each takes `easing` metres.
float Plateau(float z, float from, float to, float easing);

// The course of one piece: where its road runs, how wide it is, and how the ground rises beside it. Everything is a function of z.
// A cross-section lies in a plane of equal z, so the ground never folds over in a bend, and both ends fit any neighbour. On a
// sweep, z is the distance along the road, and cross-sections are perpendicular to the road as far out as cars can get.
//   CourseLayout.cpp   the constructor, which determines the properties of the piece
//   Course.cpp         where the road runs, its width, and ramps
//   CourseSection.cpp  the land beside the road, and roofs
//
// Parameters: z, from and to are metres along the piece; d is metres to the right of the road's middle, h metres above the road;
// side is -1 on the left, 1 on the right.
class Course {
 public:
  // The number that all random properties of a piece depend on.
  static uint32_t SeedOf(Area area, Shape shape, uint32_t variant);

  // nextArea: differs from `area` only in transitions, which lead there. variant: number among the pieces of its shape, from 1 on;
  // 0 for starts and ends. dice: seeded with SeedOf
  Course(Area area, Area nextArea, Shape shape, uint32_t variant, Dice& dice);

  const Area area, nextArea;
  const Shape shape;
  const uint32_t variant;
  const uint32_t seed;  // differs between the pieces of an area
  const AreaStyle &style, &nextStyle;
  bool IsTransition() const { return nextArea != area; }
  bool IsStartOrEnd() const { return shape == Shape::Straight && variant == 0; }

  // ---- layout. Only the constructor sets these fields, except that levels of detail have fewer rows (PieceLods.cpp).
  static constexpr float rowSpacing = 4;    // m
  static constexpr float lampSpacing = 20;  // distance between lamps under roofs, in m, also from one piece to the next
  float length = 200;                       // m
  std::optional<Sweep> sweep;               // only of long bends
  std::vector<float> rows;                  // z of all cross-sections

  float coverFrom = 0, coverTo = 0;  // z of a gallery, or of the tunnel in a transition; only valid if HasCover
  bool HasCover() const { return coverTo > 0; }

  // ---- where the road runs
  Vector3 At(float z, float d, float h = 0) const;  // returns the position in the piece's space
  float CenterX(float z) const;                     // m to the right of the piece's beginning
  float LandHeight(float z) const;                  // height of the road's middle without ramps, in m above the piece's beginning
  float Heading(float z) const;                     // radians, clockwise from above
  float Curvature(float z) const;                   // radians a metre, to the right
  float ArrowDirection(float z) const;              // of the arrows on the road that announce a bend: -1 left, 1 right, 0: none

  // ---- the road's width, in m
  static constexpr float halfRoadWidth = 8;      // of a usual road
  static constexpr float houseDistance = 15.5f;  // from the middle of a street; surface.frag mirrors houses there on wet roads
  float HalfWidth(float z) const;
  float ExtraWidth(float z) const { return HalfWidth(z) - halfRoadWidth; }
  float RunOff(float z) const;  // width of the road beyond each edge line: room to slide in bends
  float PaintedHalfWidth(float z) const { return HalfWidth(z) - RunOff(z); }
  // Adapts a distance from the road's middle to the road's width: things beside the road keep their distance from its edge.
  float Widened(float z, float d) const;
  struct TrafficLanes {
    float middleDistance;  // from the road's middle to the middle of the lanes in one direction
    float spacing;         // between two lanes
    int count;             // number of lanes in one direction
  };
  TrafficLanes LanesAt(float z) const;

  // ---- ramps and barriers
  static constexpr float largeRampLength = 112;  // m, from its beginning to its upper end
  float rampEnd = 0;                             // z of a ramp's upper end. Only valid if HasRamp.
  bool hasNarrowRamp = false;                    // the ramp is narrower than the road, as all large ramps are
  RampProfile rampProfile;                       // cross-section of a narrow ramp
  bool HasRamp() const { return rampEnd > 0; }
  float RampHeight(float z, float d = 0) const;  // m above the land
  // z of a chicane's barriers: first the left one, then the right one
  static constexpr float firstBarrier = 80, secondBarrier = 145;

  // ---- the land beside the road, and roofs above it. areaStyle: style of the stretch, since a transition consists of several
  // Returns a corner of the cross-section, `lift` metres higher. index: among the points of the section
  Vector3 Corner(const AreaStyle& areaStyle, float side, int index, float z, float lift = 0) const;
  // Returns how many corners of the cross-section rise with a ramp, counted from the road's edge.
  static int CornersOnRamp(const AreaStyle& areaStyle, float side);
  float GroundHeight(const AreaStyle& areaStyle, float z, float d) const;  // height beside the road, in m above the road
  float RoofRaise(float z) const;                                          // how much a low roof is raised where cars jump, in m
  bool IsCovered(float z) const;                                           // true below the roof of a gallery

 private:
  // ---- the constructor's steps
  void LayOutShape(Dice& dice);
  void LayOutRamp();
  void LayOutSweep();
  void LayOutBanking();
  void LayOutTransition();
  void LayOutGallery();
  void LayOutRows();

  float lateralShift = 0;         // how far the road's end is to the right of its beginning, in m
  float swing = 0;                // largest deviation to the right between beginning and end, in m
  float climb = 0;                // m up, from the beginning to the end
  float hump = 0;                 // height of a crest at its top, in m; negative: depth of a dip
  std::vector<float> bankSlopes;  // one for each metre; see Banking

  float HumpHeight(float z) const;              // m; negative in a dip
  float Banking(float z) const;                 // rise per metre to the right
  float SeamFade(float z) const;                // 0 at both ends, where a piece has to fit its neighbours; 1 between
  Vector2 MapPosition(float z, float d) const;  // x and z
  Vector2 RoughnessOffset(const SectionPoint& point, int index, float side, float z) const;
};

}  // namespace content

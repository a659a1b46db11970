#pragma once
#include <cstdint>
#include "content/tracks/props/CommonProps.h"

namespace content {

// The looks of ramps, and the colliders of large ones. Course determines their places and their shape. Lengths are in m: x to the
// right, y up, z along the road.
class RampProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void AddSmallRamp();  // for Shape::Jump
  void AddLargeRamp();  // for Shape::Leap

 private:
  // How narrow and large ramps look in an area.
  struct Look {
    enum class Build { Bridge, Containers, Pipes, Earth, Snow } build;
    Brush flank;
    Brush deck;
    uint32_t edgeColor;
  };
  static Look LookIn(Area area);
  const Look look = LookIn(course.area);

  // Small ramps
  void MarkUpperEdge();
  void AddFireBowls();

  // Narrow ramps, both small and large
  void PaintDeck(float from, float firstArrow);  // from, firstArrow: z
  void PaintArrow(float z);                      // points up the ramp

  // Large ramps, in LargeRamps.cpp
  float Start() const { return course.rampEnd - Course::largeRampLength; }  // z where the ramp begins
  void AddFlanks();
  void AddGuides();
  void AddUpperEnd();
  void AddReinforcingSteel(float halfWidth, float rampHeight);

  // Supports below one stretch of a large ramp. z: middle of the stretch, which is also the origin; side: of the ramp
  void AddSupports(float z);  // adds one of the following on both sides
  void AddBridgePier(float z, float side);
  void AddContainerStack(float z, float side);
  void AddRisingPipes(float z, float side);
  void AddWoodenPosts(float z, float side);
  void AddFlag(float z, float side);
};

}  // namespace content

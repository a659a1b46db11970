#pragma once
#include <cstdint>
#include <vector>
#include "content/tracks/props/CommonProps.h"

namespace content {

struct RampStyle;

// Props that a shape of road needs in every area: the island of a fork, the barriers of a chicane, the roof of a gallery, ramps.
class ShapeProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddChevrons();
  void AddDeflector(float z, float side);
  void AddIsland();

  // Galleries
  void AddGallery();
  void AddGalleryShell();
  void AddGalleryPillars();
  void AddGalleryEnds();
  void AddGalleryLamps();
  void AddRoofCollider(float height, float from, float to);
  void AddShadowCaster(const std::vector<Vector2>& section, float from, float to);  // blocks the sun

  // Ramps
  void AddRampEdge();
  void AddGreatRamp();
  void PaintRamp(float from, float firstArrow);
  void PaintArrow(float z, uint32_t color);  // points up the ramp
  void AddRampSupports(float z, const RampStyle& rampStyle);
  void AddRampEnd(const RampStyle& rampStyle);
};

}  // namespace content

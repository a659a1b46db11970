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
  // Signs at bends, and the barriers of a chicane. For parameters, see Course. scale: 1 is the usual size
  void AddChevrons();
  void AddChevronOnWall(float z, float outerSide);
  void AddChevronOnPost(float z, float outerSide, float scale);
  void AddChevronBoard(float outerSide, float scale);
  void AddDeflector(float z, float side);  // adds one barrier

  // The island of a fork
  void AddIsland();
  float IslandHalfWidth(float z) const;
  void AddIslandSurface(float from, float to);
  void AddIslandFront(float from);
  void AddIslandLamps(float from, float to);

  // Galleries, in Gallery.cpp
  void AddGallery();
  void AddGalleryShell();
  void AddGalleryPillars();
  void AddGalleryRails();
  void AddGalleryFunnel();
  void AddGalleryEnds();
  void AddGalleryLamps();
  void AddGalleryRoofCollider();
  void AddGalleryShadow();

  // Ramps
  void AddRampEdge();
  void PaintRamp(float from, float firstArrow);  // from, firstArrow: z
  void PaintArrow(float z, uint32_t color);      // points up the ramp

  // Large ramps, in LargeRamps.cpp. start: z where the ramp begins
  void AddLargeRamp();
  void AddRampFlanks(float start, const RampStyle& rampStyle);
  void AddRampGuides(float start);
  void AddRampEnd(const RampStyle& rampStyle);
  void AddRampSupports(float z, const RampStyle& rampStyle);  // adds one of the kinds below on each side
  void AddBridgePier(float z, float side, const RampStyle& rampStyle);
  void AddContainerStack(float z, float side);
  void AddRampPipes(float z, float side);
  void AddPosts(float z, float side);
  void AddRampFlag(float z, float side, const RampStyle& rampStyle);
};

}  // namespace content

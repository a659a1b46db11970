#pragma once
#include "content/tracks/props/CommonProps.h"

namespace content {

// Props that a shape of road needs in every area: signs at bends, the barriers of a chicane, the island of a fork, the roof of a
// gallery. RampProps adds the ramps. Lengths are in m: x to the right, y up, z along the road.
class ShapeProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  // Signs at bends. scale: 1 is the usual size
  void AddChevrons();
  void AddChevronOnWall(float z, float outerSide);
  void AddChevronOnPost(float z, float outerSide, float scale);
  void AddChevronBoard(float outerSide, float scale);

  // The barriers of a chicane
  void AddDeflector(float z, float side);
  void AddDeflectorBlocks(float length);
  void AddDeflectorBoard(float z, float side);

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
};

}  // namespace content

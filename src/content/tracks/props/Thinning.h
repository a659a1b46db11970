#pragma once
#include "content/tracks/MeshBuilder.h"

// Objects beside the road that get thinner when the camera comes close, so that they don't hide the car: surface.vert moves their
// vertices towards an upright axis through the builder's origin. Only for Surface::Plain and Surface::Leaves.
namespace content {

// firstVertex: index of the object's first vertex. The object contains all vertices from there on.
void ThinNearCamera(MeshBuilder& builder, size_t firstVertex);
// For the crowns of trees, which only get thinner when the camera is as high as they are.
void ThinAtCameraHeight(MeshBuilder& builder, size_t firstVertex);

}  // namespace content
